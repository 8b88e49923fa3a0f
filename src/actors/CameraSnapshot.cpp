/*
 * Takes a picture of the world by registering a blur or grab feature that draws into a render
 * texture, then ends the drawing after a short wait. CameraSnapshot sizes its texture by the UI
 * background and keeps it between shots; from SnapShot to DelSnapShotImg one flag marks a shot as
 * under way. UICameraSnapshotK2 has a blurred and a plain picture with separate textures: Update
 * ends the blur by counting frames, a routine ends the grab at the end of the frame. Both narrow
 * what is drawn through one shared layer mask, which is set back to 0 afterwards.
 */
#include "actors/CameraSnapshot.h"

#include <utility>

#include "base/Numbers.h"
#include "core/Scheduler.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Graphics.h"
#include "render/Cameras.h"
#include "render/DrawPass.h"
#include "render/RenderTextures.h"
#include "script/ScriptCall.h"

using namespace QelEngine;

static constexpr int32_t FramesToRender = 2;  // until the picture is there for certain

void CameraSnapshot::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("needBlur", needBlur);
}

void CameraSnapshot::Awake() {
    camera = Get<engine::Camera>();
    blur = std::make_shared<Blur>();
    grab = std::make_shared<Grab>();
}

// Runs on each new shot, but what it has found stays. Whatever was missing is looked for again the
// next time.
void CameraSnapshot::FindBackground() {
    const auto background = engine::Current().Find("GameRoot/UILayer/SnapShotBackground");
    if (!background) return;
    if (!snapshotImg) {
        snapshotImg = background->GetOrAdd<RawImage>();
        if (!snapshotImg->Texture()) snapshotImg->SetEnabled(false);  // white, if no picture can be taken
    }
    const auto* place = dynamic_cast<const engine::RectTransform*>(&background->Transform());
    // A texture that is there already keeps its size, even if the background has been resized
    // since.
    if (!place || renderTexture) return;
    const int32_t width = base::TruncToInt(place->Rect().width);
    const int32_t height = base::TruncToInt(place->Rect().height);
    // The size is cut down to whole pixels, so 1920.7 gives 1920. A background without an area
    // gets no texture, and SnapShot then gives up before it adds a feature.
    if (width > 0 && height > 0)
        renderTexture = engine::Current().graphics->GetTemporary({.width = width, .height = height});
}

void CameraSnapshot::SnapShot() {
    // The flag is set before anything can fail, so further calls do nothing until DelSnapShotImg
    // clears it.
    if (std::exchange(isSnapShoting, true)) return;
    FindBackground();
    if (!camera || !renderTexture || !snapshotImg) return;
    nextStopRender = 0;
    snapshotImg->SetTexture(renderTexture);
    snapshotImg->SetEnabled(true);
    std::shared_ptr<PictureFeature> feature = blur;
    // Reading needBlur also sets it back to true, so a false holds for one shot.
    if (!std::exchange(needBlur, true)) feature = grab;
    feature->SetOverrideDestRt(renderTexture);
    Features::Instance().AddFeature(feature, Cameras::mainCamera(), PassEvent::AfterRenderingTransparents,
                                    false);
}

void CameraSnapshot::Update() {
    // SnapShot starts the count at 0, so the second Update after it switches the camera off. The
    // test is for equality: later frames leave the camera alone, even if somebody has switched it
    // on again.
    if (isSnapShoting && camera && ++nextStopRender == FramesToRender) camera->SetEnabled(false);
}

void CameraSnapshot::DelSnapShotImg() {
    if (!std::exchange(isSnapShoting, false)) return;
    nextStopRender = 0;
    if (camera) camera->SetEnabled(true);
    // Which of the two was added isn't remembered, so both are taken out.
    Features::Instance().RemoveFeature(blur);
    Features::Instance().RemoveFeature(grab);
    if (!snapshotImg) return;
    snapshotImg->SetTexture(nullptr);
    snapshotImg->SetEnabled(false);
}

void CameraSnapshot::OnDestroy() {
    DelSnapShotImg();  // others will draw into the texture
    if (renderTexture) engine::Current().graphics->ReleaseTemporary(std::exchange(renderTexture, nullptr));
}

// ---- UICameraSnapshotK2 -------------------------------------------------------------------------

static constexpr uint32_t SnapshotLayer = 1 << 16;  // only what belongs into the picture

void UICameraSnapshotK2::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("gaussianMaxRadius", gaussianMaxRadius);
    v("iteration", iteration);
    v("rtSise", rtSise);
    v("cameraTagFlag", cameraTagFlag);
}

void UICameraSnapshotK2::Awake() {
    camera = Get<engine::Camera>();
    const std::string& tag = Owner().tag;
    // With any other tag the value from the fields stays.
    if (tag == "MainCamera") cameraTagFlag = CameraTagFlag::MainCamera;
    if (tag == "UICamera") cameraTagFlag = CameraTagFlag::UICamera;
    blur = std::make_shared<BlurNewK2>(tag);
    blur->SetValueAll(gaussianMaxRadius, iteration);
    grab = std::make_shared<GrabK2>(tag);
}

void UICameraSnapshotK2::OnDestroy() {
    // Once the features have ended, isDrawn is false and the drops below release the textures at
    // once.
    RemoveBlur();
    RemoveGrab();
    DelSnapShotImg();
    DelGrabImg();
}

void UICameraSnapshotK2::Picture::Drop() {
    // While the feature draws, this just marks the picture and keeps the texture. End then clears
    // isDrawn and calls Drop again, which now clears the mark and releases.
    isDropped = isDrawn;
    if (!isDropped) RenderTextures::ReleaseTemporary(std::exchange(texture, nullptr));
}
void UICameraSnapshotK2::Picture::End() {
    isDrawn = false;
    if (isDropped) Drop();
}

// ---- blurred ----

void UICameraSnapshotK2::SnapShot(const engine::Ref<RawImage>& blurRT) {
    if (!blur) return;  // it has never been active
    // Asking again takes back a drop that still waits for the feature, so the same texture serves
    // on.
    blurred.isDropped = false;
    if (!blurred.texture)
        blurred.texture = RenderTextures::GetTemporary(
            rtSise, 0, RenderTextures::GetRenderTextureFormat(ColorRtForamt::RGB565, false));
    EnableBlur();
    if (blurRT) blurRT->SetTexture(blurred.texture);
}

void UICameraSnapshotK2::EnableBlur() {
    // At rest it would never end, and the override hide the world from the other cameras.
    if (!IsActiveAndEnabled() || std::exchange(blurred.isDrawn, true)) return;
    // Counts from the registration: a SnapShot that comes while the blur is drawn joins it without
    // a new count.
    nextStopRender = 0;
    blur->SetIsUseOverrideIntermediate(true);
    blur->SetOverrideDestRt(blurred.texture, rtSise);
    DrawPass::SetOverridRenderLayerMask(SnapshotLayer);
    Features::Instance().AddFeature(blur, cameraTagFlag, PassEvent::AfterRenderingTransparents, false,
                                    nullptr, true);
}

void UICameraSnapshotK2::RemoveBlur() {
    // Also called when no blur is running, from OnDisable and OnDestroy.
    if (blurred.isDrawn) Features::Instance().RemoveFeature(blur);
    blurred.End();
    DrawPass::SetOverridRenderLayerMask(0);
}

void UICameraSnapshotK2::Update() {
    if (!blurred.isDrawn || !camera || ++nextStopRender != FramesToRender) return;
    // Ended before the script is called, so if that switches this component off, OnDisable finds
    // no blur left to remove.
    RemoveBlur();
    if (Owner().tag == "MainCamera") script::Invoke(tryCloseMainCamera);
}

// ---- plain ----

UICameraSnapshotK2::Texture UICameraSnapshotK2::GetGrabTex(const Callback_Texture& OnGrabCallBack,
                                                           int32_t width, int32_t height) {
    if (!grab) return nullptr;
    grabbed.isDropped = false;
    // Width and height count just when a texture is made. Until DelGrabImg has released it, later
    // calls get the old one whatever size they ask for.
    if (!grabbed.texture)
        grabbed.texture = RenderTextures::GetTemporary(
            width, height, 0, RenderTextures::GetRenderTextureFormat(ColorRtForamt::RGB565, false));
    grabCallbacks.push_back(OnGrabCallBack);
    EnableGrab();
    return grabbed.texture;
}

void UICameraSnapshotK2::EnableGrab() {
    // Two calls within one frame share one feature and one routine, and both callbacks wait in the
    // list.
    if (std::exchange(grabbed.isDrawn, true)) return;
    grab->SetOverrideDestRt(grabbed.texture);
    DrawPass::SetOverridRenderLayerMask(SnapshotLayer);
    Features::Instance().AddFeature(grab, cameraTagFlag, PassEvent::AfterRenderingTransparents, false);
    Kestrel::Scheduler::RunRoutine(AwaitGrab(this));
}

void UICameraSnapshotK2::RemoveGrab() {
    Features::Instance().RemoveFeature(grab);
    grabCallbacks.clear();
    grabbed.End();
    DrawPass::SetOverridRenderLayerMask(0);
}

// Holds a reference instead of using `this`, as the component may be destroyed before the frame
// ends. The grab may also have been removed by then, which isDrawn tells.
engine::Routine UICameraSnapshotK2::AwaitGrab(engine::Ref<UICameraSnapshotK2> self) {
    co_await engine::EndOfFrame{};
    if (self && self->grabbed.isDrawn) self->OnGrabbed();
}

void UICameraSnapshotK2::OnGrabbed() {
    // Taken out first, because RemoveGrab clears the list. As the grab has ended before the calls,
    // a callback may ask for another picture and so start a new one.
    const auto callbacks = std::exchange(grabCallbacks, {});
    RemoveGrab();
    const Texture texture = grabbed.texture;  // none when it was dropped meanwhile
    for (const Callback_Texture& callback : callbacks) engine::Guarded([&] { callback(texture); });
}
