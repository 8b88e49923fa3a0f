// Marks a text field that opens a mini-game host's own keyboard.
#pragma once

#include "engine/SceneObject.h"
#include "ui/controls/InputField.h"

class WxInputField final : public engine::Component {
    TYPED(WxInputField, engine::Component, "WxInputField")

    void OnEnable() override { input = Get<InputField>(); }

    engine::Ref<InputField> input;
};
