#include "scene/TwoPhaseLoader.h"

#include <algorithm>
#include <array>
#include <utility>

#include "base/Format.h"
#include "engine/Log.h"

namespace QelEngine::WebGL {

void TwoPhaseLoader::AddTextures(const std::vector<int32_t>& guidStrIds,
                                 const std::vector<int32_t>& guidStrIdsLod) {
    textures.resize(std::max(guidStrIds.size(), guidStrIdsLod.size()));
    for (size_t i = 0; i < guidStrIds.size(); ++i) textures[i].full = Slot<TexturePools>(guidStrIds[i]);
    for (size_t i = 0; i < guidStrIdsLod.size(); ++i) textures[i].lod = Slot<TexturePools>(guidStrIdsLod[i]);
}

bool TwoPhaseLoader::HasLod() const {
    return mesh.HasName() || std::any_of(textures.begin(), textures.end(),
                                         [](const TextureItem& item) { return item.lod.HasName(); });
}

const engine::Ref<engine::Texture>& TwoPhaseLoader::GetTexture(size_t index) const {
    const TextureItem& item = textures[index];
    return item.full.Get() ? item.full.Get() : item.lod.Get();
}

// ---- loading ------------------------------------------------------------------------------------

void TwoPhaseLoader::Load(const std::string& sceneName, bool useLod, Callback complete) {
    if (useLod && !HasLod()) {
        engine::LogError(base::Format("[{0}] 资源需要重新提取, 否则将影响渲染效果! {1}", name, sceneName));
        return Skip(false, complete);
    }
    if (!useLod && loadState != LoadState::LoadSucc) {
        static constexpr std::array StateNames{"None", "WaitLoad", "Loading", "LoadSucc"};
        return engine::LogError(base::Format("[{0}] {1}失败，清晰图必须在LOD加载完成后才能启动, {2}, {3}",
                                             name, operation, sceneName, StateNames[size_t(loadState)]));
    }
    if (!useLod) Apply();  // while this scene was built, the one before may have put its own to use
    isUseLod = useLod;
    loadCompleteCallback = std::move(complete);
    isAllLoaded = false;
    loadState = LoadState::WaitLoad;
    Update();
}

void TwoPhaseLoader::Skip(bool success, const Callback& complete) {
    loadState = LoadState::LoadSucc;
    isAllLoaded = true;
    if (complete) complete(success);
}

// What was given up is left alone while the phase waits for it, so that the phase does end.
template <class Pool>
void TwoPhaseLoader::Poll(Slot<Pool>& slot, bool isAwaited, Progress& progress) {
    if (!slot.HasName()) return;
    if (!(isAwaited && slot.IsGivenUp()) && slot.Poll(isUseLod ? LoadPriority::WxSync : LoadPriority::High)) {
        ++progress.loaded;
        return;
    }
    ++progress.missing;
    if (isAwaited && !slot.IsGivenUp()) progress.isWaiting = true;
    if (Pool::IsLoadFail(slot.BundleName(), slot.AssetName()))
        OnLoadFail(slot.BundleName(), slot.AssetName());
}

void TwoPhaseLoader::Update() {
    if (loadState == LoadState::None || isAllLoaded) return;
    const bool isPhaseOver = loadState == LoadState::LoadSucc;
    if (!isPhaseOver) loadState = LoadState::Loading;
    Progress progress;
    for (TextureItem& item : textures) {
        Poll(item.lod, !isPhaseOver && isUseLod, progress);
        if (!isUseLod) Poll(item.full, !isPhaseOver, progress);
    }
    Poll(mesh, !isPhaseOver && isUseLod, progress);
    if (progress.isWaiting) return;
    isAllLoaded = progress.missing == 0;
    loadState = LoadState::LoadSucc;
    if (std::exchange(loadedCount, progress.loaded) != progress.loaded || !isPhaseOver) Apply();
    // May start the next phase, or another scene.
    if (auto complete = std::exchange(loadCompleteCallback, nullptr)) complete(isAllLoaded);
}

void TwoPhaseLoader::Release() {
    loadState = LoadState::None;
    isUseLod = true;
    isAllLoaded = false;
    loadedCount = 0;
    loadCompleteCallback = nullptr;
    textures.clear();
    mesh = {};
}

}  // namespace QelEngine::WebGL
