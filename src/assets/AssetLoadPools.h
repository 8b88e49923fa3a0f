// The one entrance through which scripts and services load assets of any type, and give them back by number.
#pragma once

#include <string>

#include "assets/WebGLAssetPools.h"
#include "script/CallbackTypes.h"

namespace QelEngine::WebGL {

class AssetLoadPools {
public:
    static constexpr base::TypeInfo Info{"QelEngine.WebGL.AssetLoadPools", &base::Typed::Info};

    enum class State : int32_t {
        None,
        WaitLoad,
        Loading,
        LoadFail,
        LoadCancel,
        LoadSucc,
        LoadSuccAndPreLoadingAttachAsset,
        LoadSuccAndPreLoadedAttachAsset
    };

    static void Initialize();
    static void Update();
    static void OnGameStop();
    // The pool that serves a type from now on; it outlives this service. Others get a pool here.
    static void AddBuiltinAssetPool(const base::TypeInfo& poolType, WebGLAssetPools& pools);

    // The asset's number, one reference of it taken; 0 when there is no such archive. `complete` hears of the
    // end, with null after a failure; inside the call when the asset is there or the request is urgent.
    static int32_t LoadAsset(const std::string& bundleName, const std::string& assetName,
                             const base::TypeInfo& type, const Callback_int_EngineObject& complete,
                             LoadPriority loadPriority, bool isRetryDownloadAgain);
    static int32_t LoadAssetInId(int32_t bundleNameId, int32_t assetNameId, const base::TypeInfo& type,
                                 const Callback_int_EngineObject& complete, LoadPriority loadPriority,
                                 bool isRetryDownloadAgain);
    // Together with what the components of a template need.
    static int32_t LoadAssetAttachInId(int32_t bundleNameId, int32_t assetNameId, const base::TypeInfo& type,
                                       const Callback_int_EngineObject& complete, LoadPriority loadPriority,
                                       bool isRetryDownloadAgain);
    // The asset if it can be had at once. Takes two references, so it stays for good.
    static engine::Ref<engine::Object> TryGetAsset(const std::string& bundleName,
                                                   const std::string& assetName, const base::TypeInfo& type);
    static engine::Ref<engine::Object> TryGetAssetInId(int32_t bundleNameId, int32_t assetNameId,
                                                       const base::TypeInfo& type);

    static void Release(int32_t assetItemId);
    static bool ReleaseInObj(const engine::Ref<engine::Object>& asset);

    static int32_t GetAssetCount();
    static void CheckPriority(LoadPriority loadPriority);  // throws for a number that is none
};

}  // namespace QelEngine::WebGL
