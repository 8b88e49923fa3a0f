/*
 * Forces the skeleton and all parts off while a part that is switched on is still awaited, then
 * shows them together. Add starts the waiting and Update ends it. isOff holds what was last
 * applied, so a settled part that is added later joins in the same state.
 */
#include "actors/SplitVisibility.h"

#include <algorithm>
#include <utility>

#include "actors/ActorRender.h"

static void SetOff(const SplitVisibility::Part& part, bool value) {
    if (part) part->TrySetForceRenderingOff(value, ActorRender::RenderingReason::Split);
}

static bool IsOn(const SplitVisibility::Part& part) { return part && part->IsActiveAndEnabled(); }
static bool IsSettled(const SplitVisibility::Part& part) {
    return !part || (part->IsActiveAndEnabled() && (part->IsMatAndMeshReady() || part->IsLate()));
}

void SplitVisibility::SetSkeleton(const Part& render) {
    skeleton = render;
    ::SetOff(skeleton, true);
}

void SplitVisibility::SetOff(bool value) {
    isOff = value;
    for (const Part& part : parts) ::SetOff(part, value);
    ::SetOff(skeleton, value);
}

// One that is missing hides all until the next update decides.
void SplitVisibility::Add(const Part& part) {
    std::erase(parts, part);
    std::erase(awaited, part);
    parts.push_back(part);
    if (IsSettled(part)) return ::SetOff(part, isOff);
    awaited.push_back(part);
    SetOff(true);
}

void SplitVisibility::Remove(const Part& part) {
    std::erase(parts, part);
    std::erase(awaited, part);
    ::SetOff(part, false);
}

void SplitVisibility::RemoveAll() {
    awaited.clear();
    for (const Part& part : std::exchange(parts, {})) ::SetOff(part, false);
}

void SplitVisibility::Update() {
    if (awaited.empty() && !isOff) return;
    // A settled part leaves the list for good: losing its mesh later doesn't hide the character
    // again.
    std::erase_if(awaited, IsSettled);
    // A part that is switched off stays awaited without holding up the others.
    const bool isWaiting = std::ranges::any_of(awaited, IsOn);
    if (isWaiting != isOff) SetOff(isWaiting);
}
