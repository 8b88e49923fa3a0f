// One pool for each kind of asset that has no needs of its own.
#pragma once

#include <string>

#include "assets/AssetLoadPools.h"
#include "assets/WebGLAssetPools.h"
#include "engine/Animator.h"
#include "engine/Mesh.h"
#include "engine/SceneObject.h"
#include "engine/Texture.h"

namespace QelEngine::WebGL {

// `Self` names its `setting`.
template <class Self, class Asset>
class TypedPools {
public:
    using Names = const std::string&;

    // Run this before the other calls. Self::setting can be named here although Self is still
    // incomplete when it derives from this class, because a member's body is instantiated only on
    // use. The pool is also registered with AssetLoadPools under the same type info.
    static void Initialize() {
        pools.Initialize(Asset::Info, Self::setting);
        AssetLoadPools::AddBuiltinAssetPool(Asset::Info, pools);
    }
    static void Update() { pools.Update(); }
    static void OnGameStop() { pools.Destroy(); }

    // These two give the asset with one reference taken, or null.
    static engine::Ref<Asset> TryGet(Names bundleName, Names assetName) {
        return engine::Cast<Asset>(pools.TryGetAsset(bundleName, assetName));
    }
    // Pair each non-null result with one Release under the same names. AtlasSprites offers the
    // same function names with matching leading parameters, so PoolSlot can work with either; only
    // the defaulted last argument differs.
    static engine::Ref<Asset> TryGetOrLoad(Names bundleName, Names assetName, LoadPriority loadPriority,
                                           bool isRetryDownloadAgain,
                                           MemoryTag memoryTag = MemoryTag::Defualt) {
        return engine::Cast<Asset>(
            pools.TryGetOrLoadAsset(bundleName, assetName, loadPriority, isRetryDownloadAgain, memoryTag));
    }
    static void Release(Names bundleName, Names assetName) { pools.ReleaseAsset(bundleName, assetName); }

    static bool TryLoad(Names bundleName, Names assetName, LoadPriority loadPriority,
                        bool isRetryDownloadAgain, MemoryTag memoryTag = MemoryTag::Defualt) {
        return pools.TryLoadAsset(bundleName, assetName, loadPriority, isRetryDownloadAgain, memoryTag);
    }
    static void TryCancleLoad(Names bundleName, Names assetName) {
        pools.TryCancleLoadAsset(bundleName, assetName);
    }
    static void TryChangeLoadPriority(Names bundleName, Names assetName, LoadPriority newLoadPriority) {
        pools.TryChangeLoadPriority(bundleName, assetName, newLoadPriority);
    }

    static bool IsExists(Names bundleName, Names assetName) {
        return pools.IsExistsAsset(bundleName, assetName);
    }
    static bool IsLoadFail(Names bundleName, Names assetName) {
        return pools.IsLoadAssetFail(bundleName, assetName);
    }
    static bool IsLoadGivenUp(Names bundleName, Names assetName) {  // it won't come by itself
        return pools.IsLoadAssetGivenUp(bundleName, assetName);
    }
    static bool IsLoadLost(Names bundleName, Names assetName) {  // given up, and not here since
        return pools.IsLoadAssetLost(bundleName, assetName);
    }
    // For looking only: as no reference is taken, don't call Release for the result.
    static engine::Ref<Asset> Detection(Names bundleName, Names assetName) {  // takes no reference
        return engine::Cast<Asset>(pools.DetectionAsset(bundleName, assetName));
    }

    static int32_t GetCount() { return pools.GetAssetCount(); }
    static int64_t GetSize() { return pools.GetAssetSize(); }
    static int64_t GetTotalLoadSize() { return pools.GetTotalLoadAssetSize(); }

    // Each Self gets a pool of its own, so counts, sizes and limits aren't shared between, say,
    // TexturePools and SpritePools. Being inline, it is one object however many sources include
    // this header.
    static inline WebGLAssetPools pools;
};

// Passing the class to its own base is what gives it a separate pool and lets the base find its
// setting. A new kind of asset needs just these two things.
class TexturePools : public TypedPools<TexturePools, engine::Texture> {
public:
    static constexpr WebGLAssetPools::Setting setting{.loadRequester = LoadRequester::TexturePool};
};

// For sprites that are assets by themselves. SpriteAttach comes here when useAtlas is off, and
// goes through AtlasSprites otherwise.
class SpritePools : public TypedPools<SpritePools, engine::Sprite> {
public:
    static constexpr WebGLAssetPools::Setting setting{.loadRequester = LoadRequester::SpritePool};
};

class MeshPools : public TypedPools<MeshPools, engine::Mesh> {
public:
    static constexpr WebGLAssetPools::Setting setting{.loadRequester = LoadRequester::MeshPool};
};

class AvatarPools : public TypedPools<AvatarPools, engine::Avatar> {
public:
    static constexpr WebGLAssetPools::Setting setting{.loadRequester = LoadRequester::AvatarPool};
};

// Sets its own load limits: the same frame total as TemplatePools, 7, but 3 and 5 in the third and
// fourth places where templates have 2 and 4. TimelineAssetAttach gets its clips from this pool.
class AnimationClipPools : public TypedPools<AnimationClipPools, engine::AnimationClip> {
public:
    static constexpr WebGLAssetPools::Setting setting{.loadRequester = LoadRequester::AnimationPool,
                                                      .maxLoadCountInFrames = {1, 1, 3, 5, 8},
                                                      .maxTotalLoadCountInFrame = 7};
};

// A template holds what its components share, too.
class TemplatePools : public TypedPools<TemplatePools, engine::SceneObject> {
public:
    // Only declared, unlike the others, because its value points to a hook object private to
    // TemplatePools.cpp.
    static const WebGLAssetPools::Setting setting;
};

}  // namespace QelEngine::WebGL
