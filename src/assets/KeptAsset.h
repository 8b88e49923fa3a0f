// An asset that a component asks for in every frame until it is there, and keeps until its own end.
#pragma once

#include <string>

#include "core/LoadTypes.h"
#include "engine/Object.h"

namespace QelEngine::WebGL {

template <class Pool, class Asset>  // a TypedPools and what it holds
struct KeptAsset {
    // What has failed before is downloaded again. True once the asset is there.
    bool TryGetOrLoad(LoadPriority loadPriority) {
        if (!isLoaded) asset = Pool::TryGetOrLoad(bundleName, assetName, loadPriority, true);
        return isLoaded = isLoaded || asset;
    }
    // One that is still on its way comes nevertheless; the pool has it for the next who asks.
    void Release() const {
        if (isLoaded) Pool::Release(bundleName, assetName);
    }

    std::string bundleName, assetName;
    engine::Ref<Asset> asset;
    bool isLoaded = false;
};

}  // namespace QelEngine::WebGL
