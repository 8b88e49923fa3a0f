#include "engine/SpriteAtlas.h"

#include "root/bindings/Bindings.h"
#include "script/Binding.h"

void BindSpriteAtlas(script::ClassTree& tree) {
    tree.Class<engine::SpriteAtlas>().Fn<&engine::SpriteAtlas::GetSprite>("GetSprite");
}
