// What an emoji text draws: its letters, emoji in place of the letters that hold their room, and lines.
#pragma once

#include "widgets/emoji/EmojiTextButtonBuilder.h"
#include "widgets/emoji/EmojiTextUnderLineBuilder.h"
#include "widgets/emoji/EmojiTextUtil.h"

namespace EmojiTextSpace {

// Letters take their picture from the font by uv0, emoji theirs from the emoji texture by uv1. Letters that
// flash have a uv1 of (-1, -1).
class EmojiTextMesh {
public:
    // From what the generator made of the handle's text with these settings. Emoji are transparent without
    // their texture.
    void Build(const engine::TextGenerator& generator, const engine::TextGenerationSettings& settings,
               int32_t handleID, const EmojiTextLook& look, bool hasTexture, VertexBuilder& builder);
    // Only letters, moved by so much: neither emoji nor links, lines and flashes.
    void BuildPlain(const engine::TextGenerator& generator, float scaleFactor, engine::Vector2 offset,
                    VertexBuilder& builder);
    // On the mesh's triangles: every letter gets a copy below it, emoji don't.
    void ApplyShadow(std::vector<UIVertex>& verts, Color32 color, engine::Vector2 distance,
                     bool useGraphicAlpha) const;

    EmojiTextButtonBuilder buttonBuilder;

private:
    void BuildLetter(const engine::TextGenerator::Quad& letter, bool isFlash, VertexBuilder& builder) const;
    void BuildEmoji(const engine::TextGenerator::Quad& letter, const EmojiInfo& info, VertexBuilder& builder);
    void BuildLongEmoji(const engine::TextGenerator::Quad& letter, const EmojiInfo& info, int32_t count,
                        VertexBuilder& builder);
    void AddEmojiQuad(const VertexBuilder::Quad& corners, VertexBuilder& builder);

    float unitsPerPixel = 1, emojiOffset = 0;
    std::vector<int32_t> emojiQuads;  // their numbers in the mesh, rising
};

}  // namespace EmojiTextSpace
