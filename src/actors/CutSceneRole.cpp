/*
 * Records how a character stands, changes him for a cut-scene and puts him back when the role is
 * destroyed. A role that follows another copies its record, so it too leads back to the state
 * before the first.
 */
#include "actors/CutSceneRole.h"

#include <utility>

#include "actors/BindBones.h"
#include "engine/Log.h"

using engine::Animator;
using engine::Ref;

void PausedAnimators::Pause(const engine::SceneObject& tree) {
    for (const Ref<Animator>& animator : tree.GetInChildren<Animator>(true)) {
        // One that was off already isn't noted, so Resume won't switch it on. A second Pause adds
        // nothing twice, either.
        if (!animator->IsEnabled()) continue;
        animator->SetEnabled(false);
        animators.push_back(animator);
    }
}
void PausedAnimators::Resume() {
    for (const Ref<Animator>& animator : std::exchange(animators, {}))
        if (animator) animator->SetEnabled(true);
}

// The animator remembers how all stood that the timeline moves.
CutSceneRole::CutSceneRole(const Actor& played, const CutSceneRole* other) : actor(played) {
    actor->GetOrAdd<Animator>();
    if (other)
        before = other->before;
    else
        RememberPlace();
}

void CutSceneRole::RememberPlace() {
    before.activeSelf = actor->IsActiveSelf();
    before.localPosition = actor->Transform().Place();
    before.localScale = actor->Transform().LocalScale();
    before.localRotation = actor->Transform().LocalRotation();
}

void CutSceneRole::ShowInFull() {
    if (const auto skeleton = actor->Get<BindBones>(); skeleton && skeleton->OpenCullingTest()) {
        before.restedOutOfView = true;
        skeleton->SetOpenCullingTest(false);
    }
    const auto group = actor->Get<engine::LODGroup>();
    // A role with a copied record stops here if the group is still off, and so keeps the copied
    // lists.
    if (!group || !group->IsEnabled()) return;
    before.switchedOff = group;
    group->SetEnabled(false);
    for (const auto& skin : actor->GetInChildren<engine::SkinnedMeshRenderer>()) {
        // Of skins named Body and Body_LOD1, the second is hidden.
        if (!skin->IsEnabled() || skin->Name().find("LOD") == std::string::npos) continue;
        skin->SetEnabled(false);
        before.hidden.emplace_back(skin);
    }
}

CutSceneRole::~CutSceneRole() {
    // An exception that leaves a destructor ends the program, so the work runs inside Guarded.
    engine::Guarded([this] {
        paused.Resume();
        if (actor) GiveBack();
    });
}

void CutSceneRole::GiveBack() {
    // At once, or it would move the character once more in this frame.
    engine::DestroyImmediate(actor->Get<AttachTransform>());
    if (const auto skeleton = actor->Get<BindBones>(); skeleton && before.restedOutOfView)
        skeleton->SetOpenCullingTest(true);
    if (before.switchedOff) before.switchedOff->SetEnabled(true);
    for (const auto& skin : before.hidden)
        if (skin) skin->SetEnabled(true);
    // Before the place is written, so that what the animator resets can't overwrite it.
    if (const auto animator = actor->Get<Animator>()) animator->Rebind();
    actor->Transform().SetPlace(before.localPosition);
    actor->Transform().SetLocalRotation(before.localRotation);
    actor->Transform().SetLocalScale(before.localScale);
    actor->SetActive(before.activeSelf);  // last, as it may wake others
}
