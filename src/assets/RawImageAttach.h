// Gives a UI raw image its texture, and fits a background to the whole screen.
#pragma once

#include "assets/PictureAttach.h"
#include "assets/PoolSlot.h"
#include "assets/TypedPools.h"
#include "engine/SceneObject.h"

namespace QelEngine::WebGL {

class RawImageAttach final : public PictureAttach {
    TYPED(RawImageAttach, PictureAttach, "QelEngine.WebGL.RawImageAttach")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void OnDestroy() override;

    // `complete`, if any, hears once when the texture is shown, unless another is asked for before.
    void LoadTexture(const std::string& bundleName, const std::string& assetName, const Callback& complete);
    void LoadTextureInId(int32_t bundleNameId, int32_t assetNameId, const Callback& complete);
    // Gets `key` each time a texture is shown.
    void SetRenderingCallback(const Callback_string& callback, const std::string& key);
    void Clear();  // forgets what was asked for at run time

private:
    PictureAttachs& Registry() const override;
    engine::Ref<Graphic> FindGraphic() const override;
    Picture Poll(bool isFirst) override;
    void GiveBackPicture() override { slot.GiveBack(); }
    Picture OnWait() override;
    bool HasPicture() const override;
    void SetPicture(Graphic& on, const Picture& picture) override;
    void OnShown(Graphic& on) override;

    void TryAdaptResolution(Graphic& on);

    bool isSyncLoad = false;                // as soon as its archive is here
    bool isResolutionImageAdapter = false;  // fits the screen
    bool isLimitScale = false;              // also by shrinking
    Callback_string renderingCallback;
    std::string callbackKey;
    bool isImageAdapter = false;        // was moved to the middle of the screen
    bool isImageUpdataAdapter = false;  // the same, while the screen's root was out of sight
    engine::Ref<engine::SceneObject> root;
    PoolSlot<TexturePools> slot;
};

class RawImageAttachs {
public:
    static void Update();
    static void OnGameStop();

    // Screen images cover the notch, too, and not only the canvas's "Root".
    static inline bool AttachBangs = false;
};

}  // namespace QelEngine::WebGL
