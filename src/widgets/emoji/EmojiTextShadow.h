// The shadow of an emoji text's letters. Emoji have none.
#pragma once

#include "ui/graphics/Shadow.h"

namespace EmojiTextSpace {

class EmojiTextShadow final : public Shadow {
    TYPED(EmojiTextShadow, Shadow, "EmojiTextSpace.EmojiTextShadow")

    bool Modify(std::vector<UIVertex>& verts) override;

protected:
    void ReadData(UIData&) override {}  // its colour is its own
};

}  // namespace EmojiTextSpace
