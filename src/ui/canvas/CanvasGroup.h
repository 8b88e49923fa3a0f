// Fades all graphics of its object and below.
#pragma once

#include "engine/Component.h"

class CanvasGroup final : public engine::Component {
    TYPED(CanvasGroup, engine::Component, "Engine.UI.CanvasGroup")

    void Fields(engine::FieldVisitor& v) override;

    float alpha = 1;
};
