// How large the letters of a font are, and which of them its picture holds so far. They have no shapes here.
#pragma once

#include <bitset>
#include <map>
#include <optional>
#include <string_view>
#include <utility>
#include <vector>

#include "base/Delegate.h"
#include "engine/Asset.h"
#include "engine/Material.h"

namespace engine {

enum class FontStyle : int32_t { Normal, Bold, Italic, BoldAndItalic };

// One letter: its box, measured from the pen's place on the line upward, and how far the pen goes on.
struct CharacterInfo {
    void Fields(FieldVisitor& v);

    int32_t index = 0;  // the letter, a UTF-16 unit
    float advance = 0;
    float minX = 0, maxX = 0, minY = 0, maxY = 0;
    Rect uv;  // its part of the font's texture, from 0 to 1
};

class Font final : public Asset {
    TYPED(Font, Asset, "Engine.Font")

    void Fields(FieldVisitor& v) override;

    // Only what the table lists; at the font's own size, or at another one.
    const CharacterInfo* Find(char16_t letter) const;
    std::optional<CharacterInfo> GetCharacterInfo(char16_t letter, float size) const;

    // Draws letters into the font's picture, each once.
    void RequestCharacters(std::u16string_view letters, int32_t size, FontStyle style);
    bool HasDrawn(char16_t letter, int32_t size, FontStyle style = FontStyle::Normal) const;
    Ref<Texture> MainTexture() const;  // its material's

    float Scale(float size) const { return size / (fontSize > 0 ? fontSize : 1); }

    Ref<Material> material;  // with the letters as its texture
    // All measures hold for letters of this size.
    float fontSize = 10;
    float ascent = 8;       // of a line, above its letters' feet
    float lineHeight = 10;  // from line to line

    // The picture was full and was made anew: its letters may lie elsewhere, or have to be asked for again.
    base::Event<base::Delegate<void()>> textureRebuilt;

private:
    using Letters = std::bitset<0x10000>;

    std::vector<CharacterInfo> characters;
    mutable std::vector<uint32_t> places;  // by letter: its place among `characters` + 1; made on first use
    std::map<std::pair<int32_t, FontStyle>, Letters> drawn;
    int64_t pictureSide = 256, drawnArea = 0;  // in pixels
};

}  // namespace engine
