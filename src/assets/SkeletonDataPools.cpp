/*
 * Destroys what a skeleton asset brought along when the pool unloads it: its JSON, the atlas file
 * and the atlas's first material. The pool reaches this code through `setting`, which points to
 * `parts`.
 */
#include "assets/SkeletonDataPools.h"

#include "base/Format.h"
#include "engine/Log.h"

namespace QelEngine::WebGL {

namespace {

class Parts final : public WebGLAssetPools::IAssetPool {
    void OnUnloadAsset(const std::string&, const std::string& assetName,
                       const engine::Ref<engine::Object>& asset) override {
        auto skeleton = engine::Cast<engine::SkeletonData>(asset);
        if (!skeleton) return;
        engine::DestroyImmediate(skeleton->skeletonJson);
        // Only a sole atlas is taken apart. With none or several this logs and leaves them, the
        // JSON being destroyed by then.
        if (skeleton->atlasAssets.size() != 1)
            return engine::LogError(base::Format("[SkeletonDataPools]OnUnloadAsset  Error! {0}  {1}",
                                                 assetName, skeleton->atlasAssets.size()));
        auto atlas = skeleton->atlasAssets.front();
        if (!atlas) return;
        engine::DestroyImmediate(atlas->atlasFile);
        if (!atlas->materials.empty()) engine::DestroyImmediate(atlas->materials.front());
    }
};
Parts parts;

}  // namespace

const WebGLAssetPools::Setting SkeletonDataPools::setting{.loadRequester = LoadRequester::SkeletonPool,
                                                          .assetPool = &parts};

}  // namespace QelEngine::WebGL
