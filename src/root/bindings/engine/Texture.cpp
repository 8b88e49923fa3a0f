#include "engine/Texture.h"

#include "script/Binding.h"

using engine::Texture;

void BindTexture(script::ClassTree& tree) {
    tree.Class<Texture>().Get<&Texture::width>("width").Get<&Texture::height>("height");
}
void BindRenderTexture(script::ClassTree& tree) { tree.Class<engine::RenderTexture>(); }
void BindSprite(script::ClassTree& tree) {
    tree.Class<engine::Sprite>().Get<&engine::Sprite::texture>("texture");
}
