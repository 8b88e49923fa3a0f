// Lays out a text, which draws the letters it needs into the font's picture.
#pragma once

#include <string>

#include "engine/Font.h"

namespace engine {

struct TextGenerationSettings {
    int32_t fontSize = 0;
};

class TextGenerator {
public:
    static void Populate(const std::u16string& text, const TextGenerationSettings& settings, Font& font) {
        for (char16_t letter : text) font.glyphs.emplace(letter, settings.fontSize);
    }
};

}  // namespace engine
