#include "engine/Transform.h"
#include "script/Binding.h"

using engine::RectTransform;

void BindRectTransform(script::ClassTree& tree) {
    tree.Class<RectTransform>()
        .Var<&RectTransform::anchorMin>("anchorMin")
        .Var<&RectTransform::anchorMax>("anchorMax")
        .Var<&RectTransform::pivot>("pivot")
        .Var<&RectTransform::anchoredPosition>("anchoredPosition")
        .Var<&RectTransform::sizeDelta>("sizeDelta")
        .Get<&RectTransform::Rect>("rect");
}
