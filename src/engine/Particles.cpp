/*
 * Tells a visitor the authored fields of particle systems and their renderers, the base's first,
 * and starts a system on waking if it is set to play.
 */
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
    v("playOnAwake", playOnAwake);
    v("duration", duration);
    v("simulationSpeed", simulationSpeed);
    v("maxParticles", maxParticles);
    v("cullingMode", cullingMode);
    v("shape", shape);
}

void ParticleSystem::Awake() {
    // Play changes the state alone; the simulated time grows only through Simulate.
    if (playOnAwake) Play();
}

void ParticleRenderer::Fields(FieldVisitor& v) {
    Renderer::Fields(v);
    v("mesh", mesh);
    v("localBounds", localBounds);
}

}  // namespace engine
