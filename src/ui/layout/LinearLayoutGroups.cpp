/*
 * Places children one after another on one axis, and each within the full breadth on the other.
 * CalculateLayoutInput first gathers what the children ask for on an axis; SetLayout for that axis
 * then reads the total back and hands out the room. Both take a child's figures from SizeOf, so
 * the total and the lengths rest on the same rules.
 */
#include "ui/layout/LinearLayoutGroups.h"

#include <algorithm>

#include "engine/FieldVisitor.h"
#include "ui/layout/LayoutUtility.h"

using engine::RectTransform;

void HorizontalOrVerticalLayoutGroup::Fields(engine::FieldVisitor& v) {
    LayoutGroup::Fields(v);
    v("spacing", spacing);
    v("childControlWidth", childControlWidth);
    v("childControlHeight", childControlHeight);
    v("childForceExpandWidth", childForceExpandWidth);
    v("childForceExpandHeight", childForceExpandHeight);
}

LayoutSize HorizontalOrVerticalLayoutGroup::SizeOf(const RectTransform& child, int axis) const {
    // A child that keeps its own size counts with it as minimum and preferred alike, so its place
    // never gets shorter than the child.
    LayoutSize size{Along(child.SizeDelta(), axis), Along(child.SizeDelta(), axis), 0};
    if (SizesChildren(axis))
        size = {LayoutUtility::GetMinSize(child, axis), LayoutUtility::GetPreferredSize(child, axis),
                LayoutUtility::GetFlexibleSize(child, axis)};
    if (axis ? childForceExpandHeight : childForceExpandWidth) size.flexible = std::max(size.flexible, 1.0f);
    return size;
}

void HorizontalOrVerticalLayoutGroup::CalculateLayoutInput(int axis) {
    LayoutGroup::CalculateLayoutInput(axis);
    const float around = padding.Both(axis);
    LayoutSize total{0, 0, 0};
    for (const auto& child : rectChildren) {
        if (!child) continue;
        const LayoutSize size = SizeOf(*child, axis);
        if (axis == along)
            total = {total.min + size.min + spacing, total.preferred + size.preferred + spacing,
                     total.flexible + size.flexible};
        else
            total = {std::max(total.min, size.min), std::max(total.preferred, size.preferred),
                     std::max(total.flexible, size.flexible)};
    }
    // The loop adds spacing after each child, so one is taken back: minimums 30 and 50 with
    // spacing 10 make 100, then 90 before padding.
    const float last = axis == along && !rectChildren.empty() ? spacing : 0;
    const float min = total.min - last + around;
    SetLayoutInputForAxis(min, std::max(min, total.preferred - last + around), total.flexible, axis);
}

// A child that keeps its own size stands aligned in its place.
void HorizontalOrVerticalLayoutGroup::Place(RectTransform& child, int axis, float at, float length) const {
    if (SizesChildren(axis)) return SetChildAlongAxis(child, axis, at, length);
    SetChildAlongAxis(child, axis, at + (length - Along(child.SizeDelta(), axis)) * AlignmentOn(axis));
}

void HorizontalOrVerticalLayoutGroup::SetLayout(int axis) {
    const float room = Along(Size(), axis), inner = room - padding.Both(axis);
    if (axis != along) {
        for (const auto& child : rectChildren) {
            if (!child) continue;
            const LayoutSize size = SizeOf(*child, axis);
            // A flexible child fills the inner room, another stops at its preferred size; the
            // minimum wins even where it is larger than the room.
            const float most = size.flexible > 0 ? room : size.preferred;
            const float length = std::max(size.min, std::min(inner, most));
            Place(*child, axis, GetStartOffset(axis, length), length);
        }
        return;
    }
    const LayoutSize total = GetLayoutSize(axis);
    // Both figures include the padding. Of a surplus of 100 with flexible sizes 1 and 3, the
    // children get 25 and 75; if none is flexible, the whole row is aligned instead.
    const float surplus = std::max(0.0f, room - total.preferred);
    float at = padding.Before(axis), share = 0;
    if (total.flexible > 0)
        share = surplus / total.flexible;
    else if (surplus > 0)
        at = GetStartOffset(axis, total.preferred - padding.Both(axis));
    // Where they don't all get what they prefer, all give up the same part.
    const float fill = total.preferred > total.min
                           ? std::clamp((room - total.min) / (total.preferred - total.min), 0.0f, 1.0f)
                           : 0;
    for (const auto& child : rectChildren) {
        if (!child) continue;
        const LayoutSize size = SizeOf(*child, axis);
        // With room 150, a total minimum of 100 and preferred 200, fill is 0.5: a child asking for
        // 40 to 80 gets 60.
        const float length = size.min + (size.preferred - size.min) * fill + size.flexible * share;
        Place(*child, axis, at, length);
        at += length + spacing;
    }
}
