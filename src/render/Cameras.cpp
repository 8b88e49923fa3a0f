/*
 * Keeps one static record of the frame's cameras, which the getters in the header read. SetCameras
 * has to run at the start of a frame to find the main camera, then SetCurrentCamera before each
 * camera is drawn to set its scaled size and position. The main camera's values are stored
 * separately and outlast the frame. The matrix helpers at the end depend on the device's depth
 * direction, not on the record.
 */
#include "render/Cameras.h"

#include <algorithm>

#include "base/Numbers.h"
#include "core/SystemInfos.h"
#include "engine/Engine.h"
#include "engine/Log.h"

namespace QelEngine {

using engine::Camera;
using engine::Ref;

CameraTag Cameras::GetCameraTag(const Ref<Camera>& camera) {
    // A null camera counts as untagged, so callers needn't check.
    if (!camera) return CameraTag::Untagged;
    const std::string& tag = camera->Owner().tag;
    if (tag == "MainCamera") return CameraTag::MainCamera;
    if (tag == "UICamera") return CameraTag::UICamera;
    return tag == "UISceneCamera" ? CameraTag::UISceneCamera : CameraTag::Untagged;
}

void Cameras::SetCameras(const std::vector<Ref<Camera>>& cameras) {
    record.mainCamera = nullptr;
    // Back to the default size until SetCurrentCamera runs; the main camera's sizes, position and
    // field of view stay as they were.
    record.width = FrameCameras().width;
    record.height = FrameCameras().height;
    int mainCameras = 0;
    for (const Ref<Camera>& camera : cameras) {
        if (GetCameraTag(camera) != CameraTag::MainCamera) continue;
        // With several main cameras the last in the list wins.
        record.mainCamera = camera;
        ++mainCameras;
    }
    if (mainCameras > 1) engine::LogInfo("[Camers] SetCameras, 管线不支持多个MainCamera");
}

Ref<Camera> Cameras::mainCamera() { return record.mainCamera ? record.mainCamera : Camera::Main(); }

void Cameras::SetMainCameraScale(float scale) {
    s_MainCameraScale = scale;
    s_isOverride_MainCameraScale = true;
}
float Cameras::mainCameraScale() { return s_MainCameraScale; }

// ---- the current camera -------------------------------------------------------------------------

float Cameras::ResolutionScale(const PipelineContext& context) {
    // The override comes first, so for the main camera it beats both edit mode and the quality
    // setting.
    if (context.isMainCamera && s_isOverride_MainCameraScale) return s_MainCameraScale;
    if (context.isEditModeCamera) return 1;
    return FractionOf(context.isUIcamera ? context.quality->uiCameraResolution
                                         : context.quality->mainCameraResolution);
}

void Cameras::SetCurrentCamera(PipelineContext& context) {
    const float scale = ResolutionScale(context);
    const Size size = GetCameraPixelSize(context);
    // Rounds down and never exceeds the real size: 0.75 of 1334 by 768 gives 1000 by 576, while a
    // scale of 1.5 still gives 1334 by 768.
    record.width = std::min(base::TruncToInt(scale * float(size.width)), size.width);
    record.height = std::min(base::TruncToInt(scale * float(size.height)), size.height);
    record.position = context.camera->Transform().Position();
    // Later cameras must not overwrite the main camera's values.
    if (!context.isMainCamera) return;
    record.mainPixelWidth = size.width;
    record.mainPixelHeight = size.height;
    record.mainWidth = record.width;
    record.mainHeight = record.height;
    record.mainPosition = record.position;
    record.mainFOV = context.camera->fieldOfView;
}

// Mobile devices are asked for the screen's once a class of cameras, until the pixel ratio changes.
Cameras::Size Cameras::GetCameraPixelSize(const PipelineContext& context) {
    const Camera& camera = *context.camera;
    // A camera drawing into a texture has that texture's size, which must not enter the cache for
    // the screen.
    if (!SystemInfos::GetIsMobileDevice() || camera.targetTexture)
        return {camera.PixelWidth(), camera.PixelHeight()};
    TryClearPixelSizeCache(context);
    // References into the cache, so filling them below also stores the sizes for the next call.
    int32_t& width = pixelWidths[size_t(context.cameraTag)];
    int32_t& height = pixelHeights[size_t(context.cameraTag)];
    if (width == 0) width = camera.PixelWidth();
    if (height == 0) height = camera.PixelHeight();
    return {width, height};
}

void Cameras::TryClearPixelSizeCache(const PipelineContext& context) {
    const float ratio = SystemInfos::GetDevicePixelRatio();
    if (ratio == oldPixelRatio) return;
    // The ratio has changed but the size hasn't. The old ratio is kept on purpose of the
    // comparison above, so the check is repeated until the new size arrives.
    if (context.camera->PixelWidth() == pixelWidths[size_t(context.cameraTag)] &&
        context.camera->PixelHeight() == pixelHeights[size_t(context.cameraTag)])
        return;
    oldPixelRatio = ratio;
    // Zero makes each class of camera ask for its size again.
    pixelWidths = {};
    pixelHeights = {};
}

bool Cameras::GetCameraIsUseHdr(const PipelineContext& context) {
    return Has(context.curCameraAtrributeFlag, AttributeFlag::HDR) || context.quality->isHDR;
}

const engine::FrustumPlanes& Cameras::GetFrustumPlanes(PipelineContext& context) {
    // The flag lives in the context but the planes are shared, so the returned reference shows
    // other values once another camera's planes are calculated.
    if (!Has(context.calcedFlag, CameraCalcedFlag::FrustumPlanes)) {
        frustumPlanes = CameraUtility::GetFrustumPlanes(*context.camera);
        context.calcedFlag |= CameraCalcedFlag::FrustumPlanes;
    }
    return frustumPlanes;
}

// ---- matrices as the device uses them -----------------------------------------------------------

engine::Matrix4x4 CameraUtility::GpuProjection(engine::Matrix4x4 projection, bool renderIntoTexture) {
    if (!engine::Current().device.hasReversedDepth) return projection;
    for (int column = 0; column < 4; ++column) {  // -1 … 1 becomes 1 … 0
        // Negating the second row turns the picture upside down for drawing into a texture.
        if (renderIntoTexture) projection.m[1][column] *= -1;
        // After the division by w, a depth z becomes (1 - z) / 2, so 0 ends up at 0.5. Row 3
        // itself stays unchanged.
        projection.m[2][column] = (projection.m[3][column] - projection.m[2][column]) * 0.5f;
    }
    return projection;
}
engine::Matrix4x4 CameraUtility::GetGpuVpMatrix(const Camera& camera, bool renderIntoTexture) {
    // Matrices apply from right to left: world to camera first, then projection.
    return GpuProjection(camera.Projection(), renderIntoTexture) * camera.WorldToCamera();
}
engine::Matrix4x4 CameraUtility::GetGpuInvVpMatrix(const Camera& camera, bool renderIntoTexture) {
    // The inverse of a product is the product of the inverses in reverse order, so this undoes
    // GetGpuVpMatrix for the same flag.
    return camera.WorldToCamera().Inverse() * GpuProjection(camera.Projection(), renderIntoTexture).Inverse();
}

}  // namespace QelEngine
