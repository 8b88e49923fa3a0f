// The cameras of the frame by what they are for, with the size and place of the one being drawn.
#pragma once

#include <array>

#include "render/PipelineContext.h"

namespace QelEngine {

// What is known of a frame's cameras. The sizes stand for a screen until the first is drawn.
struct FrameCameras {
    engine::Ref<engine::Camera> mainCamera;
    int32_t width = 1334, height = 768;
    engine::Vector3 position;
    int32_t mainPixelWidth = width, mainPixelHeight = height;
    int32_t mainWidth = width, mainHeight = height;
    engine::Vector3 mainPosition;
    float mainFOV = 0;
};

class Cameras {
public:
    static void SetCameras(
        const std::vector<engine::Ref<engine::Camera>>& cameras);  // at every frame's start
    static CameraTag GetCameraTag(const engine::Ref<engine::Camera>& camera);
    static void SetCurrentCamera(PipelineContext& context);

    static engine::Ref<engine::Camera> mainCamera();  // the engine's while the frame had none
    static bool IsMainCameraEnable() { return bool(record.mainCamera); }
    static bool GetCameraIsUseHdr(const PipelineContext& context);
    static const engine::FrustumPlanes& GetFrustumPlanes(PipelineContext& context);  // once a camera

    static void SetMainCameraScale(float scale);  // in place of the quality's; stays in force
    static float mainCameraScale();

    // Pixels of the current camera, scaled by its resolution.
    static int32_t cameraWidth() { return record.width; }
    static int32_t camerHeight() { return record.height; }
    // As of the last frame that had a main camera; before and after scaling.
    static int32_t mainCameraPixelWidth() { return record.mainPixelWidth; }
    static int32_t mainCameraPixelHeight() { return record.mainPixelHeight; }
    static int32_t mainCameraWidth() { return record.mainWidth; }
    static int32_t mainCamerHeight() { return record.mainHeight; }
    static engine::Vector3 mainCameraPosition() { return record.mainPosition; }
    static float mainCameraFOV() { return record.mainFOV; }
    static engine::Vector3 cameraCullingPosition() { return record.position; }

    // The frame's record comes back at the end of its scope: for a camera drawn by itself.
    class Kept {
    public:
        Kept() : before(record) {}
        ~Kept() { record = before; }
        Kept(const Kept&) = delete;

    private:
        const FrameCameras before;
    };

private:
    struct Size {
        int32_t width, height;
    };
    static float ResolutionScale(const PipelineContext& context);
    static Size GetCameraPixelSize(const PipelineContext& context);
    static void TryClearPixelSizeCache(const PipelineContext& context);

    static inline FrameCameras record;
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
