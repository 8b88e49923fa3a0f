// Base of what lays out the rectangles below its own.
#pragma once

#include "engine/SceneObject.h"
#include "engine/Transform.h"
#include "ui/layout/ILayoutElement.h"
#include "ui/layout/LayoutMgr.h"

enum class TextAnchor : int32_t {
    UpperLeft,
    UpperCenter,
    UpperRight,
    MiddleLeft,
    MiddleCenter,
    MiddleRight,
    LowerLeft,
    LowerCenter,
    LowerRight
};

struct RectOffset {
    int32_t left = 0, right = 0, top = 0, bottom = 0;
    bool operator==(const RectOffset&) const = default;
    void Fields(engine::FieldVisitor& v);
    float Before(int axis) const { return float(axis ? top : left); }
    float Both(int axis) const { return axis ? float(top) + float(bottom) : float(left) + float(right); }
};

class LayoutGroup : public engine::Component,
                    public ILayoutElement,
                    public ILayoutController,
                    public ILayoutMarker {
    TYPED(LayoutGroup, engine::Component, "Engine.UI.LayoutGroup")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void OnDisable() override;
    void OnRectTransformDimensionsChange() override;
    engine::Component& AsComponent() override { return *this; }

    void CalculateLayoutInput(int axis) override;  // collects the children before the first axis
    LayoutSize GetLayoutSize(int axis) override { return size[axis]; }
    bool IsGroup() const override { return true; }
    virtual bool SizesChildren(int /*axis*/) const { return true; }

    void SetPadding(const RectOffset& value) { Change(padding, value); }
    TextAnchor ChildAlignment() const { return childAlignment; }
    void SetChildAlignment(TextAnchor value) { Change(childAlignment, value); }

    static bool IsIgnored(const engine::SceneObject& child);  // it stands outside any layout
    // Marks the groups below which children came, went, or changed places or their activity.
    static void CheckChildren();

protected:
    using Children = std::vector<engine::Ref<engine::RectTransform>>;

    void SetDirty() { LayoutMgr::SetDirty(*this); }
    template <class T>
    void Change(T& field, const T& value) {
        if (field == value) return;
        field = value;
        SetDirty();
    }

    engine::Vector2 Size() const;
    void SetLayoutInputForAxis(float min, float preferred, float flexible, int axis) {
        size[axis] = {min, preferred, flexible};
    }
    float AlignmentOn(int axis) const;  // 0: left or top, 1: right or bottom
    // Where content of the length begins, from the left or the top.
    float GetStartOffset(int axis, float length) const;
    static void SetChildAlongAxis(engine::RectTransform& child, int axis, float at);
    static void SetChildAlongAxis(engine::RectTransform& child, int axis, float at, float length);

    RectOffset padding;
    TextAnchor childAlignment = TextAnchor::UpperLeft;
    Children rectChildren;  // that take part

private:
    uint64_t Fingerprint() const;

    LayoutSize size[2];
    uint64_t known = 0;  // of the children
};
