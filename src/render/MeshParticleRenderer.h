// A single mesh, animated like a particle by the renderer beside it.
#pragma once

#include "engine/Component.h"

namespace QelEngine {

class MeshParticleRenderer final : public engine::Component {
    TYPED(MeshParticleRenderer, engine::Component, "QelEngine.MeshParticleRenderer")

    void Fields(engine::FieldVisitor& v) override;

    bool isLoop = false;
};

}  // namespace QelEngine
