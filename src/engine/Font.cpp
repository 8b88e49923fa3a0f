/*
 * Answers how large letters are from a loaded table, and keeps account of which ones the font's
 * picture holds. Lookups go through an index built on first use and dropped whenever the fields
 * are visited. Requests only book each new letter's area, enlarge the picture or empty it when it
 * is full, and then raise an event.
 */
#include "engine/Font.h"

#include <algorithm>

#include "engine/FieldVisitor.h"

namespace engine {

static constexpr int64_t MaxPictureSide = 4096;

void CharacterInfo::Fields(FieldVisitor& v) {
    v("index", index);
    v("advance", advance);
    v("minX", minX);
    v("maxX", maxX);
    v("minY", minY);
    v("maxY", maxY);
    v("uv", uv);
}

void Font::Fields(FieldVisitor& v) {
    v("material", material);
    v("fontSize", fontSize);
    v("ascent", ascent);
    v("lineHeight", lineHeight);
    v("characters", characters);
    // The visitor may have replaced the table, so the index goes and `Find` makes it anew.
    places.clear();
}

const CharacterInfo* Font::Find(char16_t letter) const {
    if (places.empty()) {
        // One slot even for an empty table, or each call would build the index again.
        places.resize(1);
        for (uint32_t i = 0; i < characters.size(); ++i) {
            const int32_t index = characters[i].index;
            if (index < 0 || index > 0xFFFF) continue;
            if (size_t(index) >= places.size()) places.resize(size_t(index) + 1);
            // Counted from 1, as 0 means unlisted; of duplicates the last one wins.
            places[size_t(index)] = i + 1;
        }
    }
    const uint32_t place = letter < places.size() ? places[letter] : 0;
    return place ? &characters[place - 1] : nullptr;
}

std::optional<CharacterInfo> Font::GetCharacterInfo(char16_t letter, float size) const {
    const CharacterInfo* listed = Find(letter);
    if (!listed) return std::nullopt;
    CharacterInfo info = *listed;
    for (float* measure : {&info.advance, &info.minX, &info.maxX, &info.minY, &info.maxY})
        *measure *= Scale(size);
    return info;
}

void Font::RequestCharacters(std::u16string_view letters, int32_t size, FontStyle style) {
    const int64_t area = int64_t(size) * size;
    bool isRebuilt = false;
    Letters* known = &drawn[{size, style}];
    for (char16_t letter : letters) {
        if (known->test(letter)) continue;
        // At size 32 a letter takes 1024 pixels, so 256 x 256 hold 64 and the 65th doubles the
        // side.
        while (drawnArea + area > pictureSide * pictureSide) {
            isRebuilt = true;
            if (pictureSide < MaxPictureSide) {
                pictureSide *= 2;
                continue;
            }
            // This destroys the set that `known` points to, so it is fetched again; the break lets
            // even an oversized letter end the loop.
            drawn.clear();
            drawnArea = 0;
            known = &drawn[{size, style}];
            break;
        }
        known->set(letter);
        drawnArea += area;
    }
    if (isRebuilt) textureRebuilt.Raise();
}

bool Font::HasDrawn(char16_t letter, int32_t size, FontStyle style) const {
    const auto found = drawn.find({size, style});
    return found != drawn.end() && found->second.test(letter);
}

Ref<Texture> Font::MainTexture() const {
    if (!material) return nullptr;
    const auto found = material->textures.find("_MainTex");
    return found != material->textures.end() ? found->second : nullptr;
}

}  // namespace engine
