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

}  // namespace QelEngine
