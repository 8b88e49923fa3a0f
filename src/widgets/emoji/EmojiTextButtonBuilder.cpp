/*
 * Collects the areas of each link, one for each line that it runs over, and finds the link under a
 * point. An area's y is its upper edge, from which it reaches down by its height.
 */
#include "widgets/emoji/EmojiTextButtonBuilder.h"

#include <algorithm>

#include "widgets/emoji/EmojiTextUtil.h"

namespace EmojiTextSpace {

void EmojiTextButtonBuilder::AddButtonRect(int32_t buttonIndex, int32_t place, const engine::Rect& area,
                                           const engine::TextGenerator& generator) {
    // Written as a negation so that NaN is turned away along with zero and negative widths.
    if (!(area.width > 0)) return;
    auto button = std::ranges::find(buttonRects, buttonIndex, &Button::index);
    if (button == buttonRects.end()) button = buttonRects.insert(button, {buttonIndex, place, {}});
    const int32_t before = std::exchange(button->lastPlace, place);
    if (button->rects.empty() || !EmojiTextUtil::IsSameLine(generator, before, place)) {
        button->rects.push_back(area);
        return;
    }
    engine::Rect& last = button->rects.back();
    // Stretches the area to the new right edge, gap included: 5 wide at 10, joined by 6 wide at
    // 18, becomes 14 wide.
    last.width = area.x - last.x + area.width;
    if (area.height > last.height) {
        last.height = area.height;
        last.y = area.y;
    }
}

bool EmojiTextButtonBuilder::IsClickButton(float x, float y, float scaleX, float scaleY,
                                           int32_t& index) const {
    for (const Button& button : buttonRects)
        for (const engine::Rect& rect : button.rects) {
            // Areas grow around their centre: a scale of 1.5 on a width of 20 adds 5 on each side.
            const float growX = (scaleX - 1) * rect.width / 2, growY = (scaleY - 1) * rect.height / 2;
            if (x < rect.x - growX || x > rect.x + rect.width + growX) continue;
            if (y < rect.y - rect.height - growY || y > rect.y + growY) continue;
            index = button.index;
            return true;
        }
    index = -1;
    return false;
}

}  // namespace EmojiTextSpace
