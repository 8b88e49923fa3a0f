// A line of text that the user can edit.
#pragma once

#include <string>

#include "engine/Component.h"

class InputField : public engine::Component {
    TYPED(InputField, engine::Component, "Engine.UI.InputField")

    void Fields(engine::FieldVisitor& v) override;

    std::string text;
};
