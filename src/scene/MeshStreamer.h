// Gives a scene's renderers their meshes as they come near, from archives that are fetched for it.
#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "core/LoadTypes.h"
#include "engine/Archive.h"
#include "engine/MeshCollider.h"
#include "engine/Renderer.h"

namespace QelEngine::WebGL {

class MeshStreamer {
public:
    using LoadComplete = std::function<void(bool)>;

    MeshStreamer() = default;
    MeshStreamer(const MeshStreamer&) = delete;
    MeshStreamer& operator=(const MeshStreamer&) = delete;

    // From now on meshes are fetched. The callback runs, as an update's last act, when the archives of all
    // urgent renderers have arrived or failed, or have taken too long; the other renderers wait for that.
    void StartLoadMesh(LoadComplete highPriorityMeshLoadComplete);
    void Update();
    void TryLoadMesh(const engine::Ref<engine::Renderer>& renderer);        // it is near
    void TryCancelLoadMesh(const engine::Ref<engine::Renderer>& renderer);  // it no longer is
    // Hands the meshes to the pool, for the next scene.
    void Release();

protected:
    struct MeshRendererItem {
        engine::Ref<engine::Renderer> renderer;
        engine::Ref<engine::MeshFilter> meshFilter;
        engine::Ref<engine::MeshCollider> collider;  // null for most
        int32_t meshSizeType = 0, meshId = 0;
        engine::Ref<engine::Mesh> mesh;  // since it has one
    };
    // `directory`: where the names of the scene's mesh archives begin.
    void Initialize(const std::string& directory, std::vector<MeshRendererItem> renderers);

private:
    using RendererItem = std::shared_ptr<MeshRendererItem>;

    enum class LoadState { WaitLoad, Loading, LoadBeCancel, LoadFail, GivenUp, LoadSucc };
    struct MeshAbItem {
        std::string abName;
        int32_t totalAssetCount = 0, loadedAssetCount = 0;
        LoadState loadState = LoadState::WaitLoad;
        engine::Ref<engine::Archive> ab;
        bool highPriority = false;
        int32_t downloadRetryCount = 0, downloadNextRetryTime = 0;  // seconds
    };
    using Archive = std::shared_ptr<MeshAbItem>;

    struct MeshAssetItem {
        std::string abName, assetName;
        engine::Ref<engine::Mesh> mesh;
        std::unordered_set<RendererItem> waiting;
        bool isListed = false;  // in waitLoadMeshList
        bool highPriority = false;
        bool isCounted = false;  // in its archive's loadedAssetCount
        bool isDamaged = false;  // until its archive has been fetched again
    };
    using Asset = std::shared_ptr<MeshAssetItem>;

    struct Entry {
        RendererItem item;
        Asset asset;
    };

    static void UseMesh(MeshRendererItem& item, const engine::Ref<engine::Mesh>& mesh);

    void RequestArchive(const std::string& abName, bool highPriority);
    void Enqueue(const Archive& archive);
    void UpdateDownloading();
    void ReqDownloadAssetBundle(const Archive& archive);
    void OnDownloadFail(const Archive& archive, LoadResult result);
    void UpdateRetryReqDownload();
    void RequestAwaited(const std::string& abName);

    void UpdateLoading(bool highPriority, int32_t maxLoadingCount);
    bool TryLoadAsset(MeshAssetItem& asset);  // false while it has to wait
    void OnAssetLoaded(MeshAssetItem& asset, const Archive& archive);

    struct State {
        std::unordered_map<engine::Ref<engine::Renderer>, Entry> meshRendererDic;
        std::unordered_map<int32_t, Asset> meshAssetDic;
        std::unordered_map<std::string, Archive> assetBundlePool;  // under way, or with meshes still to load
        std::deque<Archive> waitDownloadingABHighQueue, waitDownloadingABQueue;
        std::vector<Archive> downloadFailList;  // to be tried again
        std::vector<Asset> waitLoadMeshList;

        LoadComplete highPriorityMeshLoadComplete;
        bool isStartLoad = false;
        float highPriorityEndTime = 0;  // nobody waits for urgent ones any longer
        int32_t downloadingCount = 0, highPriorityDownloadingCount = 0;
        std::shared_ptr<const bool> scene;  // expires with it, for answers that come later
    };
    State state;
};

}  // namespace QelEngine::WebGL
