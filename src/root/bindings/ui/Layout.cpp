/*
 * Binds the layout groups, layout elements, fitters and masks, and the functions that rebuild a
 * layout. Sizes, spacing and alignment are bound as getter and setter pairs, so a change from a
 * script passes through the class's own setter. The classes go in through Class, while the rebuild
 * functions stand in a library of their own.
 */
#include "script/Binding.h"
#include "ui/layout/AspectRatioFitter.h"
#include "ui/layout/ContentSizeFitter.h"
#include "ui/layout/GridLayoutGroup.h"
#include "ui/layout/LayoutElement.h"
#include "ui/layout/LayoutRebuilder.h"
#include "ui/layout/LinearLayoutGroups.h"
#include "ui/masks/Mask.h"
#include "ui/masks/RectMask2D.h"

void BindLayoutElement(script::ClassTree& tree) {
    using E = LayoutElement;
    tree.Class<E>()
        .Property<&E::IgnoreLayout, &E::SetIgnoreLayout>("ignoreLayout")
        .Property<&E::MinWidth, &E::SetMinWidth>("minWidth")
        .Property<&E::MinHeight, &E::SetMinHeight>("minHeight")
        .Property<&E::PreferredWidth, &E::SetPreferredWidth>("preferredWidth")
        .Property<&E::PreferredHeight, &E::SetPreferredHeight>("preferredHeight")
        .Property<&E::FlexibleWidth, &E::SetFlexibleWidth>("flexibleWidth")
        .Property<&E::FlexibleHeight, &E::SetFlexibleHeight>("flexibleHeight");
}
void BindAspectRatioFitter(script::ClassTree& tree) {
    tree.Class<AspectRatioFitter>()
        .Property<&AspectRatioFitter::AspectRatio, &AspectRatioFitter::SetAspectRatio>("aspectRatio");
}
void BindMask(script::ClassTree& tree) { tree.Class<Mask>(); }
void BindRectMask2D(script::ClassTree& tree) { tree.Class<RectMask2D>(); }
void BindContentSizeFitter(script::ClassTree& tree) {
    using F = ContentSizeFitter;
    tree.Class<F>()
        .Property<&F::HorizontalFit, &F::SetHorizontalFit>("horizontalFit")
        .Property<&F::VerticalFit, &F::SetVerticalFit>("verticalFit");
}
void BindLayoutGroup(script::ClassTree& tree) {
    // Child alignment is registered on LayoutGroup alone; the horizontal, vertical and grid
    // bindings below do not repeat it.
    tree.Class<LayoutGroup>().Property<&LayoutGroup::ChildAlignment, &LayoutGroup::SetChildAlignment>(
        "childAlignment");
}
void BindHorizontalOrVerticalLayoutGroup(script::ClassTree& tree) {
    using G = HorizontalOrVerticalLayoutGroup;
    // Horizontal and vertical groups share this one spacing entry, and their own bindings add no
    // members. GridLayoutGroup binds a spacing through its own accessors.
    tree.Class<G>().Property<&G::Spacing, &G::SetSpacing>("spacing");
}
void BindHorizontalLayoutGroup(script::ClassTree& tree) { tree.Class<HorizontalLayoutGroup>(); }
void BindVerticalLayoutGroup(script::ClassTree& tree) { tree.Class<VerticalLayoutGroup>(); }
void BindGridLayoutGroup(script::ClassTree& tree) {
    using G = GridLayoutGroup;
    tree.Class<G>()
        .Property<&G::CellSize, &G::SetCellSize>("cellSize")
        .Property<&G::Spacing, &G::SetSpacing>("spacing");
}
void BindLayoutRebuilder(script::ClassTree& tree) {
    // A library is registered by name and dotted path instead of by C++ type, since scripts call
    // these functions without an object of the class. Both strings must match what scripts refer
    // to.
    tree.Library("LayoutRebuilder", "Engine.UI.LayoutRebuilder")
        .Fn<&LayoutRebuilder::ForceRebuildLayoutImmediate>("ForceRebuildLayoutImmediate")
        .Fn<&LayoutRebuilder::MarkLayoutForRebuild>("MarkLayoutForRebuild");
}
