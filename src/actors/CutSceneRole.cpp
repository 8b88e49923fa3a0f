#include "actors/CutSceneRole.h"

#include <utility>

#include "actors/BindBones.h"
#include "engine/Log.h"

using engine::Animator;
using engine::Ref;

void PausedAnimators::Pause(const engine::SceneObject& tree) {
    for (const Ref<Animator>& animator : tree.GetInChildren<Animator>(true)) {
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
CutSceneRole::CutSceneRole(const Actor& played) : actor(played) {
    actor->GetOrAdd<Animator>();
    RememberPlace();
}

void CutSceneRole::RememberPlace() {
    activeSelf = actor->IsActiveSelf();
    localPosition = actor->Transform().Place();
    localScale = actor->Transform().LocalScale();
    localRotation = actor->Transform().LocalRotation();
}

void CutSceneRole::ShowInFull() {
    if (const auto skeleton = actor->Get<BindBones>(); skeleton && skeleton->OpenCullingTest()) {
        restedOutOfView = true;
        skeleton->SetOpenCullingTest(false);
    }
    const auto group = actor->Get<engine::LODGroup>();
    if (!group || !group->IsEnabled()) return;
    switchedOff = group;
    group->SetEnabled(false);
    for (const auto& skin : actor->GetInChildren<engine::SkinnedMeshRenderer>()) {
        if (!skin->IsEnabled() || skin->Name().find("LOD") == std::string::npos) continue;
        skin->SetEnabled(false);
        hidden.emplace_back(skin);
    }
}

CutSceneRole::~CutSceneRole() {
    engine::Guarded([this] {
        paused.Resume();
        if (actor) GiveBack();
    });
}

void CutSceneRole::GiveBack() {
    // At once, or it would move the character once more in this frame.
    engine::DestroyImmediate(actor->Get<AttachTransform>());
    if (const auto skeleton = actor->Get<BindBones>(); skeleton && restedOutOfView)
        skeleton->SetOpenCullingTest(true);
    if (switchedOff) switchedOff->SetEnabled(true);
    for (const auto& skin : hidden)
        if (skin) skin->SetEnabled(true);
    if (const auto animator = actor->Get<Animator>()) animator->Rebind();
    actor->Transform().SetPlace(localPosition);
    actor->Transform().SetLocalRotation(localRotation);
    actor->Transform().SetLocalScale(localScale);
    actor->SetActive(activeSelf);  // last, as it may wake others
}
