// A bar whose value runs from 0 to 1.
#pragma once

#include "engine/Component.h"

class Slider final : public engine::Component {
    TYPED(Slider, engine::Component, "Engine.UI.Slider")

    void Fields(engine::FieldVisitor& v) override;

    float value = 0;
};
