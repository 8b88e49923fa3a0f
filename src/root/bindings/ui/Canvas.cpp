#include "ui/canvas/Canvas.h"

#include "script/Binding.h"
#include "ui/canvas/CanvasGroup.h"
#include "ui/canvas/CanvasScaler.h"

void BindCanvas(script::ClassTree& tree) {
    tree.Class<Canvas>()
        .Var<&Canvas::worldCamera>("worldCamera")
        .Var<&Canvas::overrideSorting>("overrideSorting")
        .Var<&Canvas::sortingOrder>("sortingOrder");
}
void BindCanvasGroup(script::ClassTree& tree) { tree.Class<CanvasGroup>().Var<&CanvasGroup::alpha>("alpha"); }
void BindCanvasScaler(script::ClassTree& tree) { tree.Class<CanvasScaler>(); }
