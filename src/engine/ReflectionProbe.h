// A place whose surroundings shiny things nearby reflect.
#pragma once

#include "engine/Component.h"
#include "engine/Texture.h"

namespace engine {

enum class ReflectionProbeMode : int32_t { Baked, Realtime, Custom };

class ReflectionProbe final : public Component {
    TYPED(ReflectionProbe, Component, "Engine.ReflectionProbe")

    void Fields(FieldVisitor& v) override;

    ReflectionProbeMode mode = ReflectionProbeMode::Baked;
    int32_t importance = 1;
    float intensity = 1;
    float blendDistance = 1;
    Vector3 size{10, 10, 10}, center;
    Ref<Texture> customBakedTexture;  // what it shows in the mode Custom
};

}  // namespace engine
