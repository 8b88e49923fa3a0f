/*
 * Visits the atlas entries and builds a sprite from the one with the requested name, searching
 * them in order.
 */
#include "engine/SpriteAtlas.h"

#include <algorithm>

#include "engine/FieldVisitor.h"

namespace engine {

void SpriteAtlas::Entry::Fields(FieldVisitor& v) {
    v("name", name);
    v("texture", texture);
    v("rect", rect);
    v("border", border);
    v("pivot", pivot);
}

void SpriteAtlas::Fields(FieldVisitor& v) { v("entries", entries); }

Ref<Sprite> SpriteAtlas::GetSprite(const std::string& spriteName) const {
    // Of several entries with the same name the first wins.
    auto found = std::find_if(entries.begin(), entries.end(),
                              [&](const Entry& entry) { return entry.name == spriteName; });
    if (found == entries.end()) return nullptr;
    auto sprite = CreateAsset<Sprite>(spriteName);
    // The sprite refers to the entry's texture; no pixels are cut out.
    sprite->texture = found->texture;
    sprite->rect = found->rect;
    sprite->border = found->border;
    sprite->pivot = found->pivot;
    return sprite;
}

}  // namespace engine
