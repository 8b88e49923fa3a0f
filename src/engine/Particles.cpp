#include "engine/Particles.h"

#include "engine/FieldVisitor.h"

namespace engine {

void ParticleSystem::Shape::Fields(FieldVisitor& v) {
    v("enabled", enabled);
    v("mesh", mesh);
}

void ParticleSystem::Fields(FieldVisitor& v) {
    Component::Fields(v);
    v("loop", loop);
    v("shape", shape);
}

void ParticleRenderer::Fields(FieldVisitor& v) {
    Renderer::Fields(v);
    v("mesh", mesh);
}

}  // namespace engine
