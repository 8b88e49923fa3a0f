#include "assets/SpriteAttach.h"

#include <algorithm>
#include <utility>

#include "assets/MaterialDatas.h"
#include "assets/SpriteAtlasPools.h"
#include "assets/TypedPools.h"
#include "core/SystemInfos.h"
#include "delivery/StringPool.h"
#include "delivery/WebGLDatabase.h"
#include "engine/FieldVisitor.h"
#include "engine/Renderer.h"
#include "ui/Image.h"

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
    hasMaterial = material != nullptr;
    if (!hasMaterial) return;
    if (auto image = Owner().Get<Image>()) image->material = material;
    if (auto renderer = Owner().Get<engine::SpriteRenderer>()) renderer->SetSharedMaterial(material);
}

void SpriteAttach::OnDestroy() {
    if (hasMaterial) MaterialDatas::ReleaseSharedMaterial(materialId);
}

void SpriteAttach::OnEnable() {
    if (!SystemInfos::s_isAssetBundle) return;
    if (abName.empty() && guidStrId != 0) WebGLDatabase::GuidToPath(guidStrId, abName, assetName);
    TryUseAliasAtlasName();
    TryGetSprite(true);
}

void SpriteAttach::TryUseAliasAtlasName() {
    std::string aliasAbName, aliasAssetName;
    if (!useAtlas || !WebGLAliasAtlas::TryGetAliasName(abName, assetName, AliasAtlasType::None, aliasAbName,
                                                       aliasAssetName))
        return;
    abName = aliasAbName;
    assetName = aliasAssetName;
}

void SpriteAttach::LoadSprite(int32_t bundleNameId, int32_t assetNameId, bool isInAtlas) {
    const std::string newAbName = StringPool::LuaText(bundleNameId);
    const std::string newAssetName = StringPool::LuaText(assetNameId);
    if (newAbName == abName && newAssetName == assetName && isInAtlas == useAtlas) return;
    TryReleaseSprite();
    abName = newAbName;
    assetName = newAssetName;
    useAtlas = isInAtlas;
    TryUseAliasAtlasName();
    if (IsActiveAndEnabled()) TryGetSprite(true);
}

void SpriteAttach::TryGetSprite(bool isRetryDownloadAgain) {
    if (!SystemInfos::s_isAssetBundle || loadState == LoadState::Loaded || guidStrId <= 0 || abName.empty() ||
        assetName.empty())
        return;
    engine::Ref<engine::Sprite> sprite;
    const bool isFirst = std::exchange(loadState, LoadState::Loading) == LoadState::None;
    if (useAtlas) {
        assetName.resize(std::min(assetName.find('.'), assetName.size()));
        sprite = SpriteAtlasPools::TryGetOrLoadSprite(abName, assetName, AliasAtlasType::None,
                                                      LoadPriority::UISprite, isRetryDownloadAgain);
        if (isFirst && !sprite) SpriteAtlasPools::IncReqLoadCount(abName);
    } else {
        sprite = SpritePools::TryGetOrLoad(abName, assetName, LoadPriority::UISprite, isRetryDownloadAgain);
    }
    if (sprite) loadState = LoadState::Loaded;

    if (auto image = Owner().Get<Image>()) {
        image->SetIsForceRenderingOff(!sprite);
        image->sprite = sprite;
    } else if (auto renderer = Owner().Get<engine::SpriteRenderer>()) {
        renderer->forceRenderingOff = !sprite;
        renderer->sprite = sprite;
    }
}

void SpriteAttach::TryReleaseSprite() {
    switch (std::exchange(loadState, LoadState::None)) {
        case LoadState::Loading:
            return useAtlas ? SpriteAtlasPools::TryCancleLoadAsset(abName, assetName)
                            : SpritePools::TryCancleLoad(abName, assetName);
        case LoadState::Loaded:
            return useAtlas ? SpriteAtlasPools::ReleaseSprite(abName, assetName)
                            : SpritePools::Release(abName, assetName);
        case LoadState::None:
            break;
    }
}

}  // namespace QelEngine::WebGL
