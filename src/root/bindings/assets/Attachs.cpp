/*
 * Exposes the attachments that load pictures into images. ImageAttach can load a sprite by id or
 * through LoadSprite and can be cleared, while RawImageAttach offers loading by id alone.
 */
#include "assets/ImageAttach.h"
#include "assets/RawImageAttach.h"
#include "render/MainCameraCullUI.h"
#include "script/Binding.h"

using namespace QelEngine::WebGL;

void BindImageAttach(script::ClassTree& tree) {
    tree.Class<ImageAttach>()
        .Fn<&ImageAttach::Clear>("Clear")
        .Fn<&ImageAttach::LoadSpriteInId>("LoadSpriteInId")
        .Fn<&ImageAttach::LoadSprite>("LoadSprite");
}
void BindRawImageAttach(script::ClassTree& tree) {
    tree.Class<RawImageAttach>().Fn<&RawImageAttach::LoadTextureInId>("LoadTextureInId");
}
// Registered without members, so this adds the type to the tree but binds no calls or fields.
void BindMainCameraCullUI(script::ClassTree& tree) { tree.Class<MainCameraCullUI>(); }
