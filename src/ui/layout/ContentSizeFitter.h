// Makes its rectangle as large as its content asks for.
#pragma once

#include "ui/layout/ILayoutElement.h"
#include "ui/layout/LayoutMgr.h"

// Holds one fit mode for each axis and marks itself dirty when enabled, disabled or given another
// mode. The layout pass later calls SetLayout for axis 0 and then for axis 1. As it does not
// override IsGroup, it runs before the groups on its object, which then place children in the size
// it has set.
class ContentSizeFitter final : public engine::Component, public ILayoutController, public ILayoutMarker {
    TYPED(ContentSizeFitter, engine::Component, "Engine.UI.ContentSizeFitter")

    enum class FitMode : int32_t { Unconstrained, MinSize, PreferredSize };

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override { LayoutMgr::SetDirty(*this); }
    void OnDisable() override { LayoutMgr::SetDirty(*this); }
    engine::Component& AsComponent() override { return *this; }
    void SetLayout(int axis) override;

    FitMode Fit(int axis) const { return axis ? verticalFit : horizontalFit; }
    FitMode HorizontalFit() const { return horizontalFit; }
    void SetHorizontalFit(FitMode value) { Change(horizontalFit, value); }
    FitMode VerticalFit() const { return verticalFit; }
    void SetVerticalFit(FitMode value) { Change(verticalFit, value); }

private:
    void Change(FitMode& field, FitMode value);

    FitMode horizontalFit = FitMode::Unconstrained, verticalFit = FitMode::Unconstrained;
};
