// The cameras of the frame by what they are for, with the size and place of the one being drawn.
#pragma once

#include <array>

#include "render/PipelineContext.h"

namespace QelEngine {

class Cameras {
public:
    static void SetCameras(
        const std::vector<engine::Ref<engine::Camera>>& cameras);  // at every frame's start
    static CameraTag GetCameraTag(const engine::Ref<engine::Camera>& camera);
    static void SetCurrentCamera(PipelineContext& context);

    static engine::Ref<engine::Camera> mainCamera();  // the engine's while the frame had none
    static bool IsMainCameraEnable() { return bool(s_mainCamera); }
    static bool GetCameraIsUseHdr(const PipelineContext& context);
    static const engine::FrustumPlanes& GetFrustumPlanes(PipelineContext& context);  // once a camera

    static void SetMainCameraScale(float scale);  // in place of the quality's; stays in force
    static float mainCameraScale();

    // Pixels of the current camera, scaled by its resolution.
    static int32_t cameraWidth() { return s_cameraWidth; }
    static int32_t camerHeight() { return s_cameraHeight; }
    // As of the last frame that had a main camera; before and after scaling.
    static int32_t mainCameraPixelWidth() { return s_mainCameraPixelWidth; }
    static int32_t mainCameraPixelHeight() { return s_mainCameraPixelHeight; }
    static int32_t mainCameraWidth() { return s_mainCameraWidth; }
    static int32_t mainCamerHeight() { return s_mainCameraHeight; }
    static engine::Vector3 mainCameraPosition() { return s_mainCameraPosition; }
    static float mainCameraFOV() { return s_mainCameraFOV; }
    static engine::Vector3 cameraCullingPosition() { return s_cameraPosition; }
    static int32_t activeCameraCount() { return s_activeCameraCount; }

    static inline engine::Ref<engine::Camera> s_mainCamera, s_uiCamera, s_uiSceneCamera, s_currentCamera;

private:
    struct Size {
        int32_t width, height;
    };
    static float ResolutionScale(const PipelineContext& context);
    static Size GetCameraPixelSize(const PipelineContext& context);
    static void TryClearPixelSizeCache(const PipelineContext& context);

    static constexpr int32_t DefaultWidth = 1334, DefaultHeight = 768;
    static inline int32_t s_cameraWidth = DefaultWidth, s_cameraHeight = DefaultHeight;
    static inline int32_t s_mainCameraPixelWidth = DefaultWidth, s_mainCameraPixelHeight = DefaultHeight;
    static inline int32_t s_mainCameraWidth = DefaultWidth, s_mainCameraHeight = DefaultHeight;
    static inline int32_t s_activeCameraCount = 0;
    static inline engine::Vector3 s_cameraPosition, s_mainCameraPosition;
    static inline float s_mainCameraFOV = 0;
    static inline float s_MainCameraScale = 1;
    static inline bool s_isOverride_MainCameraScale = false;
    // By class of camera; 0 where nothing is known.
    static inline std::array<int32_t, size_t(CameraTag::Max)> pixelWidths{}, pixelHeights{};
    static inline float oldPixelRatio = 0;
    static inline engine::FrustumPlanes frustumPlanes{};
};

class CameraUtility {
public:
    static engine::FrustumPlanes GetFrustumPlanes(const engine::Camera& camera) {
        return engine::PlanesOf(camera.CullingMatrix());
    }
    static engine::Matrix4x4 GpuProjection(engine::Matrix4x4 projection, bool renderIntoTexture);
    static engine::Matrix4x4 GetGpuVpMatrix(const engine::Camera& camera, bool renderIntoTexture);
    static engine::Matrix4x4 GetGpuInvVpMatrix(const engine::Camera& camera, bool renderIntoTexture);
};

}  // namespace QelEngine
