#include "assets/ImageAttach.h"

#include <utility>

#include "assets/UILods.h"
#include "core/SystemInfos.h"
#include "delivery/StringPool.h"
#include "engine/FieldVisitor.h"
#include "ui/package/Image.h"

namespace QelEngine::WebGL {

static PictureAttachs registry;

void ImageAttachs::Update() { registry.Update(); }
void ImageAttachs::OnGameStop() { registry.Clear(); }
PictureAttachs& ImageAttach::Registry() const { return registry; }

void ImageAttach::Fields(engine::FieldVisitor& v) {
    PictureAttach::Fields(v);
    v("useAliasAtlasType", useAliasAtlasType);
}

void ImageAttach::OnEnable() {
    TryReadData();
    if (!graphic) TryUseAliasAtlasName();
    PictureAttach::OnEnable();
    SpriteAtlasPools::TryAddXinshou0AliasAtlasImageAttach(this, names.bundleName);
}

void ImageAttach::OnDestroy() {
    PictureAttach::OnDestroy();
    SpriteAtlasPools::TryRemoveXinshou0AliasAtlasImageAttach(this);
}

// ---- by name ------------------------------------------------------------------------------------

void ImageAttach::TryUseAliasAtlasName() {
    Names alias;
    if (WebGLAliasAtlas::TryGetAliasName(names.bundleName, names.assetName, useAliasAtlasType,
                                         alias.bundleName, alias.assetName))
        aliasOrignal = std::exchange(names, alias);
}

void ImageAttach::LoadSprite(const std::string& bundleName, const std::string& assetName,
                             const Callback& complete) {
    TryReadData();
    const Names last = names;
    names = {bundleName, assetName};
    aliasOrignal = {};
    TryUseAliasAtlasName();
    const Names wanted = std::exchange(names, last);
    Load(wanted, complete);
    if (complete || (isActive && wanted != last))
        SpriteAtlasPools::TryAddXinshou0AliasAtlasImageAttach(this, names.bundleName);
}

void ImageAttach::LoadSpriteInId(int32_t bundleNameId, int32_t assetNameId, const Callback& complete) {
    isUseNativeSize = false;
    LoadSprite(StringPool::IdToLuaString(bundleNameId).value_or(""),
               StringPool::IdToLuaString(assetNameId).value_or(""), complete);
}

void ImageAttach::LoadNativeSizeSpriteInId(int32_t bundleNameId, int32_t assetNameId,
                                           const Callback& complete) {
    LoadSpriteInId(bundleNameId, assetNameId, complete);
    isUseNativeSize = true;
}

void ImageAttach::ReloadAliasAtlas() {
    if (!uiData || !SystemInfos::s_isAssetBundle || !aliasOrignal.AreGiven()) return;
    GiveBack();
    names = std::exchange(aliasOrignal, {});
    TryUseAliasAtlasName();
    if (!TryUpdateLoad(false)) registry.Add(this);
}

void ImageAttach::SetImageEnabled(bool enabled) {
    isEnabledByScripts = true;
    if (graphic) graphic->SetEnabled(enabled);
}

// ---- the sprite ---------------------------------------------------------------------------------

engine::Ref<Graphic> ImageAttach::FindGraphic() const { return Owner().Get<Image>(); }

PictureAttach::Picture ImageAttach::TryGetOrLoad(bool isRetryDownloadAgain) {
    return SpriteAtlasPools::TryGetOrLoadSprite(names.bundleName, names.assetName, useAliasAtlasType,
                                                LoadPriority::UISprite, isRetryDownloadAgain);
}

void ImageAttach::Release() { SpriteAtlasPools::ReleaseSprite(names.bundleName, names.assetName); }
void ImageAttach::CancleLoad() { SpriteAtlasPools::TryCancleLoadAsset(names.bundleName, names.assetName); }

PictureAttach::Picture ImageAttach::OnWait() {
    SpriteAtlasPools::IncReqLoadCount(names.bundleName);
    const Names& own = aliasOrignal.AreGiven() ? aliasOrignal : names;
    return UILods::TryGetLodSprite(own.bundleName, own.assetName);
}

bool ImageAttach::HasPicture() const {
    const auto& sprite = static_cast<const Image&>(*graphic).sprite;
    return sprite && sprite->texture;
}

void ImageAttach::SetPicture(Graphic& on, const Picture& picture) {
    auto& image = static_cast<Image&>(on);
    image.sprite = engine::Cast<engine::Sprite>(picture);
    if (isUseNativeSize) image.SetNativeSize();
}

}  // namespace QelEngine::WebGL
