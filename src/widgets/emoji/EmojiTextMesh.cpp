/*
 * Turns the generator's quads into the mesh and the link areas. Build walks them in the order of
 * the text and asks EmojiTextUtil by place what each one is; the underline builder hears of a
 * letter before it is drawn, and the numbers of emoji quads are noted as they are added.
 * ApplyShadow later leaves out the noted quads, so it has to get the vertices of the last build.
 * BuildPlain draws letters without any of this.
 */
#include "widgets/emoji/EmojiTextMesh.h"

#include <algorithm>

#include "base/Numbers.h"
#include "ui/graphics/StreamEffect.h"
#include "ui/text/LetterCorners.h"

namespace EmojiTextSpace {

using Letter = engine::TextGenerator::Quad;

// Keeps the neighbours in the texture out of an emoji: a 64th of its cell on each side.
static float Inset(const EmojiInfo& info) { return info.size_x * 0.03125f * 0.5f; }

void EmojiTextMesh::Build(const engine::TextGenerator& generator,
                          const engine::TextGenerationSettings& settings, int32_t handleID,
                          const EmojiTextLook& look, bool hasTexture, VertexBuilder& builder) {
    const std::vector<Letter>& letters = generator.Quads();
    const auto count = int32_t(letters.size());
    const bool hasEmoji = EmojiTextUtil::HasEmoji(handleID);
    unitsPerPixel = 1 / settings.scaleFactor;
    emojiOffset = hasEmoji ? look.textOffect : 0;
    buttonBuilder.Clear();
    emojiQuads.clear();
    EmojiTextUnderLineBuilder underLines(generator, settings, look, hasEmoji, builder);

    int32_t cells = 1;  // that one picture takes
    // A long emoji is drawn whole at its first cell: with 3 cells at place 10 the loop goes on at
    // 13.
    for (int32_t place = 0; place < count; place += cells) {
        cells = 1;
        if (!letters[size_t(place)].IsVisible()) continue;
        if (EmojiTextUtil::IsPlain(handleID, place)) {
            underLines.Finish();
            BuildLetter(letters[size_t(place)], false, builder);
            continue;
        }
        Letter letter = letters[size_t(place)];
        int32_t run = -1, button = -1;
        EmojiTextUtil::TryGetUnderLineIndex(handleID, place, run);
        // Emoji come without the underline layer and so with run -1: they end the line before
        // them, and letters behind them start a new one.
        underLines.Next(run, place, letter);
        EmojiInfo info;
        if (!EmojiTextUtil::TryGetEmojiInfo(handleID, place, info)) {
            BuildLetter(letter, EmojiTextUtil::IsFlash(handleID, place), builder);
        } else {
            // `letter` is a copy, so the generator keeps its colour. The quad goes in all the same
            // and still gets its number, which keeps it out of the shadow.
            if (!hasTexture) letter.color = {0, 0, 0, 0};
            if (info.IsLongEmoji()) {
                cells = std::min(info.emojiCount, count - place);  // the text may be cut off inside
                BuildLongEmoji(letter, info, cells, builder);
            } else {
                BuildEmoji(letter, info, builder);
            }
        }
        const Letter& last = letters[size_t(place + cells - 1)];
        if (EmojiTextUtil::TryGetButtonIndex(handleID, place, button))
            buttonBuilder.AddButtonRect(
                button, place,
                {letter.left * unitsPerPixel, letter.top * unitsPerPixel,
                 (last.right - letter.left) * unitsPerPixel, (letter.top - last.bottom) * unitsPerPixel},
                generator);
    }
    underLines.Finish();
}

void EmojiTextMesh::BuildPlain(const engine::TextGenerator& generator, float scaleFactor,
                               engine::Vector2 offset, VertexBuilder& builder) {
    // What an earlier Build left would otherwise still answer clicks and keep the shadow from
    // quads that are letters now.
    buttonBuilder.Clear();
    emojiQuads.clear();
    for (const Letter& letter : generator.Quads()) {
        const VertexBuilder::Corners corners = builder.AddUIVertexQuadPosColorUV0();
        SetLetterCorners(corners, letter, 1 / scaleFactor, offset.y);
        for (UIVertex& corner : corners) corner.position.x += offset.x;
    }
}

void EmojiTextMesh::BuildLetter(const Letter& letter, bool isFlash, VertexBuilder& builder) const {
    const VertexBuilder::Corners corners = builder.AddUIVertexQuadPosColorUV01();
    SetLetterCorners(corners, letter, unitsPerPixel, emojiOffset);
    if (!isFlash) return;
    for (UIVertex& corner : corners) corner.uv1 = {-1, -1, 0, 0};
}

void EmojiTextMesh::AddEmojiQuad(const VertexBuilder::Quad& corners, VertexBuilder& builder) {
    // Has to come before the quad is added: with 40 vertices in the mesh, four to a quad, the next
    // one is number 10. Quads go on at the end, so the numbers rise.
    emojiQuads.push_back(builder.CurrentVertCount() / 4);
    builder.AddUIVertexQuadPosColorUV01(corners);
}

void EmojiTextMesh::BuildEmoji(const Letter& letter, const EmojiInfo& info, VertexBuilder& builder) {
    UIVertex corners[4];
    SetLetterCorners(corners, letter, unitsPerPixel, emojiOffset);
    std::ranges::reverse(corners);  // from the bottom left, like a picture's
    const float left = info.x + Inset(info), right = info.x + info.size_x - Inset(info);
    const float bottom = info.y + Inset(info), top = info.y + info.size_y - Inset(info);
    corners[0].uv1 = {left, bottom, 0, 0};
    corners[1].uv1 = {right, bottom, 0, 0};
    corners[2].uv1 = {right, top, 0, 0};
    corners[3].uv1 = {left, top, 0, 0};
    AddEmojiQuad(corners, builder);
}

// Its cells stand side by side in the text. In the texture they go on at the left edge of the next row, where
// the right edge ends one.
void EmojiTextMesh::BuildLongEmoji(const Letter& letter, const EmojiInfo& info, int32_t count,
                                   VertexBuilder& builder) {
    const float cell = info.size_x, inset = Inset(info);
    // Zero would divide by zero below; written as a negation, the test turns away NaN too.
    if (!(cell > 0 && cell <= 1)) return;
    // The small addition saves a quotient just under a whole number: 2.9999 counts as 3 cells.
    auto cellsIn = [&](float length) { return base::TruncToInt(length / cell + 0.001f); };  // whole ones
    const float width = (letter.right - letter.left) * unitsPerPixel;
    const float top = letter.top * unitsPerPixel, bottom = letter.bottom * unitsPerPixel;
    float left = letter.left * unitsPerPixel;
    float x = info.x, y = info.y;
    // Cells left in the first row: with cells of 0.125 and x at 0.75 it is 8 - 6 = 2, so an emoji
    // of 5 cells gets one quad of 2 and, from x 0 of the next row, one of 3.
    int32_t room = cellsIn(1) - cellsIn(std::max(info.x, 0.0f));
    while (count > 0) {
        // At least 1, or a start at the right edge would leave the loop without an end.
        const int32_t now = std::clamp(room, 1, count);
        const float right = left + width * float(now);
        const float uvLeft = x + inset, uvRight = x + cell * float(now) - inset;
        const float uvTop = y + cell - inset, uvBottom = y + inset;
        const engine::Vector4 uv0{1, 1, 0, 0};
        AddEmojiQuad({{{left, top, 0}, letter.color, uv0, {uvLeft, uvTop, 0, 0}},
                      {{right, top, 0}, letter.color, uv0, {uvRight, uvTop, 0, 0}},
                      {{right, bottom, 0}, letter.color, uv0, {uvRight, uvBottom, 0, 0}},
                      {{left, bottom, 0}, letter.color, uv0, {uvLeft, uvBottom, 0, 0}}},
                     builder);
        count -= now;
        room = cellsIn(1);
        x = 0;
        y += cell;
        left = right;
    }
}

void EmojiTextMesh::ApplyShadow(std::vector<UIVertex>& verts, Color32 color, engine::Vector2 distance,
                                bool useGraphicAlpha) const {
    static constexpr size_t QuadSize = 6;  // two triangles
    // Taken before the loop, as copies are appended to the same vector while it runs.
    const size_t count = verts.size();
    verts.reserve(count * 2);
    auto toShadow = [&](UIVertex& vertex) {
        vertex.position.x += distance.x;
        vertex.position.y += distance.y;
        const uint8_t alpha = useGraphicAlpha ? MulAlpha(color.a, vertex.color.a) : color.a;
        vertex.color = {color.r, color.g, color.b, alpha};
    };
    // One pass is enough, as both the noted numbers and `first` rise. Emoji quad 10 starts at
    // vertex 60 here, where it started at 40 in the builder.
    auto emoji = emojiQuads.begin();
    for (size_t first = 0; first < count; first += QuadSize) {
        while (emoji != emojiQuads.end() && size_t(*emoji) * QuadSize < first) ++emoji;
        if (emoji != emojiQuads.end() && size_t(*emoji) * QuadSize == first) continue;
        AppendCopyPass(verts, first, std::min(first + QuadSize, count), toShadow);
    }
}

}  // namespace EmojiTextSpace
