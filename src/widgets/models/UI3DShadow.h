// Gives a model in the UI its shadow, in the direction of the light below its object.
#pragma once

#include "render/ShadowProjector.h"

class UI3DShadow final : public engine::Component {
    TYPED(UI3DShadow, engine::Component, "UI3DShadow")

    void Awake() override;
    void SetTarget(const engine::Ref<engine::Transform>& target);

private:
    engine::Ref<QelEngine::ShadowProjector> shadowProjector;
};
