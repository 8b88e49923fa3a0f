// Where the links of an emoji text can be touched: one rectangle for each line that a link runs over.
#pragma once

#include <vector>

#include "engine/TextGenerator.h"

namespace EmojiTextSpace {

class EmojiTextButtonBuilder {
public:
    void Clear() { buttonRects.clear(); }
    // In the order of the text. `area`: its upper left corner and its size, downward.
    void AddButtonRect(int32_t buttonIndex, int32_t place, const engine::Rect& area,
                       const engine::TextGenerator& generator);
    // The first one hit; areas grow by the scale around their middle.
    bool IsClickButton(float x, float y, float scaleX, float scaleY, int32_t& index) const;

private:
    struct Button {
        int32_t index;
        int32_t lastPlace;  // in the text
        std::vector<engine::Rect> rects;
    };
    std::vector<Button> buttonRects;
};

}  // namespace EmojiTextSpace
