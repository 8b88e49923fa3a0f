/*
 * Loads the clips of animations from archives and keeps the renderers they move switched off until
 * no clip is still expected. OnEnable builds the load list once, Update polls it, and Show then
 * adds the clips that have come, turns the renderers on and starts the default clips. Polling goes
 * on afterwards, so a clip that was counted as lost can still join through AddLateClip. A request
 * for a missing clip is kept in the item's awaited field and honoured when the clip arrives.
 */
#include "assets/AnimationAttach.h"

#include <utility>

#include "assets/RendererVisibles.h"
#include "base/Format.h"
#include "core/SystemInfos.h"
#include "delivery/StringPool.h"
#include "delivery/WebGLDatabase.h"
#include "engine/FieldVisitor.h"
#include "engine/Log.h"
#include "engine/SceneObject.h"

namespace QelEngine::WebGL {

void AnimationAttach::AnimationClipItem::Fields(engine::FieldVisitor& v) {
    v("guidStrId", guidStrId);
    v("nameStrId", nameStrId);
}
void AnimationAttach::AnimationItem::Fields(engine::FieldVisitor& v) {
    v("animation", animation);
    v("defaultNameId", defaultNameId);
    v("clips", clips);
    v("renderers", renderers);
}
void AnimationAttach::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("animations", animations);
}

void AnimationAttach::TryInitialize() {
    // Outside asset-bundle mode the flag stays unset, so Update returns at once and nothing gets
    // hidden.
    if (!SystemInfos::s_isAssetBundle || std::exchange(isInitialized, true)) return;
    for (AnimationItem& item : animations) {
        item.defaultName = StringPool::GetString(item.defaultNameId);
        if (!item.animation) {
            engine::LogError(base::Format("[AnimationAttach] Animation missing {0}", Name()));
            continue;
        }
        for (const AnimationClipItem& clip : item.clips) {
            std::string abName, assetName;
            if (!WebGLDatabase::GuidToPath(clip.guidStrId, abName, assetName)) continue;
            const auto priority = abName == "anims/ui_anim" ? LoadPriority::Sync : LoadPriority::Normal;
            loadClipList.push_back(
                {item.animation, StringPool::GetString(clip.nameStrId), priority, {abName, assetName}});
        }
    }
    SetAllRenderreForRenderingOff(true);
}

void AnimationAttach::OnEnable() {
    TryInitialize();
    if (isShown) PlayAllAnimaion();
}

void AnimationAttach::Update() {
    if (!isInitialized || isAllLoaded) return;
    // Taken as true until a poll fails. With two clips here and one lost, isWaiting stays false
    // and the animations are shown, but isAllLoaded is false, so the lost one is polled again at
    // the next Update.
    isAllLoaded = true;
    bool isWaiting = false;
    for (LoadClipItem& item : loadClipList) {
        if (item.clip.IsLoaded()) continue;
        if (!item.clip.Poll(item.loadPriority)) {
            isAllLoaded = false;
            isWaiting |= !item.clip.IsLost();
        } else if (isShown) {
            AddLateClip(item);
        }
    }
    if (!isShown && !isWaiting) Show();
}

void AnimationAttach::Show() {
    isShown = true;
    // Clips go in before PlayAllAnimaion, which looks them up by name.
    for (const LoadClipItem& item : loadClipList)
        if (item.animation && item.clip.IsLoaded()) item.animation->AddClip(item.clip.Get(), item.clipName);
    SetAllRenderreForRenderingOff(false);
    PlayAllAnimaion();
}

void AnimationAttach::AddLateClip(const LoadClipItem& late) {
    if (!late.animation) return;
    late.animation->AddClip(late.clip.Get(), late.clipName);
    for (AnimationItem& item : animations) {
        if (item.animation != late.animation) continue;
        if (item.defaultName == late.clipName) item.animation->clip = late.clip.Get();
        if (!item.awaited || item.awaited->name != late.clipName) continue;
        // The late clip begins only if nothing plays or what played at the time of the request
        // still does; a clip started since then by somebody else is left alone.
        const auto played = item.animation->Playing();
        if (!played || played == item.awaited->instead) item.animation->Play(late.clipName);
        item.awaited.reset();
    }
}

// ---- playing ------------------------------------------------------------------------------------

void AnimationAttach::NoteAsked(AnimationItem& item, const std::string& name, bool plays) {
    // A newer request replaces the older one, whether or not it can play at once.
    item.awaited.reset();
    if (!plays) item.awaited = {name, item.animation->Playing()};
}

void AnimationAttach::PlayAllAnimaion() {
    for (AnimationItem& item : animations) {
        if (!item.animation) continue;
        item.animation->clip = item.animation->GetClip(item.defaultName);
        NoteAsked(item, item.defaultName, item.animation->Play(item.defaultName));
    }
}

void AnimationAttach::PlayClip(const engine::Ref<engine::Animation>& animation, const std::string& name) {
    if (!animation) return;
    const bool plays = isShown && animation->Play(name);  // also one that isn't among ours
    for (AnimationItem& item : animations) {
        if (item.animation != animation) continue;
        if (isShown)
            NoteAsked(item, name, plays);
        else
            item.defaultName = name;
    }
}

void AnimationAttach::SetAllRenderreForRenderingOff(bool isForceRendererOff) {
    for (const AnimationItem& item : animations)
        for (const auto& renderer : item.renderers)
            RendererVisibles::SetForceRenderingOff(renderer, isForceRendererOff, RenderingReason::Anim);
}

void AnimationAttach::OnDestroy() {
    // Without a TryInitialize there are no slots and no hidden renderers to undo. Clearing the
    // flag also stops Update.
    if (!std::exchange(isInitialized, false)) return;
    loadClipList.clear();
    for (const AnimationItem& item : animations)
        for (const auto& renderer : item.renderers) RendererVisibles::UnRegister(renderer);
}

}  // namespace QelEngine::WebGL
