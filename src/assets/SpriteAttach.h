// Gives a UI image or a sprite renderer its shared material, and the sprite that its id names.
#pragma once

#include <string>

#include "engine/Component.h"

namespace QelEngine::WebGL {

class SpriteAttach final : public engine::Component {
    TYPED(SpriteAttach, engine::Component, "QelEngine.WebGL.SpriteAttach")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;
    void OnEnable() override;
    void Update() override { TryGetSprite(false); }
    void OnDisable() override { TryReleaseSprite(); }
    void OnDestroy() override;

    void LoadSprite(int32_t bundleNameId, int32_t assetNameId, bool isInAtlas);

private:
    enum class LoadState { None, Loading, Loaded };

    void TryGetSprite(bool isRetryDownloadAgain);
    void TryReleaseSprite();
    void TryUseAliasAtlasName();

    int32_t guidStrId = 0;
    bool useAtlas = false;
    int32_t materialId = 0;
    bool hasMaterial = false;
    std::string abName, assetName;
    LoadState loadState = LoadState::None;
};

}  // namespace QelEngine::WebGL
