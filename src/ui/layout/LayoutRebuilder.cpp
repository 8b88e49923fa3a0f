/*
 * Finds for a changed rectangle the outermost one whose layout it can affect, and keeps these
 * roots until RebuildMarked. A rebuild handles widths completely before heights. On each axis,
 * sizes are calculated from the children upwards, then set from the parent downwards.
 */
#include "ui/layout/LayoutRebuilder.h"

#include <algorithm>

#include "engine/Log.h"
#include "engine/SceneObject.h"
#include "ui/layout/ILayoutElement.h"

using engine::RectTransform;
using engine::Ref;
using engine::SceneObject;

static std::vector<Ref<RectTransform>> marked;

// Refs, since laying out may run a script.
template <class T>
static std::vector<Ref<T>> EnabledOf(const SceneObject& object) {
    std::vector<Ref<T>> found;
    for (engine::Component* component : object.Components())
        if (component->IsActiveAndEnabled())
            if (auto* typed = dynamic_cast<T*>(component)) found.emplace_back(component->self, typed);
    return found;
}
static bool HasGroup(const SceneObject& object) {
    const auto controllers = EnabledOf<ILayoutController>(object);
    return std::any_of(controllers.begin(), controllers.end(), [](const auto& c) { return c->IsGroup(); });
}

void LayoutRebuilder::MarkLayoutForRebuild(RectTransform& rect) {
    SceneObject* root = &rect.Owner();
    // Climbs as long as the parent is a rectangle with an enabled group, since such a group may
    // move all it holds. A parent that has only a fitter ends the climb.
    while (root->Parent() && root->Parent()->Transform().AsRect() && HasGroup(*root->Parent()))
        root = root->Parent();
    // Nothing above lays it out and nothing on it does either, so there is no work.
    if (root == &rect.Owner() && EnabledOf<ILayoutController>(*root).empty()) return;
    const Ref<RectTransform> place = root->Transform().AsRect();
    if (std::find(marked.begin(), marked.end(), place) == marked.end()) marked.push_back(place);
}

static std::vector<Ref<SceneObject>> ChildrenOf(const SceneObject& object) {
    // A copy, so that the loop over it stays valid if a script adds or removes children.
    return {object.Children().begin(), object.Children().end()};
}

// Below what neither has a size of its own nor lays out, others begin.
static void Calculate(SceneObject& at, int axis) {
    const auto elements = EnabledOf<ILayoutElement>(at);
    if (elements.empty() && !HasGroup(at)) return;
    // Children first, because a group's own request may be built from theirs.
    for (const auto& child : ChildrenOf(at))
        if (child && child->IsActive()) Calculate(*child, axis);
    for (const auto& element : elements)
        if (element) element->CalculateLayoutInput(axis);
}

// Its own size before that of its children, which follow from it.
static void Control(SceneObject& at, int axis) {
    if (!at.Transform().AsRect()) return;
    const auto controllers = EnabledOf<ILayoutController>(at);
    // The descent ends at an object without an enabled controller; layouts below it need a root of
    // their own.
    if (controllers.empty()) return;
    // Fitters run before groups, so that a group divides the size its rectangle will keep.
    for (const bool groups : {false, true})
        for (const auto& controller : controllers)
            if (controller && controller->IsGroup() == groups) controller->SetLayout(axis);
    for (const auto& child : ChildrenOf(at))
        if (child && child->IsActive()) Control(*child, axis);
}

void LayoutRebuilder::ForceRebuildLayoutImmediate(RectTransform& rect) {
    const Ref<SceneObject> root = &rect.Owner();
    // Heights may depend on widths already set: a flexible grid counts its rows by the columns
    // that fit its width.
    for (const int axis : {0, 1}) {
        if (root) Calculate(*root, axis);
        if (root) Control(*root, axis);
    }
}

static int DepthOf(const Ref<RectTransform>& rect) {
    int depth = 0;
    // Counts the object itself, so one without a parent has depth 1; a rectangle that is gone gets
    // 0 and is skipped later.
    for (const SceneObject* at = rect ? &rect->Owner() : nullptr; at; at = at->Parent()) ++depth;
    return depth;
}

bool LayoutRebuilder::RebuildMarked() {
    std::vector<std::pair<int, Ref<RectTransform>>> roots;  // the outer ones first
    // The list is emptied before any work, so what is marked during the rebuild waits for the next
    // call.
    for (const auto& rect : std::exchange(marked, {})) roots.emplace_back(DepthOf(rect), rect);
    // An outer layout may resize an inner root, which is then laid out with its new size; equal
    // depths keep the order of marking.
    std::stable_sort(roots.begin(), roots.end(), [](auto& a, auto& b) { return a.first < b.first; });
    for (const auto& [depth, rect] : roots)
        if (rect) engine::Guarded([&, at = rect] { ForceRebuildLayoutImmediate(*at); });
    // True if anything was marked, even if those rectangles are gone; this is what lets LayoutMgr
    // go another round.
    return !roots.empty();
}
