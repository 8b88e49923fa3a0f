/*
 * Registers three interface components for scripts. The two image ones offer their loading methods
 * by name, while MainCameraCullUI is registered with no members of its own, so scripts can name
 * the type.
 */
#include "assets/ImageAttach.h"
#include "assets/MainCameraCullUI.h"
#include "assets/RawImageAttach.h"
#include "script/Binding.h"
#include "script/bindings/Bindings.h"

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
void BindMainCameraCullUI(script::ClassTree& tree) { tree.Class<MainCameraCullUI>(); }
