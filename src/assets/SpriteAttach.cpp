/*
 * Turns a stored id into bundle and asset names, picks the pool that can supply the sprite, and
 * shows it on an Image or else on a SpriteRenderer. OnEnable and LoadSprite choose the slot,
 * Update polls it until it is loaded, and OnDisable gives it back. The material has its own life:
 * Awake takes it and OnDestroy returns it.
 */
#include "assets/SpriteAttach.h"

#include "assets/MaterialDatas.h"
#include "core/SystemInfos.h"
#include "delivery/StringPool.h"
#include "delivery/WebGLDatabase.h"
#include "engine/FieldVisitor.h"
#include "engine/Renderer.h"
#include "ui/graphics/Image.h"

namespace QelEngine::WebGL {

using AliasAtlasType = WebGLAliasAtlas::AliasAtlasType;

void SpriteAttach::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("guidStrId", guidStrId);
    v("useAtlas", useAtlas);
    v("materialId", materialId);
}

void SpriteAttach::Awake() {
    if (!SystemInfos::s_isAssetBundle) return;
    const auto material = MaterialDatas::GetSharedMaterial(materialId);
    // Remembered so that OnDestroy releases only a material that was really obtained here.
    hasMaterial = material != nullptr;
    if (!hasMaterial) return;
    if (auto image = Owner().Get<Image>()) image->SetMaterial(material);
    if (auto renderer = Owner().Get<engine::SpriteRenderer>()) renderer->SetSharedMaterial(material);
}

void SpriteAttach::OnDestroy() {
    if (hasMaterial) MaterialDatas::ReleaseSharedMaterial(materialId);
}

void SpriteAttach::OnEnable() {
    if (abName.empty() && guidStrId != 0) WebGLDatabase::GuidToPath(guidStrId, abName, assetName);
    ChooseSprite();
    TryGetSprite();
}

void SpriteAttach::LoadSprite(int32_t bundleNameId, int32_t assetNameId, bool isInAtlas) {
    const std::string newAbName = StringPool::LuaText(bundleNameId);
    const std::string newAssetName = StringPool::LuaText(assetNameId);
    if (newAbName == abName && newAssetName == assetName && isInAtlas == useAtlas) return;
    abName = newAbName;
    assetName = newAssetName;
    useAtlas = isInAtlas;
    // While disabled, only the names are kept. OnEnable finds abName filled, skips the GUID lookup
    // and so uses these.
    if (!IsActiveAndEnabled()) return;
    ChooseSprite();
    TryGetSprite();
}

// ---- the sprite ---------------------------------------------------------------------------------

void SpriteAttach::ChooseSprite() {
    if (!SystemInfos::s_isAssetBundle || guidStrId <= 0) return;
    if (!useAtlas) {
        slot = PoolSlot<SpritePools>(abName, assetName);
        return;
    }
    std::string atlas, sprite;
    if (!WebGLAliasAtlas::TryGetAliasName(abName, assetName, AliasAtlasType::None, atlas, sprite)) {
        atlas = abName;
        sprite = assetName;
    }
    // Atlas sprites are asked for without their extension: "icon.png" becomes "icon". With no dot,
    // find gives npos and substr keeps the whole name.
    slot = PoolSlot<AtlasSprites>(atlas, sprite.substr(0, sprite.find('.')));
}

void SpriteAttach::TryGetSprite() {
    std::visit(
        [this](auto& held) {
            // A loaded slot isn't polled again, so the sprite is set once. Until then Poll may
            // give null, and Show keeps the renderer off.
            if (held.HasName() && !held.IsLoaded()) Show(held.Poll(LoadPriority::UISprite));
        },
        slot);
}

void SpriteAttach::Show(const engine::Ref<engine::Sprite>& sprite) const {
    if (auto image = Owner().Get<Image>()) {
        image->SetIsForceRenderingOff(!sprite);
        image->SetSprite(sprite);
    } else if (auto renderer = Owner().Get<engine::SpriteRenderer>()) {
        renderer->forceRenderingOff = !sprite;
        renderer->sprite = sprite;
    }
}

}  // namespace QelEngine::WebGL
