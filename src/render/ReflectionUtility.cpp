/*
 * Computes the view and projection of a camera mirrored at a plane, and keeps such a pair set for
 * as long as a MirroredView lives. Mirrored draws must be issued within that lifetime, since its
 * destructor puts the camera's own matrices back.
 */
#include "render/ReflectionUtility.h"

#include "engine/CommandBuffer.h"
#include "engine/Engine.h"
#include "engine/Graphics.h"
#include "render/ShaderNames.h"

namespace QelEngine {

using engine::Matrix4x4;
using engine::Vector3;

// Expects a normal of length 1. For n = (0, 1, 0) and p = (0, 2, 0), d is 2 and the second row
// becomes (0, -1, 0, 4), so a point at height 5 lands at -1.
Matrix4x4 ReflectionUtility::CaculateReflectMatrix(Vector3 n, Vector3 p) {
    const float d = Dot(n, p);
    return {{{1 - 2 * n.x * n.x, -2 * n.x * n.y, -2 * n.x * n.z, 2 * d * n.x},
             {-2 * n.x * n.y, 1 - 2 * n.y * n.y, -2 * n.y * n.z, 2 * d * n.y},
             {-2 * n.x * n.z, -2 * n.y * n.z, 1 - 2 * n.z * n.z, 2 * d * n.z},
             {0, 0, 0, 1}}};
}

void ReflectionUtility::GetMatrixs(const engine::Camera& camera, Vector3 n, Vector3 p, float clipPlaneOffset,
                                   Matrix4x4& worldToCameraMatrix, Matrix4x4& projectionMatrix) {
    worldToCameraMatrix = camera.WorldToCamera() * CaculateReflectMatrix(n, p);
    // The offset shifts the plane along its normal: at height 2 with offset 0.1 the last term is
    // -2.1, which puts the clip plane at 2.1.
    const float plane[4] = {n.x, n.y, n.z, -Dot(n, p) - clipPlaneOffset};
    // A plane is carried into view space by the inverse transpose of the matrix that carries
    // points.
    const Matrix4x4 turn = worldToCameraMatrix.Inverse().Transposed();
    float seen[4];
    for (int row = 0; row < 4; ++row)
        seen[row] = turn.m[row][0] * plane[0] + turn.m[row][1] * plane[1] + turn.m[row][2] * plane[2] +
                    turn.m[row][3] * plane[3];
    projectionMatrix = camera.ObliqueProjection({seen[0], seen[1], seen[2], seen[3]});
}

MirroredView::MirroredView(const engine::Camera& c, const Matrix4x4& view, const Matrix4x4& projection)
    : camera(c),
      isOccluded(engine::Current().graphics->IsKeywordEnabled(ShaderKeywordStrings::ScreenSpaceOcclusion)) {
    Set(view, projection, true);
}
MirroredView::~MirroredView() { Set(camera.WorldToCamera(), camera.Projection(), false); }

void MirroredView::Set(const Matrix4x4& view, const Matrix4x4& projection, bool mirrored) const {
    engine::Commands commands("Reflection");
    commands->SetViewProjection(view, projection);
    // Mirroring reverses the winding of triangles, so without this the back faces would be drawn
    // in place of the front ones.
    commands->SetInvertCulling(mirrored);
    // Touched only if the keyword was on at construction; otherwise the destructor would switch on
    // what had been off.
    if (isOccluded) commands->SetKeyword(ShaderKeywordStrings::ScreenSpaceOcclusion, !mirrored);
}

}  // namespace QelEngine
