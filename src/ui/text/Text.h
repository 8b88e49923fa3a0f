// A UI text.
#pragma once

#include <string>

#include "ui/graphics/Graphic.h"
#include "ui/text/FontData.h"

class Text : public Graphic {
    TYPED(Text, Graphic, "Engine.UI.Text")

    void Fields(engine::FieldVisitor& v) override;
    const engine::Ref<engine::Font>& UsedFont() const { return font ? font : FontData::DefaultFont(); }

    std::string text;
    engine::Ref<engine::Font> font;
};
