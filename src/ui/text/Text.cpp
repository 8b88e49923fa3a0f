#include "ui/text/Text.h"

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"

static engine::Ref<engine::Font> defaultFont;

const engine::Ref<engine::Font>& FontData::DefaultFont() { return defaultFont; }

void FontData::SetDefaultFont(const engine::Ref<engine::Font>& font) {
    defaultFont = font;
    for (const auto& root : engine::Current().Roots())
        for (const auto& text : root->GetInChildren<Text>())
            if (!text->Font()) text->SetAllDirty();
}

void Text::Fields(engine::FieldVisitor& v) {
    MaskableGraphic::Fields(v);
    v("text", text);
    v("font", font);
}

const std::string& Text::GetText() {
    TryReadData();
    return text;
}
void Text::SetText(const std::string& value) {
    TryReadData();
    if (text == value) return;
    text = value;
    SetVerticesDirty(GraphicDirtyType::text);
    SetLayoutDirty();
}
const engine::Ref<engine::Font>& Text::Font() {
    TryReadData();
    return font;
}
void Text::SetFont(const engine::Ref<engine::Font>& value) {
    TryReadData();
    if (font == value) return;
    font = value;
    SetAllDirty(GraphicDirtyType::fontData);
}
