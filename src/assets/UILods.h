// Small copies of the UI's pictures, in packs of their own: a screen opens with them and gets sharp later.
#pragma once

#include <string>
#include <vector>

#include "core/LoadTypes.h"
#include "engine/Asset.h"
#include "engine/SceneObject.h"
#include "engine/Texture.h"

namespace QelEngine::WebGL {

class UILodsSetting final : public engine::DataAsset {
    TYPED(UILodsSetting, engine::DataAsset, "QelEngine.WebGL.UILodsSetting")

    using Names = std::vector<std::string>;

    struct TemplateItem {  // ids of the string pool
        int32_t abNameStrId = 0, assetNameStrId = 0;
        std::vector<int32_t> packageStrIdList;
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;

    bool isUse = false;
    int32_t lowMemSizeLimit = 10, normalMemSizeLimit = 20,
            bigMemSizeLimit = 50;  // MiB, by the device's class
    Names stealLoadPackage;        // fetched in the background
    std::vector<TemplateItem> templates;
    // Raw images that need no small copy.
    Names excludeCollectRawimagePrefixList, excludeAbList, excludeTemplateAbList;
};

class UILods {
public:
    static void Initialize(const UILodsSetting& setting);
    static void Update();
    static void OnGameStop();
    static void StartSteal();  // the background may begin

    // The packs of a template, to be here before it opens.
    static bool IsNeedLoadTemplateLod(const std::string& bundleName, const std::string& assetName);
    static void TryLoadTemplateLod(const std::string& bundleName, const std::string& assetName,
                                   LoadPriority loadPriority);
    static bool IsTemplateLodLoadComplete(const std::string& bundleName, const std::string& assetName);

    // Null when there is no small copy.
    static engine::Ref<engine::Texture> TryGetLodTexture(const std::string& assetName);
    static engine::Ref<engine::Sprite> TryGetLodSprite(const std::string& bundleName,
                                                       const std::string& assetName);
    // Reports, for authors, a large texture without a small copy.
    static void OnCollectLoadTexture(const engine::SceneObject& image, const std::string& bundleName,
                                     const std::string& assetName,
                                     const engine::Ref<engine::Texture>& texture);

    struct Totals {
        int32_t totalTextureCount = 0;
        int64_t totalTextureSize = 0;  // estimated bytes
    };
    static Totals GetTotals();
};

}  // namespace QelEngine::WebGL
