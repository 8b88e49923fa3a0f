// Gives a UI image or a sprite renderer its shared material, and the sprite that its id names.
#pragma once

#include <string>
#include <variant>

#include "assets/PoolSlot.h"
#include "assets/SpriteAtlasPools.h"
#include "assets/TypedPools.h"

namespace QelEngine::WebGL {

class SpriteAttach final : public engine::Component {
    TYPED(SpriteAttach, engine::Component, "QelEngine.WebGL.SpriteAttach")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;
    void OnEnable() override;
    void Update() override { TryGetSprite(); }
    void OnDisable() override {
        std::visit([](auto& held) { held.GiveBack(); }, slot);
    }
    void OnDestroy() override;

    void LoadSprite(int32_t bundleNameId, int32_t assetNameId, bool isInAtlas);

private:
    void ChooseSprite();
    void TryGetSprite();
    void Show(const engine::Ref<engine::Sprite>& sprite) const;

    int32_t guidStrId = 0;
    bool useAtlas = false;
    int32_t materialId = 0;
    bool hasMaterial = false;
    std::string abName, assetName;  // as asked for
    std::variant<PoolSlot<SpritePools>, PoolSlot<AtlasSprites>> slot;
};

}  // namespace QelEngine::WebGL
