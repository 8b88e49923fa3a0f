/*
 * Keeps all prints in one mesh with a fixed number of slots, used as a ring. Initialize must come
 * first: it finds or creates the mesh and sizes its arrays, and AddFootprint then overwrites one
 * slot, uploads the mesh and moves on.
 */
#include "actors/FootprintMesh.h"

#include <algorithm>

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"

namespace Kestrel {

using engine::Vector2;
using engine::Vector3;

void Footprint::Fields(engine::FieldVisitor& v) {
    v("material", material);
    v("uv1", uv1);
    v("uv2", uv2);
    v("uv3", uv3);
    v("uv4", uv4);
    v("size", size);
    v("duration", duration);
    v("fadeout", fadeout);
    v("groundOffset", groundOffset);
}

void FootprintMesh::Initialize(int32_t maxCount, const engine::Ref<engine::Material>& material) {
    maxFootprints = std::max(maxCount, 0);
    // A smaller ring may no longer hold the next slot: going from 64 to 32 at slot 40 starts again
    // at 0.
    if (footprintIndex >= maxFootprints) footprintIndex = 0;
    if (const auto renderer = Get<engine::Renderer>()) renderer->SetSharedMaterial(material);
    const auto filter = Get<engine::MeshFilter>();
    if (!mesh && filter) {
        if (!filter->SharedMesh()) filter->SetSharedMesh(engine::CreateAsset<engine::Mesh>());
        mesh = filter->SharedMesh();
        mesh->SetName("Footprints Mesh");
    }
    if (!mesh) return;
    const size_t corners = size_t(maxFootprints) * 4;
    mesh->vertices.assign(corners, {});
    mesh->normals.assign(corners, {});
    mesh->uv.assign(corners, {});
    mesh->uv2.assign(corners, {});
    mesh->triangles.assign(size_t(maxFootprints) * 6, 0);  // these draw nothing
}

void FootprintMesh::AddFootprint(Vector3 position, Vector3 forward, Vector3 right,
                                 const Footprint& footprint) {
    if (!mesh || maxFootprints == 0) return;
    const Vector3 center = position + Vector3{0, footprint.groundOffset, 0};
    // Halves, as the corners lie on both sides of the center: a size of 0.15 by 0.5 reaches 0.075
    // sideways and 0.25 ahead and behind.
    const Vector3 along = forward * (footprint.size.y / 2), across = right * (footprint.size.x / 2);
    const Vector3 corners[] = {center + along - across, center + along + across, center - along - across,
                               center - along + across};
    const Vector2 uvs[] = {footprint.uv1, footprint.uv2, footprint.uv3, footprint.uv4};
    const engine::Time& time = engine::Current().time;
    // A print made 12 seconds into the scene with a duration of 5 carries 17, and beside it the
    // length of its fade.
    const Vector2 expiry{float(time.scaled - time.sceneStart) + footprint.duration, footprint.fadeout};

    const int32_t first = footprintIndex * 4;
    for (int32_t i = 0; i < 4; ++i) {
        const size_t at = size_t(first + i);
        mesh->vertices[at] = corners[i];
        mesh->normals[at] = {0, 1, 0};
        mesh->uv[at] = uvs[i];
        mesh->uv2[at] = expiry;
    }
    // Both triangles share the diagonal from front right to back left and wind the same way, so
    // they face the same side. Slot 2 uses vertices 8 to 11 and indices 12 to 17.
    const int32_t triangles[] = {first, first + 1, first + 2, first + 2, first + 1, first + 3};
    std::ranges::copy(triangles, mesh->triangles.begin() + footprintIndex * 6);
    mesh->Upload();
    footprintIndex = (footprintIndex + 1) % maxFootprints;
}

}  // namespace Kestrel
