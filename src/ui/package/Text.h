// A UI text.
#pragma once

#include <string>

#include "engine/Component.h"

// Holds the string alone: nothing here draws or lays it out.
class Text : public engine::Component {
    TYPED(Text, engine::Component, "Engine.UI.Text")

    void Fields(engine::FieldVisitor& v) override;

    std::string text;
};
