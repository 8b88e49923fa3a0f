// Sprites cut from atlases: each is made once, and an atlas stays as long as any of its sprites is held.
#pragma once

#include <string>

#include "assets/WebGLAssetPools.h"
#include "delivery/WebGLAliasAtlas.h"
#include "engine/Texture.h"

namespace QelEngine::WebGL {

// An image that shows a sprite of the combined atlas for beginners until they have grown out of it.
class IAliasAtlasImage {
public:
    virtual ~IAliasAtlasImage() = default;
    virtual void ReloadAliasAtlas() = 0;  // from the sprite's own atlas
};

class SpriteAtlasPools {
public:
    using AliasAtlasType = WebGLAliasAtlas::AliasAtlasType;

    static void Initialize();
    static void Update();
    static void OnGameStop();

    // These two give the sprite with one reference taken, or null.
    static engine::Ref<engine::Sprite> TryGetSprite(const std::string& bundleName,
                                                    const std::string& spriteName);
    static engine::Ref<engine::Sprite> TryGetOrLoadSprite(const std::string& bundleName,
                                                          const std::string& spriteName,
                                                          AliasAtlasType aliasAtlasType,
                                                          LoadPriority loadPriority,
                                                          bool isRetryDownloadAgain);
    static void ReleaseSprite(const std::string& bundleName, const std::string& spriteName);

    static bool TryLoadSprite(const std::string& bundleName, const std::string& spriteName,
                              AliasAtlasType aliasAtlasType, LoadPriority loadPriority,
                              bool isRetryDownloadAgain);  // true once the sprite is there
    // One more image, and one less, that waits for an atlas; with the last one its load is withdrawn.
    static void IncReqLoadCount(const std::string& bundleName);
    static void TryCancleLoadAsset(const std::string& bundleName, const std::string& assetName);

    static bool IsExistsSprite(const std::string& bundleName, const std::string& spriteName);
    static bool IsExistsAtlas(const std::string& bundleName);
    static bool IsLoadGivenUp(const std::string& bundleName);  // the atlas won't come by itself

    static void TryAddXinshou0AliasAtlasImageAttach(const engine::Ref<IAliasAtlasImage>& imageAttach,
                                                    const std::string& bundleName);
    static void TryRemoveXinshou0AliasAtlasImageAttach(const engine::Ref<IAliasAtlasImage>& imageAttach);

    struct Totals {
        int32_t atlasCount = 0;          // textures of atlases
        int64_t atlasMemSize = 0;        // their estimated bytes
        int64_t totalLoadAssetSize = 0;  // of this run
    };
    static Totals GetTotals();
};

// What a PoolSlot calls to hold a sprite out of an atlas.
class AtlasSprites {
    using Names = const std::string&;
    using AliasAtlasType = SpriteAtlasPools::AliasAtlasType;

public:
    static engine::Ref<engine::Sprite> TryGet(Names bundleName, Names spriteName) {
        return SpriteAtlasPools::TryGetSprite(bundleName, spriteName);
    }
    static engine::Ref<engine::Sprite> TryGetOrLoad(Names bundleName, Names spriteName,
                                                    LoadPriority loadPriority, bool isRetryDownloadAgain,
                                                    AliasAtlasType aliasAtlasType = AliasAtlasType::None) {
        return SpriteAtlasPools::TryGetOrLoadSprite(bundleName, spriteName, aliasAtlasType, loadPriority,
                                                    isRetryDownloadAgain);
    }
    static void Release(Names bundleName, Names spriteName) {
        SpriteAtlasPools::ReleaseSprite(bundleName, spriteName);
    }
    static void TryCancleLoad(Names bundleName, Names spriteName) {
        SpriteAtlasPools::TryCancleLoadAsset(bundleName, spriteName);
    }
    static void IncReqLoadCount(Names bundleName) { SpriteAtlasPools::IncReqLoadCount(bundleName); }
    static bool IsLoadGivenUp(Names bundleName, Names) { return SpriteAtlasPools::IsLoadGivenUp(bundleName); }
};

}  // namespace QelEngine::WebGL
