/*
 * Steps a set of pool slots through two phases, first the small textures with the mesh, then the
 * real textures. A subclass fills the slots, Load opens a phase, and Update polls until the phase
 * has all it waits for or its time is up. Polling goes on after that, and Apply runs again when
 * the number of loaded assets changes.
 */
#include "scene/TwoPhaseLoader.h"

#include <algorithm>
#include <utility>

#include "base/Format.h"
#include "core/QELTime.h"
#include "engine/Log.h"
#include "scene/MaxWait.h"

namespace QelEngine::WebGL {

void TwoPhaseLoader::AddTextures(const std::vector<int32_t>& guidStrIds,
                                 const std::vector<int32_t>& guidStrIdsLod) {
    textures.resize(std::max(guidStrIds.size(), guidStrIdsLod.size()));
    for (size_t i = 0; i < guidStrIds.size(); ++i) textures[i].full = Slot<TexturePools>(guidStrIds[i]);
    for (size_t i = 0; i < guidStrIdsLod.size(); ++i) textures[i].lod = Slot<TexturePools>(guidStrIdsLod[i]);
}

bool TwoPhaseLoader::HasLod() const {
    // The mesh counts as well, since it comes in the small phase.
    return mesh.HasName() || std::any_of(textures.begin(), textures.end(),
                                         [](const TextureItem& item) { return item.lod.HasName(); });
}

const engine::Ref<engine::Texture>& TwoPhaseLoader::GetTexture(size_t index) const {
    const TextureItem& item = textures[index];
    // The index isn't checked and must be below GetTextureCount().
    return item.full.Get() ? item.full.Get() : item.lod.Get();
}

// ---- loading ------------------------------------------------------------------------------------

void TwoPhaseLoader::Load(const std::string& sceneName, bool useLod, Callback complete) {
    if (useLod && !HasLod()) {
        engine::LogError(base::Format("[{0}] 资源需要重新提取, 否则将影响渲染效果! {1}", name, sceneName));
        return Skip(false, complete);
    }
    if (!useLod && !IsOver())
        return engine::LogError(base::Format("[{0}] {1}失败，清晰图必须在LOD加载完成后才能启动, {2}, {3}",
                                             name, operation, sceneName,
                                             state.phase == Phase::None ? "None" : "Loading"));
    if (!useLod) Apply();  // while this scene was built, the one before may have put its own to use
    state = {.phase = useLod ? Phase::Small : Phase::Full,
             .endTime = QELTime::GetFrameTime() + MaxBaseAssetsWait,
             .complete = std::move(complete)};
    // Polls at once, so with everything in the pool the phase ends and the callback runs inside
    // Load.
    Update();
}

void TwoPhaseLoader::Skip(bool success, const Callback& complete) {
    // Counts as an ended small phase, so the real textures may be loaded next.
    state = {.phase = Phase::SmallOver};
    if (complete) complete(success);
}

template <class Pool>
void TwoPhaseLoader::Poll(Slot<Pool>& slot, bool isAwaited, Progress& progress) {
    // A slot without a name is neither loaded nor missing, and can't turn the answer to false.
    if (!slot.HasName()) return;
    // Relies on the order of Phase: everything before Full is asked for with the urgent priority.
    if (slot.Poll(state.phase < Phase::Full ? LoadPriority::WxSync : LoadPriority::High)) {
        ++progress.loaded;
        return;
    }
    ++progress.missing;
    if (isAwaited && !slot.IsLost()) progress.isWaiting = true;  // though it is asked for again
    if (Pool::IsLoadFail(slot.BundleName(), slot.AssetName()))
        OnLoadFail(slot.BundleName(), slot.AssetName());
}

TwoPhaseLoader::Progress TwoPhaseLoader::PollAll() {
    Progress progress;
    const bool isSmall = state.phase == Phase::Small;
    for (TextureItem& item : textures) {
        // Small textures are still polled in the second phase but no longer awaited. If just one
        // of them is missing, the phase can end, but its answer is false.
        Poll(item.lod, isSmall, progress);
        if (state.phase >= Phase::Full) Poll(item.full, state.phase == Phase::Full, progress);
    }
    Poll(mesh, isSmall, progress);
    return progress;
}

void TwoPhaseLoader::Update() {
    if (state.phase == Phase::None) return;
    const Progress progress = PollAll();
    const bool wasOver = IsOver();
    if (!wasOver) {
        if (progress.isWaiting && QELTime::GetFrameTime() < state.endTime) return;
        state.phase = state.phase == Phase::Small ? Phase::SmallOver : Phase::FullOver;
    }
    // The new count is stored in either case. After the phase's end, going from 2 loaded to 3
    // applies again, and staying at 3 doesn't.
    if (std::exchange(state.loadedCount, progress.loaded) != progress.loaded || !wasOver) Apply();
    // May start the next phase, or another scene.
    if (auto complete = std::exchange(state.complete, nullptr)) complete(progress.missing == 0);
}

void TwoPhaseLoader::Release() {
    // A callback still pending is dropped without being told.
    state = {};
    textures.clear();
    mesh = {};
}

}  // namespace QelEngine::WebGL
