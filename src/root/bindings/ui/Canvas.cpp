#include "ui/canvas/Canvas.h"

#include "script/Binding.h"
#include "ui/canvas/CanvasGroup.h"
#include "ui/canvas/CanvasScaler.h"
#include "widgets/controls/ControlExtensions.h"

void BindCanvas(script::ClassTree& tree) {
    tree.Class<Canvas>()
        .Property<&Canvas::WorldCamera, &Canvas::SetWorldCamera>("worldCamera")
        .Property<&Canvas::OverrideSorting, &Canvas::SetOverrideSorting>("overrideSorting")
        .Property<&Canvas::SortingOrder, &Canvas::SetSortingOrder>("sortingOrder");
}
void BindCanvasGroup(script::ClassTree& tree) {
    using G = CanvasGroup;
    tree.Class<G>()
        .Property<&G::Alpha, &G::SetAlpha>("alpha")
        .Property<&G::Interactable, &G::SetInteractable>("interactable")
        .Property<&G::BlocksRaycasts, &G::SetBlocksRaycasts>("blocksRaycasts")
        .Property<&G::IgnoreParentGroups, &G::SetIgnoreParentGroups>("ignoreParentGroups")
        .Fn<&CanvasGroupExtensions::DoAlpha>("DoAlpha");
}
void BindCanvasScaler(script::ClassTree& tree) { tree.Class<CanvasScaler>(); }
