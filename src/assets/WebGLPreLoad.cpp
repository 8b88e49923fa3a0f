/*
 * Asks the load pools for assets and keeps the ids that arrive in a list until their release time,
 * when Update gives them back. LoadAsset can let a template be followed by the assets its
 * components name, and then reports only when those have arrived too. Each arrival compares the
 * run it was asked in with the current one, so a late one from an earlier run neither enters the
 * list nor calls back.
 */
#include "assets/WebGLPreLoad.h"

#include <memory>
#include <unordered_set>
#include <vector>

#include "assets/AssetLoadPools.h"
#include "assets/MaterialDatas.h"
#include "assets/MeshAttach.h"
#include "assets/TimelineAssetAttach.h"
#include "base/Format.h"
#include "core/QELTime.h"
#include "core/RunNumber.h"
#include "core/SystemInfos.h"
#include "delivery/WebGLDatabase.h"
#include "engine/Log.h"

namespace QelEngine::WebGL {

namespace {

struct PreloadItem {
    int32_t assetId;
    float releaseTime;
};
std::vector<PreloadItem> waitUnloadList;

}  // namespace

void WebGLPreLoad::LoadAsset(const std::string& bundleName, const std::string& assetName,
                             const base::TypeInfo& type, const std::function<void()>& loadComplete,
                             LoadPriority loadPriority, float keepAliveTime, bool isIncludeAttachAssets) {
    const int32_t run = RunNumber::Current();
    auto arrived = [=](int32_t assetId, const engine::Ref<engine::Object>& asset) {
        // The time is taken when the asset arrives, not when hold runs. A template that arrives at
        // 100 with 120 seconds to live is due at 220, even if its attached assets take until 110.
        auto hold = [=, releaseTime = QELTime::GetFrameTime() + keepAliveTime] {
            // Tested here and not on arrival, because the attached assets may take until after a
            // restart.
            if (run != RunNumber::Current()) return;
            waitUnloadList.push_back({assetId, releaseTime});
            if (loadComplete) loadComplete();
        };
        auto templateObject = isIncludeAttachAssets ? engine::Cast<engine::SceneObject>(asset) : nullptr;
        if (templateObject)
            LoadAttachAsset(templateObject, hold, loadPriority, keepAliveTime);
        else
            hold();
    };
    AssetLoadPools::LoadAsset(bundleName, assetName, type, arrived, loadPriority, false);
}

namespace {

struct LoadAttachItem {
    std::string bundleName, assetName;
    const base::TypeInfo* assetType;
};

// What the components of a template name, each asset once.
class AttachAssets {
public:
    // Collects textures, then meshes, then animation clips. Components that the template lacks add
    // nothing.
    explicit AttachAssets(const engine::SceneObject& templateObject) {
        if (const auto attach = templateObject.Get<MaterialAttach>())
            for (const auto& material : attach->materials)
                for (const auto& texture :
                     *MaterialDatas::GetSharedMaterialAttachTextures(material.materialId))
                    Add(texture.assetGuidStrId, engine::Texture::Info);
        if (const auto attach = templateObject.Get<MeshAttach>())
            for (const auto& mesh : attach->meshs) Add(mesh.guidStrId, engine::Mesh::Info);
        if (const auto attach = templateObject.Get<TimelineAssetAttach>())
            for (const auto& track : attach->tracks) AddTrack(track);
    }

    std::vector<LoadAttachItem> list;

private:
    void AddTrack(const TimelineAssetAttach::TrackItem& track) {
        // Other kinds of track are logged and left out; the remaining tracks are still collected.
        if (track.trackType != TimelineAssetAttach::TrackType::AnimationTrack)
            return engine::LogError(base::Format(
                "[WebGLPreload] TryPreloadTimeAssetAttach，暂不支持资源类型！{0}", int32_t(track.trackType)));
        for (const auto& item : track.playableAssetItems)
            Add(item.assetGuidStrId, engine::AnimationClip::Info);
    }
    void Add(int32_t guidStrId, const base::TypeInfo& type) {
        LoadAttachItem item{{}, {}, &type};
        // The GUID is marked as taken before the lookup, so one without a path is looked up only
        // once.
        if (taken.insert(guidStrId).second &&
            WebGLDatabase::GuidToPath(guidStrId, item.bundleName, item.assetName))
            list.push_back(item);
    }

    std::unordered_set<int32_t> taken;  // GUIDs
};

}  // namespace

void WebGLPreLoad::LoadAttachAsset(const engine::Ref<engine::SceneObject>& templateObject,
                                   const std::function<void()>& loadComplete, LoadPriority loadPriority,
                                   float keepAliveTime) {
    std::vector<LoadAttachItem> items;
    // Without asset bundles nothing is collected, and the call is done at once.
    if (templateObject && SystemInfos::s_isAssetBundle) items = AttachAssets(*templateObject).list;
    // Unlike in LoadAsset, loadComplete must hold a function: calling an empty std::function
    // throws.
    if (items.empty()) return loadComplete();
    // The pools get a copy of this callback for each item, so the copies share one vector to count
    // in. With three items, the first two arrivals only add to it; the third passes all three on
    // and reports. The release time counts from the request here.
    auto arrived = [=, run = RunNumber::Current(), releaseTime = QELTime::GetFrameTime() + keepAliveTime,
                    count = items.size(), held = std::make_shared<std::vector<PreloadItem>>()](
                       int32_t assetId, const engine::Ref<engine::Object>&) {
        if (run != RunNumber::Current()) return;
        held->push_back({assetId, releaseTime});
        if (held->size() < count) return;
        waitUnloadList.insert(waitUnloadList.end(), held->begin(), held->end());
        loadComplete();
    };
    for (const LoadAttachItem& item : items)
        AssetLoadPools::LoadAsset(item.bundleName, item.assetName, *item.assetType, arrived, loadPriority,
                                  false);
}

void WebGLPreLoad::Update() {
    std::vector<PreloadItem> due;
    // Due items leave the list before the first Release, so the list isn't being changed while
    // other code runs.
    std::erase_if(waitUnloadList, [&, now = QELTime::GetFrameTime()](const PreloadItem& item) {
        if (now < item.releaseTime) return false;
        due.push_back(item);
        return true;
    });
    for (const PreloadItem& item : due) AssetLoadPools::Release(item.assetId);
}

// The ids are dropped without a Release, so Update has nothing left from the ended run.
void WebGLPreLoad::OnGameStop() { waitUnloadList.clear(); }

}  // namespace QelEngine::WebGL
