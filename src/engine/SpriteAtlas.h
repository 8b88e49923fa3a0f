// Many small pictures packed into few textures.
#pragma once

#include <string>
#include <vector>

#include "engine/Texture.h"

namespace engine {

class SpriteAtlas final : public Asset {
    TYPED(SpriteAtlas, Asset, "Engine.SpriteAtlas")

    struct Entry {
        std::string name;
        Ref<Texture> texture;
        Rect rect;
        Vector4 border;
        Vector2 pivot{0.5f, 0.5f};
        void Fields(FieldVisitor& v);
    };

    void Fields(FieldVisitor& v) override;
    // A new sprite with each call, the caller's to destroy. Null for a name that isn't there.
    Ref<Sprite> GetSprite(const std::string& spriteName) const;

    std::vector<Entry> entries;
};

}  // namespace engine
