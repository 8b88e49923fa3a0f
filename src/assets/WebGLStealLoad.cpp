/*
 * Goes through a list of assets in the background and has WebGLPreLoad load and hold them.
 * StartSteal only sets a flag; Update waits until the role's profession and sex are known, then
 * asks for the new player's own set, if that is switched on, and starts the list. From then on
 * Update takes the next wanted item whenever the list is due, and the completion callback tells
 * the list that it has ended.
 */
#include "assets/WebGLStealLoad.h"

#include <array>
#include <functional>
#include <string>
#include <vector>

#include "assets/WebGLPreLoad.h"
#include "core/SystemInfos.h"
#include "delivery/AheadList.h"
#include "delivery/StringPool.h"
#include "delivery/WebGLAssetBundleManifest.h"
#include "delivery/WebGLStealDownload.h"
#include "engine/Animation.h"
#include "engine/Mesh.h"
#include "engine/SceneObject.h"
#include "engine/SpriteAtlas.h"
#include "engine/Texture.h"

namespace QelEngine::WebGL {

namespace {

constexpr int32_t xinshou0Level = 3;  // the highest one of new players

struct LoadAssetItem {
    int32_t abNameStrId = 0, assetNameStrId = 0;
    int32_t level = 0, assetType = 0;
    int32_t prof = -1, sex = -1;  // -1: all

    // Two numbers of 4 bytes and four of 2 bytes: 8 + 8 = 16. It must change together with Read.
    static constexpr int32_t recordSize = 16;
    // A braced list is evaluated from left to right, so the reads follow the order of the record.
    // The order of the fields must therefore stay as it is.
    static LoadAssetItem Read(base::ByteReader& reader) {
        return {reader.I32(), reader.I32(), reader.I16(), reader.I16(), reader.I16(), reader.I16()};
    }

    // The number is an index into the table: 3 gives SceneObject. 0 and numbers outside the table
    // give null, which callers must rule out before PreLoad.
    const base::TypeInfo* TryGetType() const {
        static constexpr std::array<const base::TypeInfo*, 6> types = {
            nullptr,
            &engine::Texture::Info,
            &engine::Mesh::Info,
            &engine::SceneObject::Info,
            &engine::AnimationClip::Info,
            &engine::SpriteAtlas::Info,
        };
        return assetType >= 0 && size_t(assetType) < types.size() ? types[size_t(assetType)] : nullptr;
    }
    // A negative value in the item fits any role. While the role's own values are negative, items
    // for a certain profession or sex don't fit.
    bool IsForRole() const {
        return (prof < 0 || prof == WebGLGameEngineEvent::roleProf) &&
               (sex < 0 || sex == WebGLGameEngineEvent::roleSex);
    }
};

using LoadState = AheadList<LoadAssetItem>::LoadState;

struct State {
    AheadList<LoadAssetItem> assetList;
    bool isProfSexWaiting = false;
};
State state;

void OnStealLoadAssetComplete() { state.assetList.Complete(0.03f); }

// The item must have a known type, because the result of TryGetType is dereferenced unchecked.
void PreLoad(const LoadAssetItem& item, const std::function<void()>& complete, LoadPriority priority,
             float keepTime, bool isIncludeAttachAssets) {
    const std::string bundleName = StringPool::GetString(item.abNameStrId);
    const std::string assetName = StringPool::GetString(item.assetNameStrId);
    WebGLPreLoad::LoadAsset(bundleName, assetName, *item.TryGetType(), complete, priority, keepTime,
                            isIncludeAttachAssets);
}

// What new players of the role's own profession and sex need, all at once.
void LoadProfSexXinshou0() {
    const int32_t roleLevel = WebGLGameEngineEvent::roleLevel;
    if (!WebGLStealLoad::useStealLoadProfSexXinshou0 || roleLevel > xinshou0Level) return;
    const auto all = state.assetList.All();  // walked as a copy: an asset may arrive inside the call
    // Takes only items that name both a profession and a sex; those for everyone are left to the
    // list. A role of level 2 gets its items up to level 2, each with its attached assets and held
    // for 120 seconds.
    for (const LoadAssetItem& item : std::vector(all.begin(), all.end()))
        if (item.level <= roleLevel && item.prof >= 0 && item.sex >= 0 && item.IsForRole() &&
            item.TryGetType())
            PreLoad(item, {}, LoadPriority::High, 120, true);
}

void UpdateProfSexXinshou0() {
    if (!state.isProfSexWaiting || WebGLGameEngineEvent::roleProf < 0 || WebGLGameEngineEvent::roleSex < 0)
        return;
    // Cleared first, so this runs once for each StartSteal.
    state.isProfSexWaiting = false;
    LoadProfSexXinshou0();
    // On iOS the list isn't started here; just the set above is asked for.
    if (!SystemInfos::s_isIosWeb) state.assetList.Start();
}

// Up to level 3 items of other roles are wanted too; from level 4 on an item must fit the role. In
// both cases its type must be known and its archive must be in the manifest.
bool IsWanted(const LoadAssetItem& item) {
    return (WebGLGameEngineEvent::roleLevel <= xinshou0Level || item.IsForRole()) && item.TryGetType() &&
           WebGLAssetBundleManifest::IsExists(StringPool::GetString(item.abNameStrId));
}

void UpdateStealLoad() {
    if (!state.assetList.IsDue()) return;
    // Unwanted items are passed over within the same frame, until one is wanted or the list gives
    // no more.
    auto item = state.assetList.Take();
    while (item && !IsWanted(*item)) item = state.assetList.Take();
    if (!item) return;
    if (WebGLStealDownload::IsInWaitStealDownload(item->abNameStrId)) {
        --state.assetList.index;  // its turn again once the archive is here
        return;
    }
    // Set before the call, since the completion may come inside it and would otherwise be
    // overwritten.
    state.assetList.state = LoadState::Loading;
    // Only scene objects from archives under "cg/" bring their attached assets along.
    const bool isCg = item->TryGetType() == &engine::SceneObject::Info &&
                      StringPool::GetString(item->abNameStrId).starts_with("cg/");
    PreLoad(*item, OnStealLoadAssetComplete, LoadPriority::Steal, state.assetList.KeepTime(), isCg);
}

}  // namespace

bool WebGLStealLoad::ReadDataInBuffer(base::ByteReader section, int32_t settingId) {
    return state.assetList.Read(section, settingId);
}
void WebGLStealLoad::SetUseSttingId(int32_t settingId) { state.assetList.Use(settingId); }
// Without asset bundles nothing waits, so Update never starts the list.
void WebGLStealLoad::StartSteal() { state.isProfSexWaiting = SystemInfos::s_isAssetBundle; }
void WebGLStealLoad::OnRoleLevelChange() { state.assetList.OnRoleLevelChange(); }
void WebGLStealLoad::Clear() { state = {}; }

void WebGLStealLoad::Update() {
    // Comes first, so that a list started in this frame can be looked at in the same one.
    UpdateProfSexXinshou0();
    UpdateStealLoad();
}

WebGLStealLoad::Progress WebGLStealLoad::GetProgress() {
    return {state.assetList.index, state.assetList.target};
}

}  // namespace QelEngine::WebGL
