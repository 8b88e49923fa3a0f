// A UI text, and the font that texts without one of their own are drawn with.
#pragma once

#include <string>

#include "engine/Font.h"
#include "ui/graphics/Graphic.h"

class FontData {
public:
    static const engine::Ref<engine::Font>& DefaultFont();
    static void SetDefaultFont(const engine::Ref<engine::Font>& font);  // the texts that use it change
};

class Text : public Graphic {
    TYPED(Text, Graphic, "Engine.UI.Text")

    void Fields(engine::FieldVisitor& v) override;
    const engine::Ref<engine::Font>& UsedFont() const { return font ? font : FontData::DefaultFont(); }

    std::string text;
    engine::Ref<engine::Font> font;
};
