#include "actors/MainViewTest.h"

#include "engine/Camera.h"
#include "render/Cameras.h"
#include "render/WebGLBoundsCullings.h"

using namespace QelEngine;

static constexpr engine::Vector3 Reach{2, 2, 2};  // half the size of the box that stands for an actor

std::optional<bool> IsNearMainView(engine::Vector3 position) {
    const auto camera = Cameras::mainCamera();
    if (!camera || !camera->IsActiveAndEnabled()) return {};
    return CPUCullingUtility::TestPlanesAABB(CameraUtility::GetFrustumPlanes(*camera), position, Reach);
}
