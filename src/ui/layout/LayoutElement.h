// Says itself what size its rectangle asks for, or keeps it out of the layout.
#pragma once

#include "ui/layout/ILayoutElement.h"
#include "ui/layout/LayoutMgr.h"

// Stores a minimum, preferred and flexible size for each axis and returns them unchanged when the
// layout asks. A setter that changes a value marks the component, and the next layout pass reads
// the new one. The ignore flag is not acted on here: the layout group of the parent reads it while
// collecting its children.
class LayoutElement final : public engine::Component, public ILayoutElement, public ILayoutMarker {
    TYPED(LayoutElement, engine::Component, "Engine.UI.LayoutElement")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override { LayoutMgr::SetDirty(*this); }
    void OnDisable() override { LayoutMgr::SetDirty(*this); }
    void OnTransformParentChanged() override { LayoutMgr::SetDirty(*this); }
    engine::Component& AsComponent() override { return *this; }

    // The axis is used as an index unchecked, so it must be 0 or 1.
    LayoutSize GetLayoutSize(int axis) override { return size[axis]; }
    int32_t LayoutPriority() const override { return layoutPriority; }

    bool IgnoreLayout() const { return ignoreLayout; }
    void SetIgnoreLayout(bool value) { Change(ignoreLayout, value); }
    float MinWidth() const { return size[0].min; }
    void SetMinWidth(float value) { Change(size[0].min, value); }
    float MinHeight() const { return size[1].min; }
    void SetMinHeight(float value) { Change(size[1].min, value); }
    float PreferredWidth() const { return size[0].preferred; }
    void SetPreferredWidth(float value) { Change(size[0].preferred, value); }
    float PreferredHeight() const { return size[1].preferred; }
    void SetPreferredHeight(float value) { Change(size[1].preferred, value); }
    float FlexibleWidth() const { return size[0].flexible; }
    void SetFlexibleWidth(float value) { Change(size[0].flexible, value); }
    float FlexibleHeight() const { return size[1].flexible; }
    void SetFlexibleHeight(float value) { Change(size[1].flexible, value); }

private:
    template <class T>
    void Change(T& field, T value) {
        // An equal value costs no new layout. While graphics are being rebuilt, a different one is
        // stored but SetDirty drops the mark.
        if (field == value) return;
        field = value;
        LayoutMgr::SetDirty(*this);
    }

    // Each value starts at -1, which says nothing about that size.
    LayoutSize size[2];
    bool ignoreLayout = false;
    // Above the 0 that ILayoutElement gives by default, so what is set here outranks elements that
    // keep that default.
    int32_t layoutPriority = 1;
};
