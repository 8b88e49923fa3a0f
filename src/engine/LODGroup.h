// Marks an object whose renderers show it in several levels of detail; while enabled, it chooses among them.
#pragma once

#include "engine/Component.h"

namespace engine {

class LODGroup final : public Component {
    TYPED(LODGroup, Component, "Engine.LODGroup")
};

}  // namespace engine
