/*
 * Common ground of the layout groups: it collects the children that take part, holds the sizes
 * asked for, and turns alignment and padding into positions. Derived classes call
 * CalculateLayoutInput here before they use rectChildren, then place children with GetStartOffset
 * and SetChildAlongAxis. Enabled groups also stand in a static list, which CheckChildren goes
 * through.
 */
#include "ui/layout/LayoutGroup.h"

#include "engine/FieldVisitor.h"
#include "ui/layout/LayoutElement.h"

using engine::RectTransform;
using engine::Ref;
using engine::Vector2;

static std::vector<Ref<LayoutGroup>> groups;  // the enabled ones

void RectOffset::Fields(engine::FieldVisitor& v) {
    v("left", left);
    v("right", right);
    v("top", top);
    v("bottom", bottom);
}
void LayoutGroup::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("padding", padding);
    v("childAlignment", childAlignment);
}

void LayoutGroup::OnEnable() {
    groups.push_back(this);
    SetDirty();
}
void LayoutGroup::OnDisable() {
    std::erase(groups, Ref<LayoutGroup>(this));
    SetDirty();
}

// One inside another was laid out with it.
void LayoutGroup::OnRectTransformDimensionsChange() {
    auto outer = Owner().Parent() ? Owner().Parent()->Get<LayoutGroup>() : nullptr;
    // No mark is needed only if the parent has an enabled group and the layout itself set the
    // size. An outermost group is marked even then.
    if (!outer || !outer->IsActiveAndEnabled() || !LayoutMgr::isTellingSizes) SetDirty();
}

// ---- children -------------------------------------------------------------------------------------

bool LayoutGroup::IsIgnored(const engine::SceneObject& child) {
    auto element = child.Get<LayoutElement>();
    // A disabled LayoutElement has no say, so its child takes part again.
    return element && element->IsActiveAndEnabled() && element->IgnoreLayout();
}

uint64_t LayoutGroup::Fingerprint() const {
    // Multiplying after each id makes the order count, so two children that swap places change the
    // result. Inactive children are left out.
    uint64_t print = 0xcbf29ce484222325;
    for (const engine::SceneObject* child : Owner().Children())
        if (child->IsActive()) print = (print ^ uint64_t(child->InstanceId())) * 0x100000001b3;
    return print;
}
void LayoutGroup::CheckChildren() {
    for (const auto& group : groups)
        if (std::exchange(group->known, group->Fingerprint()) != group->known) group->SetDirty();
}

void LayoutGroup::CalculateLayoutInput(int axis) {
    // The height pass works on the list from the width pass, so axis 0 has to come first.
    if (axis) return;
    rectChildren.clear();
    for (const engine::SceneObject* child : Owner().Children())
        if (RectTransform* rect = child->Transform().AsRect())
            if (child->IsActive() && !IsIgnored(*child)) rectChildren.push_back(rect);
}

// ---- placing --------------------------------------------------------------------------------------

Vector2 LayoutGroup::Size() const {
    const RectTransform* rect = Transform().AsRect();
    return rect ? Vector2{rect->Rect().width, rect->Rect().height} : Vector2{};
}
float LayoutGroup::AlignmentOn(int axis) const {
    // MiddleRight is 5: 5 % 3 / 2 gives 1 across, and 5 / 3 / 2 gives 0.5 down, as the first
    // division drops the remainder.
    return float(axis ? int(childAlignment) / 3 : int(childAlignment) % 3) / 2;
}
float LayoutGroup::GetStartOffset(int axis, float length) const {
    // With width 300, padding 10 on both sides and content of 180, centring starts at 10 + 100 *
    // 0.5 = 60. Content longer than the room makes the rest negative and, centred, sticks out on
    // both sides.
    return padding.Before(axis) + (Along(Size(), axis) - padding.Both(axis) - length) * AlignmentOn(axis);
}

// Heights are counted from the top.
void LayoutGroup::SetChildAlongAxis(RectTransform& child, int axis, float at) {
    const float edge = axis ? 1 : 0, length = Along(child.SizeDelta(), axis),
                pivot = Along(child.Pivot(), axis);
    // Both anchors go to the same edge, left or top, so that the size delta is the child's size
    // and the place counts from that edge.
    child.SetAnchorMin(WithAlong(child.AnchorMin(), axis, edge));
    child.SetAnchorMax(WithAlong(child.AnchorMax(), axis, edge));
    // The position is that of the pivot, and y grows upwards: at 20 with length 100 and pivot 0.5,
    // x becomes 70 and y becomes -70.
    const float place = axis ? -at - length * (1 - pivot) : at + length * pivot;
    child.SetAnchoredPosition(WithAlong(child.AnchoredPosition(), axis, place));
}
void LayoutGroup::SetChildAlongAxis(RectTransform& child, int axis, float at, float length) {
    // The size comes first, since placing reads it back to find the pivot.
    child.SetSizeDelta(WithAlong(child.SizeDelta(), axis, length));
    SetChildAlongAxis(child, axis, at);
}
