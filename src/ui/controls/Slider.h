// A bar whose value runs from 0 to 1.
#pragma once

#include "ui/controls/Selectable.h"

class Slider final : public Selectable {
    TYPED(Slider, Selectable, "Engine.UI.Slider")

    void Fields(engine::FieldVisitor& v) override;

    float value = 0;
};
