// The tags inside a text that change how its letters look: <b>, <i>, <size=20>, <color=#ff0000>,
// <material=1>.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/Color32.h"

namespace engine {

struct RichTag {
    enum class Kind { Bold, Italic, Size, Color, Material, Count };

    size_t first = 0, end = 0;  // its place in the text, with its brackets
    Kind kind = Kind::Bold;
    bool isClosing = false;
    float size = 0;
    Color32 color;
};

// In the order of the text, properly nested. A tag that is unknown, or has no partner, is an ordinary part of
// the text and isn't among them.
void FindRichTags(std::u16string_view text, std::vector<RichTag>& tags);

}  // namespace engine
