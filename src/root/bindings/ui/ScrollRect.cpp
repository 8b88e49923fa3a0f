/*
 * Binds the scroll view, its settings and its drag handlers. Settings such as inertia are bound as
 * fields, while the normalized positions go through getters and setters. Drag events passed on by
 * scripts run through Handle, which throws MissingObject for an empty event before the ScrollRect
 * member is called.
 */
#include "ui/controls/ScrollRect.h"

#include "root/bindings/ui/PointerHandler.h"
#include "widgets/controls/ControlExtensions.h"

void BindScrollRect(script::ClassTree& tree) {
    using S = ScrollRect;
    // The first two functions come from ScrollRectExtensions and are listed here so that scripts
    // find them on the scroll view itself.
    tree.Class<S>()
        .Fn<&ScrollRectExtensions::DoVerticalPosition>("DoVerticalPosition")
        .Fn<&ScrollRectExtensions::DoHorizontalPosition>("DoHorizontalPosition")
        .Var<&S::content>("content")
        .Var<&S::viewport>("viewport")
        .Var<&S::horizontal>("horizontal")
        .Var<&S::vertical>("vertical")
        .Var<&S::inertia>("inertia")
        .Var<&S::velocity>("velocity")
        .Property<&S::NormalizedPosition, &S::SetNormalizedPosition>("normalizedPosition")
        .Property<&S::HorizontalNormalizedPosition, &S::SetHorizontalNormalizedPosition>(
            "horizontalNormalizedPosition")
        .Property<&S::VerticalNormalizedPosition, &S::SetVerticalNormalizedPosition>(
            "verticalNormalizedPosition")
        .Event<&S::onValueChanged>("onValueChanged")
        .Fn<&S::StopMovement>("StopMovement")
        .Fn<&Handle<&S::OnBeginDrag>>("OnBeginDrag")  // a cell that is dragged itself hands these on
        .Fn<&Handle<&S::OnDrag>>("OnDrag")
        .Fn<&Handle<&S::OnEndDrag>>("OnEndDrag");
}
