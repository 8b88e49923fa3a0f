// Greys all graphics of an object and below it by one shared material.
#pragma once

#include "engine/Component.h"
#include "engine/Material.h"

class K2Grey final : public engine::Component {
    TYPED(K2Grey, engine::Component, "K2Grey")

    void SetPercent(float percent, const engine::Ref<engine::Material>& mt);  // from 0 to 1
};
