#include "engine/Particles.h"

#include "script/Binding.h"

void BindParticleSystem(script::ClassTree& tree) {
    tree.Class<engine::ParticleSystem>().Var<&engine::ParticleSystem::loop>("loop");
}
void BindParticleRenderer(script::ClassTree& tree) {
    tree.Class<engine::ParticleRenderer>().Var<&engine::ParticleRenderer::mesh>("mesh");
}
