// The world as a still picture behind a full-screen page, so that its camera can rest.
#pragma once

#include <memory>
#include <vector>

#include "engine/Camera.h"
#include "render/BlurFeatures.h"
#include "script/CallbackTypes.h"
#include "script/ScriptRef.h"
#include "ui/graphics/RawImage.h"

// Shows the picture in the UI's own background, and switches its camera off by itself.
class CameraSnapshot final : public engine::Component {
    TYPED(CameraSnapshot, engine::Component, "CameraSnapshot")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;
    void Update() override;
    void OnDestroy() override;

    void SnapShot();
    void DelSnapShotImg();

    bool needBlur = true;  // of the next one; those after it are blurred

private:
    void FindBackground();

    bool isSnapShoting = false;
    int32_t nextStopRender = 0;  // frames since then
    engine::Ref<engine::Camera> camera;
    engine::Ref<RawImage> snapshotImg;
    engine::Ref<engine::RenderTexture> renderTexture;  // kept for the next one
    std::shared_ptr<QelEngine::Blur> blur;
    std::shared_ptr<QelEngine::Grab> grab;
};

// Shows it in an image of the scripts, who also switch the camera off.
class UICameraSnapshotK2 final : public engine::Component {
    TYPED(UICameraSnapshotK2, engine::Component, "UICameraSnapshotK2")

    using Texture = engine::Ref<engine::Texture>;

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;
    void Update() override;
    void OnDisable() override { RemoveBlur(); }
    void OnDestroy() override;

    void SetCloseMainCameraFunc(const ScriptRef& function) { tryCloseMainCamera = function; }
    void SnapShot(const engine::Ref<RawImage>& blurRT);
    // The plain picture, to be seen in it once the callback has come.
    Texture GetGrabTex(const Callback_Texture& OnGrabCallBack, int32_t width, int32_t height);
    void DelSnapShotImg() { blurred.Drop(); }
    void DelGrabImg() { grabbed.Drop(); }

    float gaussianMaxRadius = 1.5f;
    int32_t iteration = 1;
    QelEngine::RtDimensionSize rtSise = QelEngine::RtDimensionSize::Percent30;
    QelEngine::CameraTagFlag cameraTagFlag = QelEngine::CameraTagFlag::Untagged;

private:
    // Dropped while a feature still draws into it, it stays until that has ended.
    struct Picture {
        void Drop();
        void End();

        engine::Ref<engine::RenderTexture> texture;
        bool isDrawn = false;  // the feature is registered
        bool isDropped = false;
    };

    void EnableBlur();
    void RemoveBlur();
    void EnableGrab();
    void RemoveGrab();
    static engine::Routine AwaitGrab(engine::Ref<UICameraSnapshotK2> self);
    void OnGrabbed();

    int32_t nextStopRender = 0;  // frames since the blur began
    engine::Ref<engine::Camera> camera;
    std::shared_ptr<QelEngine::BlurNewK2> blur;
    std::shared_ptr<QelEngine::GrabK2> grab;
    Picture blurred, grabbed;
    std::vector<Callback_Texture> grabCallbacks;
    ScriptRef tryCloseMainCamera;
};
