// Loads the assets of one type out of their archives, shares each among its users by counted references, and
// lets it go by age and memory once nobody holds it.
#pragma once

#include <memory>
#include <string>

#include "core/FrameBudget.h"
#include "core/LoadTypes.h"
#include "delivery/WebGLMemory.h"
#include "engine/Object.h"

namespace QelEngine::WebGL {

class AssetRecords;

class WebGLAssetPools {
public:
    enum class LoadState : int32_t {
        None,
        WaitLoad,
        Loading,
        LoadFail,
        LoadSucc,
        LoadSuccButUnloadFlase,  // the archive is unloaded, what was loaded from it lives on
        LoadBeCancel
    };

    // For an owner that must see its assets come and go.
    class IAssetPool {
    public:
        virtual ~IAssetPool() = default;
        virtual void OnLoadAsset(const std::string& /*bundleName*/, const std::string& /*assetName*/,
                                 const engine::Ref<engine::Object>& /*asset*/) {}
        // False ends this frame's search for assets to unload.
        virtual bool CanUnloadAsset(const std::string& /*bundleName*/, const std::string& /*assetName*/,
                                    const engine::Ref<engine::Object>& /*asset*/) {
            return true;
        }
        virtual void OnUnloadAsset(const std::string& /*bundleName*/, const std::string& /*assetName*/,
                                   const engine::Ref<engine::Object>& /*asset*/) {}
    };

    struct Setting {
        LoadRequester loadRequester = LoadRequester::Unknown;
        FrameBudget::Counts maxLoadCountInFrames{1, 3, 5, 7, 20};  // of each list, by its group
        int32_t maxTotalLoadCountInFrame = 10;
        bool isTemplatePool = false;
        IAssetPool* assetPool = nullptr;  // outlives the pool
    };

    void Initialize(const base::TypeInfo& assetType, const Setting& setting);
    void Update();
    void Destroy();  // forgets everything; the assets go with their archives or with the next sweep

    // These two give the asset with one reference taken, or null.
    engine::Ref<engine::Object> TryGetAsset(const std::string& bundleName, const std::string& assetName);
    engine::Ref<engine::Object> TryGetOrLoadAsset(const std::string& bundleName, const std::string& assetName,
                                                  LoadPriority loadPriority, bool isRetryDownloadAgain,
                                                  MemoryTag memoryTag = MemoryTag::Defualt);
    void ReleaseAsset(const std::string& bundleName, const std::string& assetName);

    // True when something was started. Above `High` that happens inside the call.
    bool TryLoadAsset(const std::string& bundleName, const std::string& assetName, LoadPriority loadPriority,
                      bool isRetryDownloadAgain, MemoryTag memoryTag = MemoryTag::Defualt);
    void TryCancleLoadAsset(const std::string& bundleName, const std::string& assetName);  // for all who wait
    void TryChangeLoadPriority(const std::string& bundleName, const std::string& assetName,
                               LoadPriority newLoadPriority);  // up

    bool IsExistsAsset(const std::string& bundleName, const std::string& assetName) const;
    bool IsLoadAssetFail(const std::string& bundleName, const std::string& assetName) const;
    // Failed, and not about to be tried again by itself.
    bool IsLoadAssetGivenUp(const std::string& bundleName, const std::string& assetName) const;
    bool IsLoadAssetLost(const std::string& bundleName, const std::string& assetName) const;
    engine::Ref<engine::Object> DetectionAsset(const std::string& bundleName,
                                               const std::string& assetName) const;  // takes no reference

    // Whether a loaded asset of any pool is this one or refers to it.
    static bool IsInUse(const engine::Ref<engine::Object>& asset);

    int32_t GetAssetCount() const;
    int64_t GetAssetSize() const;           // estimated bytes
    int64_t GetTotalLoadAssetSize() const;  // of this run

    // Of all pools together.
    struct Totals {
        int32_t totalPoolWaitDownloadCount = 0;
        int32_t totalPoolWaitLoadCount = 0;
        int32_t totalAssetMemPolicyCount = 0;  // loaded assets with another policy than `Normal`
        int32_t totalPoolLoadAssetTimes = 0;   // this and the next of this run
        int64_t totalPoolLoadAssetSize = 0;
    };
    static Totals GetTotals();
    static void ClearInEveryFrame();      // before each pass over the pools
    static void DestroyGlobalPoolData();  // budgets on again, the run's totals back to 0
    static void OnAssetDestroyPolicyChange(const std::string& bundleName, const std::string& assetName,
                                           AssetUnloadPolicy policy);
    static inline bool isUseBudgetLimit = true;

private:
    std::shared_ptr<AssetRecords> records;  // null while not initialised
};

}  // namespace QelEngine::WebGL
