// The view of a camera mirrored at a plane.
#pragma once

#include "engine/Camera.h"

namespace QelEngine {

class ReflectionUtility {
public:
    static engine::Matrix4x4 CaculateReflectMatrix(engine::Vector3 normal, engine::Vector3 positionWS);
    // What lies behind the plane, moved by the offset along its normal, isn't drawn.
    static void GetMatrixs(const engine::Camera& camera, engine::Vector3 normal, engine::Vector3 positionWS,
                           float clipPlaneOffset, engine::Matrix4x4& worldToCameraMatrix,
                           engine::Matrix4x4& projectionMatrix);
};

// What is drawn meanwhile is seen in the mirror. Occlusion is that of the camera's own picture, and is off.
class MirroredView {
public:
    MirroredView(const engine::Camera& camera, const engine::Matrix4x4& view,
                 const engine::Matrix4x4& projection);
    ~MirroredView();
    MirroredView(const MirroredView&) = delete;
    MirroredView& operator=(const MirroredView&) = delete;

private:
    void Set(const engine::Matrix4x4& view, const engine::Matrix4x4& projection, bool mirrored) const;

    const engine::Camera& camera;
    const bool isOccluded;
};

}  // namespace QelEngine
