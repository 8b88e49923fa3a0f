// Particle systems: what the client sets of them.
#pragma once

#include "engine/Renderer.h"

namespace engine {

class ParticleSystem final : public Component {
    TYPED(ParticleSystem, Component, "Engine.ParticleSystem")

    struct Shape {  // where the particles come from
        bool enabled = true;
        Ref<Mesh> mesh;
        void Fields(FieldVisitor& v);
    };

    void Fields(FieldVisitor& v) override;

    bool loop = true;
    Shape shape;
};

// Draws the particles of the system beside it.
class ParticleRenderer final : public Renderer {
    TYPED(ParticleRenderer, Renderer, "Engine.ParticleRenderer")

    void Fields(FieldVisitor& v) override;

    Ref<Mesh> mesh;
};

}  // namespace engine
