// How a text is set: its font, size, place and what happens where it doesn't fit.
#pragma once

#include "engine/TextGenerator.h"

struct FontData {
    void Fields(engine::FieldVisitor& v);
    // For the generator; its colour and pivot are the text's.
    engine::TextGenerationSettings GetGenerationSettings(engine::Vector2 extents, float pixelsPerUnit) const;

    // For texts without a font of their own; those that use it change.
    static const engine::Ref<engine::Font>& DefaultFont();
    static void SetDefaultFont(const engine::Ref<engine::Font>& font);

    engine::Ref<engine::Font> font;
    int32_t fontSize = 14;
    engine::FontStyle fontStyle = engine::FontStyle::Normal;
    float lineSpacing = 1;
    engine::TextAnchor alignment = engine::TextAnchor::UpperLeft;
    bool richText = true;
    bool bestFit = false;
    int32_t minSize = 10, maxSize = 40;
    engine::HorizontalWrapMode horizontalOverflow = engine::HorizontalWrapMode::Wrap;
    engine::VerticalWrapMode verticalOverflow = engine::VerticalWrapMode::Truncate;
};
