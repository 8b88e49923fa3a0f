// Cuts off all that hangs below its object and stands outside its rectangle. At rest it only looks whether
// anything of that has moved.
#pragma once

#include <vector>

#include "engine/SceneObject.h"
#include "ui/events/ICanvasRaycastFilter.h"
#include "ui/masks/IClippable.h"

class RectMask2D final : public engine::Component, public ICanvasRaycastFilter {
    TYPED(RectMask2D, engine::Component, "Engine.UI.RectMask2D")

    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override { Notify2DMaskStateChanged(); }  // no batch finds it any more
    void OnTransformParentChanged() override { isStale = true; }
    void OnCanvasHierarchyChanged() override { isStale = true; }

    bool IsRaycastLocationValid(engine::Vector2 screenPoint,
                                const engine::Ref<engine::Camera>& eventCamera) override;

    static const std::vector<engine::Ref<RectMask2D>>& All();  // the enabled ones
    // The nearest enabled one above the object. A canvas with an order of its own ends the search: what
    // stands on it is apart from the rest, unless it is clipped from outside.
    static engine::Ref<RectMask2D> Above(const engine::SceneObject& object);

    void Notify2DMaskStateChanged();  // all below it look for their masks anew
    void PerformClipping();

    int32_t registerFlag = 0;  // a bit for each set in which it waits

private:
    friend class IClippable;

    // What the last cut was made for.
    struct Place {
        engine::Ref<engine::Transform> of;
        engine::Matrix4x4 world;
        engine::Rect rect;
        bool IsLeft() const;
    };
    engine::Rect Look(const engine::Matrix4x4& toCanvas, engine::Transform& at);
    engine::Rect ClipRect(const engine::Matrix4x4& toCanvas);  // what it and all masks above show

    std::vector<engine::Ref<IClippable>> targets;
    std::vector<Place> places;
    engine::Vector2 screen;  // its size then: some targets count in pixels
    bool isStale = true;     // others are to be cut, or by other masks
};
