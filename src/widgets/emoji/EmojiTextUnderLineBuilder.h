// Draws the lines below underlined letters: one for each run of them and each line of the text.
#pragma once

#include "engine/TextGenerator.h"
#include "ui/graphics/VertexBuilder.h"

namespace EmojiTextSpace {

enum class LineMode : int32_t { Top, Middle, Under };

// How an emoji text draws what its letters don't tell.
struct EmojiTextLook {
    LineMode lineMode = LineMode::Under;
    float lineScale = 0.5f;  // thickness, of the height of a "_"
    float lineOffset = 0;
    float textOffect = 0, textOffect_line = 0;  // upward, of letters and of lines, in a text with emoji
};

class EmojiTextUnderLineBuilder {
public:
    EmojiTextUnderLineBuilder(const engine::TextGenerator& g, const engine::TextGenerationSettings& settings,
                              const EmojiTextLook& look, bool hasEmoji, VertexBuilder& mesh);

    // For every letter and emoji that shows, in the order of the text, before it is drawn. `run`: -1 when it
    // isn't underlined.
    void Next(int32_t run, int32_t place, const engine::TextGenerator::Quad& letter);
    void Finish() {
        if (curRun != -1) Next(-1, 0, {});
    }

private:
    void CreateLine();

    const engine::TextGenerator& generator;
    VertexBuilder& builder;
    const LineMode lineMode;
    const float unitsPerPixel;
    float offset, thickness = 0;  // in pixels
    bool isDrawn = false;         // a font without "_" has no lines

    int32_t curRun = -1, lastPlace = 0;
    Color32 color;      // that of the run's first letter
    engine::Rect area;  // of the letters so far: upper left corner, and size downward
};

}  // namespace EmojiTextSpace
