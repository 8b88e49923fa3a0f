/*
 * Loads the sprite of a UI image by atlas and sprite name, going through a combined alias atlas
 * when one is set up for that name. The names are translated first, then the PictureAttach base
 * drives the load through Poll, OnWait, SetPicture and OnShown. While aliasOrignal is filled,
 * names holds the alias and aliasOrignal the sprite's own names; the loading methods and
 * ReloadAliasAtlas keep to that.
 */
#include "assets/ImageAttach.h"

#include <utility>

#include "assets/UILods.h"
#include "core/SystemInfos.h"
#include "delivery/StringPool.h"
#include "engine/FieldVisitor.h"
#include "ui/graphics/Image.h"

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
    // Names that are already an alias must not be translated again, as that would look up the
    // alias and lose the own names.
    if (!graphic && !aliasOrignal.AreGiven()) names = TryUseAliasAtlasName(names);
    PictureAttach::OnEnable();
    SpriteAtlasPools::TryAddXinshou0AliasAtlasImageAttach(this, names.bundleName);
}

void ImageAttach::OnDestroy() {
    PictureAttach::OnDestroy();
    SpriteAtlasPools::TryRemoveXinshou0AliasAtlasImageAttach(this);
}

// ---- by name ------------------------------------------------------------------------------------

ImageAttach::Names ImageAttach::TryUseAliasAtlasName(const Names& own) {
    Names alias;
    if (!WebGLAliasAtlas::TryGetAliasName(own.bundleName, own.assetName, useAliasAtlasType, alias.bundleName,
                                          alias.assetName))
        return own;
    // Filled on success alone, so AreGiven also tells whether an alias is in use.
    aliasOrignal = own;
    return alias;
}

void ImageAttach::LoadSprite(const std::string& bundleName, const std::string& assetName,
                             const Callback& complete) {
    TryReadData();
    // Names of the previous sprite must go, since the new one may have no alias.
    aliasOrignal = {};
    const Names wanted = TryUseAliasAtlasName({bundleName, assetName});
    // Decided before Load, while names can still be compared with the wanted ones. A callback
    // counts as new even for the same sprite.
    const bool isNew = complete || (isActive && wanted != names);
    Load(wanted, complete);
    if (isNew) SpriteAtlasPools::TryAddXinshou0AliasAtlasImageAttach(this, names.bundleName);
}

void ImageAttach::LoadSpriteInId(int32_t bundleNameId, int32_t assetNameId, const Callback& complete) {
    isUseNativeSize = false;
    LoadSprite(StringPool::LuaText(bundleNameId), StringPool::LuaText(assetNameId), complete);
}

void ImageAttach::LoadNativeSizeSpriteInId(int32_t bundleNameId, int32_t assetNameId,
                                           const Callback& complete) {
    LoadSpriteInId(bundleNameId, assetNameId, complete);
    // Set after the call because LoadSpriteInId switches it off.
    isUseNativeSize = true;
}

void ImageAttach::ReloadAliasAtlas() {
    if (!uiData || !SystemInfos::s_isAssetBundle || !aliasOrignal.AreGiven()) return;
    // The old sprite goes back to its pool before the names it was taken by are changed.
    GiveBack();
    // The exchange empties aliasOrignal first, so it stays empty if the sprite has no alias any
    // more and it is loaded from its own atlas.
    names = TryUseAliasAtlasName(std::exchange(aliasOrignal, {}));
    if (!TryUpdateLoad()) registry.Add(this);
}

void ImageAttach::SetImageEnabled(bool enabled) {
    // Remembered even when there is no graphic yet to apply it to.
    isEnabledByScripts = true;
    if (graphic) graphic->SetEnabled(enabled);
}

// ---- the sprite ---------------------------------------------------------------------------------

engine::Ref<Graphic> ImageAttach::FindGraphic() const { return Owner().Get<Image>(); }

PictureAttach::Picture ImageAttach::Poll(bool isFirst) {
    // The slot is tied to the names at the first poll; later polls go on with the same request.
    if (isFirst) slot = {names.bundleName, names.assetName};
    return slot.Poll(LoadPriority::UISprite, useAliasAtlasType);
}

PictureAttach::Picture ImageAttach::OnWait() {
    const Names& own = aliasOrignal.AreGiven() ? aliasOrignal : names;
    return UILods::TryGetLodSprite(own.bundleName, own.assetName);
}

bool ImageAttach::HasPicture() const {
    // The cast relies on FindGraphic, which returns nothing but an Image. A sprite whose texture
    // is gone counts as no picture.
    const auto& sprite = static_cast<const Image&>(*graphic).Sprite();
    return sprite && sprite->texture;
}

void ImageAttach::SetPicture(Graphic& on, const Picture& picture) {
    static_cast<Image&>(on).SetSprite(engine::Cast<engine::Sprite>(picture));
}

void ImageAttach::OnShown(Graphic& on) {
    if (isUseNativeSize) static_cast<Image&>(on).SetNativeSize();
}

}  // namespace QelEngine::WebGL
