/*
 * Carries a picture from its names to a graphic, in steps taken once per PictureAttachs::Update.
 * OnEnable and Load put the attach into the waiting set, and TryUpdateLoad polls until the picture
 * is there, shows it and calls back. An attach that was never enabled has no graphic of its own:
 * it sets the picture on the one it finds and gives it back at once.
 */
#include "assets/PictureAttach.h"

#include <utility>
#include <vector>

#include "core/SystemInfos.h"
#include "engine/FieldVisitor.h"
#include "engine/Log.h"

namespace QelEngine::WebGL {

void PictureAttach::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("bundleName", names.bundleName);
    v("assetName", names.assetName);
    v("uiData", uiData);
    v("bundleNameStrId", bundleNameStrId);
    v("assetNameStrId", assetNameStrId);
}

PictureAttach::Names PictureAttach::AuthoredNames() const {
    if (!uiData) return {};
    return {uiData->GetString(bundleNameStrId), uiData->GetString(assetNameStrId)};
}
void PictureAttach::TryReadData() {
    // The exchange comes last, so without a table or bundles the flag stays unset and the next
    // enable tries again.
    if (!uiData || !SystemInfos::s_isAssetBundle || std::exchange(isDataReaded, true)) return;
    names = AuthoredNames();
}

void PictureAttach::OnEnable() {
    TryReadData();
    if (!graphic) graphic = FindGraphic();
    isActive = true;
    Registry().Add(this);
    if (graphic && names.AreGiven()) graphic->SetIsForceRenderingOff(!HasPicture());
}

void PictureAttach::OnDisable() {
    isActive = false;
    // The attach stays in the waiting set, and its load goes on while it is disabled.
    if (loadComplete && loadState == LoadState::Loading) return;  // somebody else waits for it
    if (!loadComplete) Registry().Remove(this);
    GiveBack();
}

void PictureAttach::OnDestroy() {
    loadComplete = {};
    GiveBack();
    Registry().Remove(this);
}

void PictureAttach::GiveBack() {
    loadState = LoadState::None;
    GiveBackPicture();
}

void PictureAttach::Load(const Names& wanted, const Callback& complete) {
    const bool isNew = wanted != names;
    // With a callback even the same names start afresh, so that it gets called. Without one, they
    // keep the picture and its state.
    if (complete || isNew) GiveBack();
    names = wanted;
    isDynamicLoad = true;
    loadComplete = complete;
    if (complete || (isActive && isNew)) Registry().Add(this);
    if (graphic && names.AreGiven()) graphic->SetIsForceRenderingOff(!HasPicture());
}

bool PictureAttach::TryUpdateLoad() {
    if (!isActive && !loadComplete) return false;
    if (!names.AreGiven()) return true;
    // The state must fit the graphic: a picture set without being kept doesn't count once the
    // attach has been enabled, so it is loaded again and held.
    if (loadState == (graphic ? LoadState::LoadedAndNeedRelease : LoadState::LoadedAndDonotRelease))
        return true;

    const bool isFirst = std::exchange(loadState, LoadState::Loading) != LoadState::Loading;
    const Picture picture = Poll(isFirst);
    if (!picture) {
        const Picture meanwhile = isFirst ? OnWait() : nullptr;
        if (graphic && meanwhile) {
            SetPicture(*graphic, meanwhile);
            graphic->SetIsForceRenderingOff(false);
        }
        return false;
    }
    loadState = graphic ? LoadState::LoadedAndNeedRelease : LoadState::LoadedAndDonotRelease;
    // Taken out before the call, so a Load from within the callback can leave a new one here.
    const Callback complete = std::exchange(loadComplete, {});
    const auto on = graphic ? graphic : FindGraphic();
    if (on) {
        on->SetIsForceRenderingOff(false);
        SetPicture(*on, picture);
        if (graphic && isDynamicLoad && !isEnabledByScripts) graphic->SetEnabled(true);
    }
    if (!graphic) GiveBackPicture();  // it was never enabled, so it would never hear that it ends
    if (on) OnShown(*on);
    complete();
    return true;
}

// What ends meanwhile, or asks for another picture, is free to do so.
void PictureAttachs::Update() {
    const std::vector<engine::Ref<PictureAttach>> all(waiting.begin(), waiting.end());
    // Erased before its turn, not after, so that an attach which adds itself again during the call
    // stays in the set. Those removed since the copy was made are passed over.
    for (const auto& attach : all)
        if (waiting.erase(attach) && attach)
            engine::Guarded([&] {
                if (!attach->TryUpdateLoad()) waiting.insert(attach);
            });
}

}  // namespace QelEngine::WebGL
