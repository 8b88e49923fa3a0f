#include "render/MeshParticleRenderer.h"

#include "engine/FieldVisitor.h"

namespace QelEngine {

void MeshParticleRenderer::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("isLoop", isLoop);
}

}  // namespace QelEngine
