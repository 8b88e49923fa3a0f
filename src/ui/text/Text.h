// A UI text, and the font that texts without one of their own are drawn with.
#pragma once

#include <string>

#include "engine/Font.h"
#include "ui/graphics/MaskableGraphic.h"

class FontData {
public:
    static const engine::Ref<engine::Font>& DefaultFont();
    static void SetDefaultFont(const engine::Ref<engine::Font>& font);  // the texts that use it change
};

class Text : public MaskableGraphic {
    TYPED(Text, MaskableGraphic, "Engine.UI.Text")

    Text() { meshKind = UIMeshKind::Text; }
    void Fields(engine::FieldVisitor& v) override;
    const engine::Ref<engine::Font>& UsedFont() const { return font ? font : FontData::DefaultFont(); }

    const std::string& GetText();
    virtual void SetText(const std::string& value);
    const engine::Ref<engine::Font>& Font();
    void SetFont(const engine::Ref<engine::Font>& value);

private:
    std::string text;
    engine::Ref<engine::Font> font;
};
