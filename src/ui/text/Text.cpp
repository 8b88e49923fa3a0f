#include "ui/text/Text.h"

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"

static engine::Ref<engine::Font> defaultFont;

const engine::Ref<engine::Font>& FontData::DefaultFont() { return defaultFont; }

void FontData::SetDefaultFont(const engine::Ref<engine::Font>& font) {
    defaultFont = font;
    for (const auto& root : engine::Current().Roots())
        for (const auto& text : root->GetInChildren<Text>())
            if (!text->font) text->SetAllDirty();
}

void Text::Fields(engine::FieldVisitor& v) {
    Graphic::Fields(v);
    v("text", text);
    v("font", font);
}
