// Lay rectangles out in a row or in a column.
#pragma once

#include "ui/layout/LayoutGroup.h"

class HorizontalOrVerticalLayoutGroup : public LayoutGroup {
    TYPED(HorizontalOrVerticalLayoutGroup, LayoutGroup, "Engine.UI.HorizontalOrVerticalLayoutGroup")

    void Fields(engine::FieldVisitor& v) override;
    void CalculateLayoutInput(int axis) override;
    void SetLayout(int axis) override;
    bool SizesChildren(int axis) const override { return axis ? childControlHeight : childControlWidth; }

    float Spacing() const { return spacing; }
    void SetSpacing(float value) { Change(spacing, value); }

protected:
    explicit HorizontalOrVerticalLayoutGroup(int a) : along(a) {}

private:
    LayoutSize SizeOf(const engine::RectTransform& child, int axis) const;
    void Place(engine::RectTransform& child, int axis, float at, float length) const;

    const int along;  // the axis on which they follow each other
    float spacing = 0;
    // Their sizes are set by what they ask for; each takes its share of what is left over.
    bool childControlWidth = true, childControlHeight = true;
    bool childForceExpandWidth = true, childForceExpandHeight = true;
};

class HorizontalLayoutGroup final : public HorizontalOrVerticalLayoutGroup {
    TYPED(HorizontalLayoutGroup, HorizontalOrVerticalLayoutGroup, "Engine.UI.HorizontalLayoutGroup")

    HorizontalLayoutGroup() : HorizontalOrVerticalLayoutGroup(0) {}
};

class VerticalLayoutGroup final : public HorizontalOrVerticalLayoutGroup {
    TYPED(VerticalLayoutGroup, HorizontalOrVerticalLayoutGroup, "Engine.UI.VerticalLayoutGroup")

    VerticalLayoutGroup() : HorizontalOrVerticalLayoutGroup(1) {}
};
