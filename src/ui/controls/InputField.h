// A line of text that the user can edit.
#pragma once

#include <string>

#include "ui/controls/Selectable.h"

class InputField : public Selectable {
    TYPED(InputField, Selectable, "Engine.UI.InputField")

    void Fields(engine::FieldVisitor& v) override;

    std::string text;
};
