/*
 * Connects scripts to the asset pools: start, stop and update of the pools, loading with a
 * callback, lookup and release. The loading calls and the lookup pass through small wrappers,
 * because the pools take the asset type by reference. The rest is bound directly.
 */
#include "assets/AssetLoadPools.h"

#include "script/Binding.h"

using QelEngine::WebGL::AssetLoadPools;
using QelEngine::WebGL::LoadPriority;

// Scripts pass a type as its class table, which arrives as a pointer. Name: a text or its number.
template <auto Load, class Name>
static int32_t LoadOfType(Name bundle, Name asset, const base::TypeInfo* type,
                          const Callback_int_EngineObject& complete, LoadPriority loadPriority,
                          bool isRetryDownloadAgain) {
    // Load is a template argument, so three script functions share this body with no choice at run
    // time. The int32_t that Load returns goes back to the script unchanged.
    return Load(bundle, asset, *type, complete, loadPriority, isRetryDownloadAgain);
}

// Does for the lookup what LoadOfType does for loading, but takes no callback: the asset found is
// the return value.
static engine::Ref<engine::Object> TryGetAssetInId(int32_t bundleNameId, int32_t assetNameId,
                                                   const base::TypeInfo* type) {
    return AssetLoadPools::TryGetAssetInId(bundleNameId, assetNameId, *type);
}

void BindAssetLoadPools(script::ClassTree& tree) {
    // The second template argument sets how assets are named: the two InId loads take int32_t ids,
    // and LoadAsset takes text.
    tree.Class<AssetLoadPools>()
        .Fn<&AssetLoadPools::Initialize>("Initialize")
        .Fn<&AssetLoadPools::OnGameStop>("OnGameStop")
        .Fn<&AssetLoadPools::Update>("Update")
        .Fn<&AssetLoadPools::ReleaseInObj>("ReleaseInObj")
        .Fn<&AssetLoadPools::Release>("Release")
        .Fn<&TryGetAssetInId>("TryGetAssetInId")
        .Fn<&LoadOfType<&AssetLoadPools::LoadAssetAttachInId, int32_t>>("LoadAssetAttachInId")
        .Fn<&LoadOfType<&AssetLoadPools::LoadAssetInId, int32_t>>("LoadAssetInId")
        .Fn<&LoadOfType<&AssetLoadPools::LoadAsset, const std::string&>>("LoadAsset");
}
