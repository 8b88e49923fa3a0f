// A UI text.
#pragma once

#include <string>

#include "ui/graphics/MaskableGraphic.h"
#include "ui/text/FontData.h"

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
