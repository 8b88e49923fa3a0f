/*
 * Sets up the pool of scene-object templates and hooks into its loading: the avatars and materials
 * that a template's components share are taken when it loads and released when it unloads.
 */
#include "assets/AvatarAttach.h"
#include "assets/MaterialAttach.h"
#include "assets/TypedPools.h"

namespace QelEngine::WebGL {

namespace {

class Attachments final : public WebGLAssetPools::IAssetPool {
    void OnLoadAsset(const std::string&, const std::string&,
                     const engine::Ref<engine::Object>& asset) override {
        if (auto avatars = Find<AvatarAttach>(asset)) avatars->ApplyAvatars();
        if (auto materials = Find<MaterialAttach>(asset)) materials->CreateSharedMaterials();
    }
    void OnUnloadAsset(const std::string&, const std::string&,
                       const engine::Ref<engine::Object>& asset) override {
        if (auto avatars = Find<AvatarAttach>(asset)) avatars->ReleaseAvatars();
        if (auto materials = Find<MaterialAttach>(asset)) materials->ReleaseMaterials();
    }

    template <class T>
    static engine::Ref<T> Find(const engine::Ref<engine::Object>& asset) {
        // An asset that isn't a scene object, or lacks the component, gives null, and the callers
        // then skip it.
        auto templateObject = engine::Cast<engine::SceneObject>(asset);
        return templateObject ? templateObject->Get<T>() : nullptr;
    }
};
// Lives as long as the program, because the setting below keeps its address.
Attachments attachments;

}  // namespace

// Defined here and not in the header, since it needs the address of an object that only this file
// can name.
const WebGLAssetPools::Setting TemplatePools::setting{.loadRequester = LoadRequester::TemplatePool,
                                                      .maxLoadCountInFrames = {1, 1, 2, 4, 8},
                                                      .maxTotalLoadCountInFrame = 7,
                                                      .isTemplatePool = true,
                                                      .assetPool = &attachments};

}  // namespace QelEngine::WebGL
