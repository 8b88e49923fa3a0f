/*
 * Gives a raw image the texture named for it and can scale the image until it covers the screen.
 * The names go in through Load or the authored fields; the base class calls back into Poll for the
 * texture, SetPicture to place it and OnShown once it is there. OnShown and OnEnable both end in
 * the same fitting step, which needs a graphic that already has its texture, as the size comes
 * from there. The static registry is shared by all instances, and RawImageAttachs passes the frame
 * update and the game's end on to it.
 */
#include "assets/RawImageAttach.h"

#include <algorithm>
#include <utility>

#include "assets/UILods.h"
#include "delivery/StringPool.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "ui/canvas/Canvas.h"
#include "ui/canvas/CanvasScaler.h"
#include "ui/canvas/CoverScale.h"
#include "ui/canvas/RectTransformUtility.h"
#include "ui/graphics/RawImage.h"
#include "ui/graphics/UIDefaults.h"

namespace QelEngine::WebGL {

using engine::RectTransform;

static constexpr float OutOfSight = 100000;  // where roots of hidden screens are parked
static PictureAttachs registry;

void RawImageAttachs::Update() { registry.Update(); }
void RawImageAttachs::OnGameStop() { registry.Clear(); }
PictureAttachs& RawImageAttach::Registry() const { return registry; }

void RawImageAttach::Fields(engine::FieldVisitor& v) {
    PictureAttach::Fields(v);
    v("isSyncLoad", isSyncLoad);
    v("isResolutionImageAdapter", isResolutionImageAdapter);
    v("isLimitScale", isLimitScale);
}

void RawImageAttach::OnEnable() {
    PictureAttach::OnEnable();
    // The graphic is tested first because HasPicture dereferences it.
    if (!graphic || !HasPicture()) return;
    if (names.AreGiven()) renderingCallback(callbackKey);
    TryAdaptResolution(*graphic);
}

void RawImageAttach::OnDestroy() {
    // The callback goes before the base class tears down, so nothing done there can still reach
    // the listener.
    SetRenderingCallback({}, "");
    PictureAttach::OnDestroy();
}

// ---- by name ------------------------------------------------------------------------------------

void RawImageAttach::LoadTexture(const std::string& bundleName, const std::string& assetName,
                                 const Callback& complete) {
    TryReadData();
    Load({bundleName, assetName}, complete);
}

void RawImageAttach::LoadTextureInId(int32_t bundleNameId, int32_t assetNameId, const Callback& complete) {
    LoadTexture(StringPool::LuaText(bundleNameId), StringPool::LuaText(assetNameId), complete);
}

void RawImageAttach::SetRenderingCallback(const Callback_string& callback, const std::string& key) {
    renderingCallback = callback;
    callbackKey = key;
}

// The completion is dropped first, so whoever waited for the texture is not told. Names are
// emptied only if isDynamicLoad was set; the exchange resets it, so authored names survive a
// Clear.
void RawImageAttach::Clear() {
    loadComplete = {};
    GiveBack();
    if (std::exchange(isDynamicLoad, false)) names = {};
}

// ---- the texture --------------------------------------------------------------------------------

engine::Ref<Graphic> RawImageAttach::FindGraphic() const { return Owner().Get<RawImage>(); }

PictureAttach::Picture RawImageAttach::Poll(bool isFirst) {
    // Only the first poll of a request names the slot; later ones ask the same slot again.
    if (isFirst) slot = {names.bundleName, names.assetName};
    return slot.Poll(isSyncLoad ? LoadPriority::UIRenderSync : LoadPriority::UIRawImage,
                     MemoryTag::UIRawImage);
}
PictureAttach::Picture RawImageAttach::OnWait() { return UILods::TryGetLodTexture(names.assetName); }

bool RawImageAttach::HasPicture() const { return bool(static_cast<const RawImage&>(*graphic).Texture()); }

// The unchecked casts to RawImage here, in HasPicture and in OnShown hold because FindGraphic
// yields nothing but a RawImage.
void RawImageAttach::SetPicture(Graphic& on, const Picture& picture) {
    static_cast<RawImage&>(on).SetTexture(engine::Cast<engine::Texture>(picture));
}

void RawImageAttach::OnShown(Graphic& on) {
    const auto& texture = static_cast<RawImage&>(on).Texture();
    // The default material is left alone, as other graphics may draw with it too.
    if (on.Material() && on.Material() != UIDefaults::Material(UIDefaults::Default))
        on.Material()->textures["_MainTex"] = texture;
    TryAdaptResolution(on);
    UILods::OnCollectLoadTexture(Owner(), names.bundleName, names.assetName, texture);
    // Comes last, so the listener finds the image already fitted.
    renderingCallback(callbackKey);
}

// ---- over the whole screen ----------------------------------------------------------------------

void RawImageAttach::TryAdaptResolution(Graphic& on) {
    auto* place = dynamic_cast<RectTransform*>(&on.Transform());
    const auto scaler = Owner().GetInParents<CanvasScaler>(true);
    if (!isResolutionImageAdapter || !place || !scaler) return;
    // The rect must have the texture's own size before the cover scale is worked out from it.
    static_cast<RawImage&>(on).SetNativeSize();
    if (IsFlat(place->Rect())) return;
    if (!root) root = scaler->Owner().FindChild("Root");

    const auto* rootPlace = root ? dynamic_cast<RectTransform*>(&root->Transform()) : nullptr;
    // True for one pass at most: isImageUpdataAdapter is set right after and not reset here.
    const bool isParked =
        rootPlace && !isImageUpdataAdapter &&
        std::min(rootPlace->AnchoredPosition().x, rootPlace->AnchoredPosition().y) <= -OutOfSight;
    if (isParked) isImageUpdataAdapter = true;

    const engine::SceneObject& canvas = root && !RawImageAttachs::AttachBangs ? *root : scaler->Owner();
    const auto* canvasPlace = dynamic_cast<RectTransform*>(&canvas.Transform());
    if (!canvasPlace || IsFlat(canvasPlace->Rect())) return;
    const float scale = CoverScale(place->Rect(), canvasPlace->Rect(), isLimitScale);
    if (place->LocalScale().x != scale || place->LocalScale().y != scale) {
        // A cover scale of 1.2 is written as 1.25, so the image reaches a little past the edges.
        const float withMargin = scale + 0.05f;
        place->SetLocalScale({withMargin, withMargin, withMargin});
    }

    // The image is centred once, and once more if its root is found parked later. A parked pass
    // skips the exchange, so the flag is set separately below.
    if (!isParked && std::exchange(isImageAdapter, true)) return;
    isImageAdapter = true;
    const engine::Device& device = engine::Current().device;
    const engine::Vector2 middle{float(device.screenWidth) * 0.5f, float(device.screenHeight) * 0.5f};
    if (const auto at =
            RectTransformUtility::ScreenPointToWorldPoint(*place, middle, canvas.GetInParents<Canvas>(true)))
        place->SetPosition(*at);
    // Under a root parked at (-100000, -100000), the middle of the screen is about +100000 away on
    // both axes. Taking that off leaves the image near 0, which is the middle again once the root
    // is back.
    if (isParked)
        place->SetAnchoredPosition(place->AnchoredPosition() - engine::Vector2{OutOfSight, OutOfSight});
}

}  // namespace QelEngine::WebGL
