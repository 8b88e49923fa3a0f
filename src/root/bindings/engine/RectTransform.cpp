#include "engine/Transform.h"
#include "script/Binding.h"

using engine::RectTransform;

static void Reset(RectTransform& place) {
    place.SetLocalScale({1, 1, 1});
    place.SetLocalRotation({});
}
static void GetSize(const RectTransform& place, float& width, float& height) {
    width = place.Rect().width;
    height = place.Rect().height;
}

void BindRectTransform(script::ClassTree& tree) {
    tree.Class<RectTransform>()
        .Property<&RectTransform::AnchorMin, &RectTransform::SetAnchorMin>("anchorMin")
        .Property<&RectTransform::AnchorMax, &RectTransform::SetAnchorMax>("anchorMax")
        .Property<&RectTransform::Pivot, &RectTransform::SetPivot>("pivot")
        .Property<&RectTransform::AnchoredPosition, &RectTransform::SetAnchoredPosition>("anchoredPosition")
        .Property<&RectTransform::SizeDelta, &RectTransform::SetSizeDelta>("sizeDelta")
        .Get<&RectTransform::Rect>("rect")
        .Fn<&Reset>("Reset")
        .Fn<[](const RectTransform& place) { return place.Rect().width; }>("GetWidth")
        .Fn<[](const RectTransform& place) { return place.Rect().height; }>("GetHeight")
        .Fn<&GetSize>("GetSize");
}
