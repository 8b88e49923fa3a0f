// A place whose surroundings shiny things nearby reflect.
#pragma once

#include "engine/Component.h"
#include "engine/Texture.h"

namespace engine {

class ReflectionProbe final : public Component {
    TYPED(ReflectionProbe, Component, "Engine.ReflectionProbe")

    Ref<Texture> customBakedTexture;
};

}  // namespace engine
