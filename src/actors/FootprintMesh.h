// Prints on the ground, all in one mesh: a new one takes the place of the oldest. Every vertex knows when it
// expires, so that the shader alone lets the prints fade.
#pragma once

#include "engine/Material.h"
#include "engine/Renderer.h"

namespace Kestrel {

// What one kind of print looks like.
class Footprint final : public engine::Asset {
    TYPED(Footprint, engine::Asset, "Kestrel.Footprint")

    void Fields(engine::FieldVisitor& v) override;

    engine::Ref<engine::Material> material;
    engine::Vector2 uv1{0, 0}, uv2{1, 0}, uv3{0, 1}, uv4{1, 1};  // front left and right, back left and right
    engine::Vector2 size{0.15f, 0.5f};                           // across and along
    float duration = 5, fadeout = 1;                             // seconds
    float groundOffset = 0.02f;                                  // keeps it apart from the ground
};

class FootprintMesh final : public engine::Component {
    TYPED(FootprintMesh, engine::Component, "Kestrel.FootprintMesh")

    void Initialize(int32_t maxCount, const engine::Ref<engine::Material>& material);
    // Around a place on the ground, with the foot's directions. Nothing without a mesh to stand in.
    void AddFootprint(engine::Vector3 position, engine::Vector3 forward, engine::Vector3 right,
                      const Footprint& footprint);

private:
    engine::Ref<engine::Mesh> mesh;
    int32_t footprintIndex = 0, maxFootprints = 64;
};

}  // namespace Kestrel
