// Shows what hangs below its object only where the graphic beside it draws.
#pragma once

#include "engine/SceneObject.h"
#include "ui/events/ICanvasRaycastFilter.h"
#include "ui/masks/StencilMaterial.h"

class Mask final : public engine::Component, public ICanvasRaycastFilter {
    TYPED(Mask, engine::Component, "Engine.UI.Mask")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

    bool IsRaycastLocationValid(engine::Vector2 screenPoint,
                                const engine::Ref<engine::Camera>& eventCamera) override;

    bool IsMasking() const;  // it and its graphic are enabled
    // The nearest one that cuts the object off. A canvas with an order of its own ends the search.
    static engine::Ref<Mask> Above(const engine::SceneObject& object);
    static int32_t Depth(const engine::SceneObject& object);  // how many do

    // What draws below it beside the graphics, in masks inside it, too, and the object of the
    // ClearMaskGraphic that was made for that.
    int32_t effectCount = 0;
    engine::Ref<engine::SceneObject> clearMask;

    // For its graphic: to write the stencil with, and to undo that after all below.
    const engine::Ref<engine::Material>& MaskMaterial(const engine::Ref<engine::Material>& base);
    const engine::Ref<engine::Material>& PopMaterial() const { return unmasking.Get(); }

    void NotifyStencilStateChanged();  // the graphics at it and below fetch other materials

    int32_t registerFlag = 0;  // a bit for each set in which it waits

private:
    bool m_ShowMaskGraphic = true;
    StencilMaterial masking, unmasking;
};
