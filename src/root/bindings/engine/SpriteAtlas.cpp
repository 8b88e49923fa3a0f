#include "engine/SpriteAtlas.h"

#include "script/Binding.h"

void BindSpriteAtlas(script::ClassTree& tree) {
    tree.Class<engine::SpriteAtlas>().Fn<&engine::SpriteAtlas::GetSprite>("GetSprite");
}
