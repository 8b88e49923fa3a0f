// Gives a UI image its sprite out of an atlas.
#pragma once

#include "assets/PictureAttach.h"
#include "assets/PoolSlot.h"
#include "assets/SpriteAtlasPools.h"

namespace QelEngine::WebGL {

class ImageAttach final : public PictureAttach, public IAliasAtlasImage {
    TYPED(ImageAttach, PictureAttach, "QelEngine.WebGL.ImageAttach")

    using AliasAtlasType = WebGLAliasAtlas::AliasAtlasType;

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void OnDestroy() override;

    // `complete`, if any, hears once when the sprite is shown, unless another is asked for before.
    void LoadSprite(const std::string& bundleName, const std::string& assetName, const Callback& complete);
    void LoadSpriteInId(int32_t bundleNameId, int32_t assetNameId, const Callback& complete);
    void LoadNativeSizeSpriteInId(int32_t bundleNameId, int32_t assetNameId, const Callback& complete);
    void Clear() {}
    void SetImageEnabled(bool enabled);  // from now on loads leave that alone
    void SetUseAliasType(AliasAtlasType aliasAtlasType) { useAliasAtlasType = aliasAtlasType; }
    void ReloadAliasAtlas() override;

private:
    PictureAttachs& Registry() const override;
    engine::Ref<Graphic> FindGraphic() const override;
    Picture Poll(bool isFirst) override;
    void GiveBackPicture() override { slot.GiveBack(); }
    Picture OnWait() override;
    bool HasPicture() const override;
    void SetPicture(Graphic& on, const Picture& picture) override;
    void OnShown(Graphic& on) override;

    Names TryUseAliasAtlasName(const Names& own);  // those to load it by

    AliasAtlasType useAliasAtlasType = AliasAtlasType::None;
    Names aliasOrignal;  // the sprite's own atlas, while it is taken from a combined one
    bool isUseNativeSize = false;
    PoolSlot<AtlasSprites> slot;
};

class ImageAttachs {
public:
    static void Update();
    static void OnGameStop();
};

}  // namespace QelEngine::WebGL
