/*
 * Gives renderers their meshes when they come near, in two stages: archives are downloaded, then
 * meshes are loaded from them in limited numbers. TryLoadMesh queues the archive and lists the
 * mesh as wanted; Update starts downloads, revives failed ones and hands loaded meshes to the
 * waiting renderers. Urgent work goes ahead, and ordinary meshes are held back until the callback
 * of StartLoadMesh has been taken out. Initialize has to come first, since unknown renderers are
 * ignored. Release empties the shared state, and downloads that finish later notice it by the
 * scene token.
 */
#include "scene/MeshStreamer.h"

#include <utility>

#include "assets/Renderers.h"
#include "base/Format.h"
#include "core/QELTime.h"
#include "core/WebGLLogs.h"
#include "delivery/WebGLAssetBundleManifest.h"
#include "delivery/WebGLBundleCache.h"
#include "delivery/WebGLLoadUtility.h"
#include "scene/HighPriority.h"
#include "scene/MaxWait.h"
#include "scene/SceneMeshPools.h"

namespace QelEngine::WebGL {

// Holds back ordinary archives only. Urgent ones ignore it but are counted, so with 7 urgent
// downloads running an ordinary one starts after 3 have ended.
static constexpr int32_t MaxDownloadingCount = 5;
// Tries after the first one, so the ninth failure gives an archive up.
static constexpr int32_t MaxRetryCount = 8;
static constexpr int32_t RetryPause = 1, GivenUpPause = 15;               // seconds
static constexpr int32_t MaxHighLoadingCount = 100, MaxLoadingCount = 5;  // meshes in one update

// ---- the scene ----------------------------------------------------------------------------------

static std::string ArchiveName(const std::string& directory, int32_t meshSizeType, const std::string& mesh) {
    // Sizes 0 and 2 have one archive each for a directory, the others one for each mesh: size 1
    // with id 42 gives directory/1_42, size 0 gives directory/base.
    if (meshSizeType == 0) return directory + "/base";
    if (meshSizeType == 2) return directory + "/high";
    return directory + "/" + mesh;
}

void MeshStreamer::Initialize(const std::string& directory, std::vector<MeshRendererItem> renderers) {
    // Download callbacks hold a weak pointer to this token. When it is gone, they know that their
    // scene is over.
    state.scene = std::make_shared<const bool>();
    for (MeshRendererItem& renderer : renderers) {
        // Renderers with the same mesh id share one asset, named after the first of them.
        Asset& asset = state.meshAssetDic[renderer.meshId];
        if (!asset) {
            const std::string mesh = base::Format("{0}_{1}", renderer.meshSizeType, renderer.meshId);
            asset = std::make_shared<MeshAssetItem>();
            asset->abName = ArchiveName(directory, renderer.meshSizeType, mesh);
            asset->assetName = mesh + ".asset";
        }
        Renderers::Add(renderer.renderer, RendererTag::Scene);
        auto item = std::make_shared<MeshRendererItem>(std::move(renderer));
        // The key is read from item, because renderer has been moved from.
        state.meshRendererDic[item->renderer] = {item, asset};
    }
}

void MeshStreamer::StartLoadMesh(LoadComplete highPriorityMeshLoadComplete) {
    state.highPriorityMeshLoadComplete = std::move(highPriorityMeshLoadComplete);
    state.highPriorityEndTime = QELTime::GetFrameTime() + MaxBaseAssetsWait;
    state.isStartLoad = true;
}

void MeshStreamer::Release() {
    const State old = std::exchange(state, {});
    for (const auto& [renderer, entry] : old.meshRendererDic) Renderers::Remove(renderer);
    for (const auto& [meshId, asset] : old.meshAssetDic)
        if (asset->mesh) SceneMeshPools::ReleaseMesh(asset->abName, asset->assetName, asset->mesh);
    for (const auto& [abName, archive] : old.assetBundlePool) {
        if (archive->ab) SceneMeshPools::UnloadArchive(abName);
        if (archive->loadState != LoadState::Loading) continue;
        // It may have become urgent since.
        for (const auto requester : {LoadRequester::SceneMeshLoader, LoadRequester::SceneMeshHighLoader})
            WebGLLoadUtility::CancleDownload(abName, requester);
    }
}

// ---- renderers come and go ----------------------------------------------------------------------

void MeshStreamer::UseMesh(MeshRendererItem& item, const engine::Ref<engine::Mesh>& mesh) {
    // A failed load arrives here as null and leaves item.mesh empty, so that TryLoadMesh can ask
    // again.
    if (!mesh || item.mesh == mesh) return;
    item.mesh = mesh;
    if (item.meshFilter) item.meshFilter->SetSharedMesh(mesh);
    if (!item.collider) return;
    item.collider->sharedMesh = mesh;
    item.collider->SetEnabled(false);  // it takes a new shape when it is switched on
    item.collider->SetEnabled(true);
}

void MeshStreamer::TryLoadMesh(const engine::Ref<engine::Renderer>& renderer) {
    const auto found = state.meshRendererDic.find(renderer);
    if (!renderer || found == state.meshRendererDic.end() || found->second.item->mesh) return;
    const auto& [item, asset] = found->second;
    // Asked only while the asset has no mesh, since Release gives back one for each asset. A hit
    // spares the download, and those already waiting get the mesh in UpdateLoading.
    if (!asset->mesh) asset->mesh = SceneMeshPools::GetMesh(asset->abName, asset->assetName);
    if (asset->mesh) return UseMesh(*item, asset->mesh);

    const bool highPriority = IsHighPriority(*renderer);
    RequestArchive(asset->abName, highPriority);
    // Decides which pass of UpdateLoading handles the asset, and stays set when the renderer
    // leaves.
    asset->highPriority |= highPriority;
    asset->waiting.insert(item);
    if (!std::exchange(asset->isListed, true)) state.waitLoadMeshList.push_back(asset);
}

void MeshStreamer::TryCancelLoadMesh(const engine::Ref<engine::Renderer>& renderer) {
    const auto found = state.meshRendererDic.find(renderer);
    if (found == state.meshRendererDic.end()) return;
    const auto& [item, asset] = found->second;
    const auto known = state.assetBundlePool.find(asset->abName);
    const Archive archive = known == state.assetBundlePool.end() ? nullptr : known->second;
    // An urgent archive, or one with several assets, is not cancelled for a single renderer, which
    // therefore goes on waiting for its mesh.
    if (archive && (archive->highPriority || archive->totalAssetCount > 1)) return;
    asset->waiting.erase(item);  // also from one that was given up
    if (!archive || !asset->waiting.empty() || archive->loadState != LoadState::WaitLoad) return;
    archive->loadState = LoadState::LoadBeCancel;  // which its queue finds out
    // Out of the pool, so that a later request makes a new entry instead of finding the cancelled
    // one.
    state.assetBundlePool.erase(known);
}

// ---- archives -----------------------------------------------------------------------------------

void MeshStreamer::RequestArchive(const std::string& abName, bool highPriority) {
    Archive& archive = state.assetBundlePool[abName];
    // Only a new archive or one that turns urgent gets past this.
    if (archive && (archive->highPriority || !highPriority)) return;
    if (!archive) {
        archive = std::make_shared<MeshAbItem>();
        archive->abName = abName;
        archive->totalAssetCount = WebGLAssetBundleManifest::GetABAssetCount(abName);
    }
    archive->highPriority = highPriority;
    // One that turns urgent while queued now stands in both queues, and the second copy is skipped
    // once the state has changed. One that is loading just gets the flag; one that failed joins
    // the urgent queue at its retry.
    if (archive->loadState == LoadState::WaitLoad) Enqueue(archive);
}

void MeshStreamer::Enqueue(const Archive& archive) {
    (archive->highPriority ? state.waitDownloadingABHighQueue : state.waitDownloadingABQueue)
        .push_back(archive);
}

// The urgent queue is emptied within the call, so Update can judge by the running downloads
// whether the scene must still wait.
void MeshStreamer::UpdateDownloading() {
    auto requestNext = [this](std::deque<Archive>& queue) {
        const Archive archive = std::move(queue.front());
        queue.pop_front();
        // Otherwise nobody waits any more, or it went through the other queue.
        if (archive->loadState == LoadState::WaitLoad) ReqDownloadAssetBundle(archive);
    };
    while (!state.waitDownloadingABHighQueue.empty()) requestNext(state.waitDownloadingABHighQueue);
    while (!state.waitDownloadingABQueue.empty() && state.downloadingCount < MaxDownloadingCount)
        requestNext(state.waitDownloadingABQueue);
}

void MeshStreamer::ReqDownloadAssetBundle(const Archive& archive) {
    // Nobody waits for the repeated tries of an urgent one.
    const int32_t isAwaited = archive->highPriority && archive->downloadRetryCount == 0;
    // Counts and state are set before the request, so a completion within that call finds them in
    // place.
    ++state.downloadingCount;
    state.highPriorityDownloadingCount += isAwaited;
    archive->loadState = LoadState::Loading;
    auto complete = [this, scene = std::weak_ptr(state.scene), archive, isAwaited](
                        const engine::Ref<engine::Archive>& ab, LoadResult result) {
        // The counters no longer belong to this download, and the streamer itself may be gone, so
        // only the archive is given back.
        if (scene.expired()) {
            if (ab) WebGLBundleCache::ReleaseAssetBundle(archive->abName);
            return;
        }
        --state.downloadingCount;
        // Captured at the start, so what was added is what is subtracted, even if the archive has
        // turned urgent meanwhile.
        state.highPriorityDownloadingCount -= isAwaited;
        if (!ab) return OnDownloadFail(archive, result);
        archive->ab = ab;
        archive->loadState = LoadState::LoadSucc;
    };
    if (archive->highPriority)
        WebGLLoadUtility::DownloadAssetBundle(archive->abName, complete, LoadPriority::WxSync,
                                              LoadRequester::SceneMeshHighLoader);
    else
        WebGLLoadUtility::DownloadAssetBundle(archive->abName, complete, LoadPriority::Normal,
                                              LoadRequester::SceneMeshLoader);
}

void MeshStreamer::OnDownloadFail(const Archive& archive, LoadResult result) {
    // The count is raised further down, so it is 0 at the first failure and 8 at the ninth. A
    // Silent result gives up at once.
    const bool isGivenUp = archive->downloadRetryCount >= MaxRetryCount || result == LoadResult::Silent;
    archive->loadState = isGivenUp ? LoadState::GivenUp : LoadState::LoadFail;
    // The clock is cut to whole seconds: after a failure at 100.7 a retry is due at 101, and a
    // given-up archive at 115.
    archive->downloadNextRetryTime =
        int32_t(QELTime::GetFrameTime()) + (isGivenUp ? GivenUpPause : RetryPause);
    // A given-up archive is listed too. Its entry serves as the timer for RequestAwaited.
    state.downloadFailList.push_back(archive);
    ++archive->downloadRetryCount;
    if (!isGivenUp) return;
    WebGLLogs::LogError(WebGLLogType::Error_One, "[SceneMeshLoader] ReqDownloadAssetBundle，下载mesh失败");
    state.assetBundlePool.erase(archive->abName);  // the next renderer that comes near asks anew
}

void MeshStreamer::UpdateRetryReqDownload() {
    // What is due goes back to a queue rather than straight into a download, whose failure could
    // add to the list being filtered. It starts with the next update.
    std::erase_if(state.downloadFailList, [&, now = QELTime::GetFrameTime()](const Archive& archive) {
        if (float(archive->downloadNextRetryTime) > now) return false;
        if (archive->loadState == LoadState::GivenUp) {
            RequestAwaited(archive->abName);
        } else {
            archive->loadState = LoadState::WaitLoad;
            Enqueue(archive);
        }
        return true;
    });
}

// For those who have stood beside it all the while.
void MeshStreamer::RequestAwaited(const std::string& abName) {
    // The first match makes the new archive entry; further ones change it only if they are urgent.
    for (const Asset& asset : state.waitLoadMeshList)
        if (asset->abName == abName && !asset->waiting.empty()) RequestArchive(abName, asset->highPriority);
}

// ---- meshes -------------------------------------------------------------------------------------

void MeshStreamer::Update() {
    // Requests made earlier gather in the queues until StartLoadMesh.
    if (!state.isStartLoad) return;
    UpdateDownloading();
    UpdateRetryReqDownload();
    UpdateLoading(true, MaxHighLoadingCount);
    LoadComplete complete;
    // This waits for downloads, not for meshes: urgent ones beyond the limit of this update may
    // still be unloaded when the callback runs.
    if (state.highPriorityDownloadingCount == 0 || QELTime::GetFrameTime() >= state.highPriorityEndTime)
        complete = std::exchange(state.highPriorityMeshLoadComplete, nullptr);
    // Taking out the callback opens this pass in the same update; without a callback it is open
    // from the start.
    if (!state.highPriorityMeshLoadComplete) UpdateLoading(false, MaxLoadingCount);
    if (complete) complete(true);  // last: it may start the next scene
}

void MeshStreamer::UpdateLoading(bool highPriority, int32_t maxLoadingCount) {
    int32_t loadCount = 0;
    std::erase_if(state.waitLoadMeshList, [&](const Asset& asset) {
        if (asset->highPriority != highPriority) return false;
        // An asset that nobody waits for, or that got its mesh from the pool meanwhile, leaves the
        // list without counting as a load.
        if (!asset->waiting.empty() && !asset->mesh) {
            // The limit is tested before the load: with a limit of 5, a sixth ready asset stays
            // listed for the next update.
            if (loadCount == maxLoadingCount || !TryLoadAsset(*asset)) return false;
            ++loadCount;
        }
        for (const RendererItem& item : std::exchange(asset->waiting, {})) UseMesh(*item, asset->mesh);
        asset->isListed = false;
        return true;
    });
}

bool MeshStreamer::TryLoadAsset(MeshAssetItem& asset) {
    const auto found = state.assetBundlePool.find(asset.abName);
    if (found == state.assetBundlePool.end() || !found->second->ab) return false;
    // After a load that failed while the archive was on its way, no other is tried until that has
    // ended.
    if (asset.isDamaged && WebGLLoadUtility::IsOnItsWay(asset.abName)) return false;
    // A copy of the pointer, since OnAssetLoaded may erase the pool entry that found refers to.
    const Archive archive = found->second;
    asset.mesh = archive->ab->Load<engine::Mesh>(asset.assetName);
    asset.isDamaged = !asset.mesh && WebGLLoadUtility::IsOnItsWay(asset.abName);
    if (asset.isDamaged) return false;
    SceneMeshPools::OnLoadMesh(asset.abName, asset.assetName, asset.mesh);
    if (!asset.mesh)
        WebGLLogs::LogError(WebGLLogType::Error_One, "[SceneMeshLoader] UpdateLoading，加载mesh失败");
    OnAssetLoaded(asset, archive);
    // True even without a mesh, so that the caller takes the asset off the list and its renderers
    // stop waiting.
    return true;
}

void MeshStreamer::OnAssetLoaded(MeshAssetItem& asset, const Archive& archive) {
    // One that the archive lacks is asked for again by each renderer that comes near.
    if (std::exchange(asset.isCounted, true) || ++archive->loadedAssetCount != archive->totalAssetCount)
        return;
    // With a total of 3, the first two assets return above and the third gets here. Out of the
    // pool, the archive is not unloaded again by Release, and a later request starts a new
    // download.
    state.assetBundlePool.erase(archive->abName);
    SceneMeshPools::UnloadArchive(archive->abName);
}

}  // namespace QelEngine::WebGL
