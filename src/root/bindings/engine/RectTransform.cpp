#include "engine/Transform.h"
#include "script/Binding.h"

using engine::RectTransform;

void BindRectTransform(script::ClassTree& tree) {
    tree.Class<RectTransform>()
        .Property<&RectTransform::AnchorMin, &RectTransform::SetAnchorMin>("anchorMin")
        .Property<&RectTransform::AnchorMax, &RectTransform::SetAnchorMax>("anchorMax")
        .Property<&RectTransform::Pivot, &RectTransform::SetPivot>("pivot")
        .Property<&RectTransform::AnchoredPosition, &RectTransform::SetAnchoredPosition>("anchoredPosition")
        .Property<&RectTransform::SizeDelta, &RectTransform::SetSizeDelta>("sizeDelta")
        .Get<&RectTransform::Rect>("rect");
}
