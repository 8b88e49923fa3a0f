// Assets in memory: how big each one is, how often it was loaded and used, and how long it stayed.
#pragma once

#include "diagnostics/profiles/Records.h"
#include "diagnostics/profiles/ReportingProfile.h"

namespace QelEngine::WebGL {

class WebGLAssetProfile final : public TableProfile {
public:
    static constexpr WebGLProfileType Kind = WebGLProfileType::WebGLAssetProfile;
    WebGLAssetProfile() : TableProfile(Kind, "asset.csv", "Res-Asset") {}
    static void ReceiveHooks();

    void OnLoadAsset(std::string_view bundleName, std::string_view assetName,
                     const engine::Ref<engine::Object>& asset, int32_t mem);
    void OnUseAsset(std::string_view bundleName, std::string_view assetName);
    void OnUnloadAsset(std::string_view bundleName, std::string_view assetName);

private:
    // What is told of the asset is that of its first load; "-" where it doesn't apply.
    struct AssetItem : LoadRecord {
        std::string mem = "-", format = "-", triangle = "-";
    };
    static void Describe(AssetItem& item, const engine::Ref<engine::Object>& asset, int32_t mem);
    AssetItem* Find(std::string_view bundleName, std::string_view assetName);
    std::string WriteTable() override;

    OrderedMap<std::string, OrderedMap<std::string, AssetItem>> abAssetsDic;
};

}  // namespace QelEngine::WebGL
