/*
 * Hands the vertices to the text's own mesh, which knows the emoji quads; without an EmojiText
 * they stay untouched.
 */
#include "widgets/emoji/EmojiTextShadow.h"

#include "widgets/emoji/EmojiText.h"

namespace EmojiTextSpace {

bool EmojiTextShadow::Modify(std::vector<UIVertex>& verts) {
    const auto text = Get<EmojiText>();
    if (!text) return false;
    text->Mesh().ApplyShadow(verts, ToColor32(EffectColor()), EffectDistance(), UseGraphicAlpha());
    return true;
}

}  // namespace EmojiTextSpace
