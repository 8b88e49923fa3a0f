// Root of a tree of UI graphics.
#pragma once

#include "engine/Camera.h"
#include "engine/Component.h"

class Canvas final : public engine::Component {
    TYPED(Canvas, engine::Component, "Engine.UI.Canvas")

    void Fields(engine::FieldVisitor& v) override;

    engine::Ref<engine::Camera> worldCamera;
    bool overrideSorting = false;
    int32_t sortingOrder = 0;
};
