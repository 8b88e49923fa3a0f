// Content to be treated differently from the rest: what stays loaded for good, and what may go when.
#pragma once

#include <string>
#include <vector>

#include "delivery/WebGLMemory.h"
#include "engine/Asset.h"
#include "engine/SceneObject.h"

namespace QelEngine::WebGL {

// Names of archives and assets.
class WebGLBaseResSetting final : public engine::DataAsset {
    TYPED(WebGLBaseResSetting, engine::DataAsset, "QelEngine.WebGL.WebGLBaseResSetting")

    using Names = std::vector<std::string>;

    void Fields(engine::FieldVisitor& v) override;

    Names cacheAbNames;  // archives that stay until a restart
    Names unloadInMemWarmNames, unloadInMemDangerousNames, notUnloadNames;
    Names destoryInMemWarmNames, destoryInMemDangerousNames, notDestoryNames;
    Names notDestoryTemplateAndAttach;
    Names enterBornScenePreloadAsset;
};

class WebGLBaseRes {
public:
    static void Initialize(const WebGLBaseResSetting& setting);
    static void Dispose();

    static bool IsHoldCacheAb(const std::string& abName);
    // What is listed for the archive goes before what is listed for the asset.
    static AssetUnloadPolicy GetAssetUnloadPolicy(const std::string& abName, const std::string& assetName);
    static GoDestroyPolicy GetGoDestroyPolicy(const std::string& abName, const std::string& assetName);

    // Keeps a template for good, from its next load on when it isn't loaded now.
    static void SetDonotDestroyGoAndAttach(const std::string& abName, const std::string& assetName);
    static void TryChangeDestroyPolicy(const std::string& assetName,
                                       const engine::Ref<engine::SceneObject>& templateObject);

    // What the scene of new players needs.
    struct PreloadAssetItem {
        int32_t prof = -1, sex = -1;  // -1: any
        std::string bundleName, assetName;
    };
    static void TryAddBornScenePreloadAsset(int32_t roleProf, int32_t roleSex);  // chosen once a start
    static const std::vector<PreloadAssetItem>& GetEnterScenePreloadAssets();
};

}  // namespace QelEngine::WebGL
