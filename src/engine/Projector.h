// Holds how a picture is thrown onto the scene; whoever draws it reads the values.
#pragma once

#include "engine/Component.h"

namespace engine {

class Material;

class Projector final : public Component {
    TYPED(Projector, Component, "Engine.Projector")

    void Fields(FieldVisitor& v) override;

    bool orthographic = false;
    float orthographicSize = 10;
    float aspectRatio = 1;
    float fieldOfView = 60;
    float nearClipPlane = 0.1f, farClipPlane = 100;
    Ref<Material> material;
    int32_t ignoreLayers = 0;
};

}  // namespace engine
