#include "assets/WebGLPreLoad.h"

#include <vector>

#include "assets/AssetLoadPools.h"
#include "core/QELTime.h"
#include "core/RunNumber.h"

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
        auto hold = [=, releaseTime = QELTime::GetFrameTime() + keepAliveTime] {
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

void WebGLPreLoad::LoadAttachAsset(const engine::Ref<engine::SceneObject>&,
                                   const std::function<void()>& loadComplete, LoadPriority, float) {
    loadComplete();  // no component loads assets of its own yet
}

void WebGLPreLoad::Update() {
    std::vector<PreloadItem> due;
    std::erase_if(waitUnloadList, [&, now = QELTime::GetFrameTime()](const PreloadItem& item) {
        if (now < item.releaseTime) return false;
        due.push_back(item);
        return true;
    });
    for (const PreloadItem& item : due) AssetLoadPools::Release(item.assetId);
}

void WebGLPreLoad::OnGameStop() { waitUnloadList.clear(); }

}  // namespace QelEngine::WebGL
