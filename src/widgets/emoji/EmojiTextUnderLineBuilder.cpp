/*
 * Gathers underlined letters into one area for as long as run and text line stay the same, and
 * draws its quad once either changes. A line is therefore drawn only after its last letter, and
 * Finish has to come at the end or the last one is lost.
 */
#include "widgets/emoji/EmojiTextUnderLineBuilder.h"

#include "widgets/emoji/EmojiTextUtil.h"

namespace EmojiTextSpace {

EmojiTextUnderLineBuilder::EmojiTextUnderLineBuilder(const engine::TextGenerator& g,
                                                     const engine::TextGenerationSettings& settings,
                                                     const EmojiTextLook& look, bool hasEmoji,
                                                     VertexBuilder& mesh)
    : generator(g),
      builder(mesh),
      lineMode(look.lineMode),
      unitsPerPixel(1 / settings.scaleFactor),
      offset(look.lineOffset + (hasEmoji ? look.textOffect_line : 0)) {
    if (const auto line = settings.font->GetCharacterInfo(u'_', float(settings.fontSize))) {
        thickness = look.lineScale * (line->maxY - line->minY);
        isDrawn = true;
    }
}

void EmojiTextUnderLineBuilder::Next(int32_t run, int32_t place, const engine::TextGenerator::Quad& letter) {
    if (run == -1 && curRun == -1) return;
    const engine::Rect box{letter.left, letter.top, letter.right - letter.left, letter.top - letter.bottom};
    const bool isSameRun = run == curRun;
    if (isSameRun && EmojiTextUtil::IsSameLine(generator, lastPlace, place)) {
        area.width = box.x + box.width - area.x;
        // A taller letter sets the top and height anew; lower ones leave the area as it is.
        if (box.height > area.height) {
            area.height = box.height;
            area.y = box.y;
        }
    } else {
        if (curRun != -1) CreateLine();
        area = box;
    }
    // A run that goes on in the next line of the text keeps its colour, whatever its letters there
    // have.
    if (!isSameRun) color = letter.color;
    curRun = run;
    lastPlace = place;
}

void EmojiTextUnderLineBuilder::CreateLine() {
    if (!isDrawn) return;
    // With the top at 20 and a height of 16, Under starts the line at 4, Middle at 12 and Top at
    // 20, before offset and scale.
    const float down = lineMode == LineMode::Under ? 1 : lineMode == LineMode::Middle ? 0.5f : 0;
    const float top = (area.y - down * area.height + offset) * unitsPerPixel;
    const float bottom = top - thickness * unitsPerPixel;
    const float left = area.x * unitsPerPixel, right = (area.x + area.width) * unitsPerPixel;
    builder.AddUIVertexQuadPosColorUV01({{{left, top, 0}, color, {}, {}},
                                         {{right, top, 0}, color, {}, {}},
                                         {{right, bottom, 0}, color, {}, {}},
                                         {{left, bottom, 0}, color, {}, {}}});
}

}  // namespace EmojiTextSpace
