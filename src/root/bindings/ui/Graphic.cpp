/*
 * Binds the drawable UI classes for scripts: the graphic base, images, and the shadow and outline
 * effects. State that has accessors is bound as a getter and setter pair, so a script's write runs
 * the setter instead of storing into a field. Some members come from other classes and are only
 * listed under the class they are called on.
 */
#include "ui/graphics/Graphic.h"

#include "script/Binding.h"
#include "ui/UIStartup.h"
#include "ui/graphics/Image.h"
#include "ui/graphics/QelGraphic.h"
#include "ui/graphics/RawImage.h"
#include "ui/graphics/Shadow.h"
#include "widgets/controls/ControlExtensions.h"

void BindGraphic(script::ClassTree& tree) {
    using G = Graphic;
    // createOverrideCanvasCallback belongs to UIStartup but is registered here, so scripts reach
    // it through Graphic. SetAllDirty is wrapped in a lambda that takes the graphic alone, which
    // fixes the signature scripts call.
    tree.Class<G>()
        .Property<&G::Material, &G::SetMaterial>("material")
        .Property<&G::Color, &G::SetColor>("color")
        .Property<&G::IsRaycastTarget, &G::SetRaycastTarget>("raycastTarget")
        .Fn<&G::ChangeUseOverrideCanvas>("ChangeUseOverrideCanvas")
        .Fn<&G::GetOverrideGraphic>("GetOverrideGraphic")
        .Var<&UIStartup::createOverrideCanvasCallback>("createOverrideCanvasCallback")
        .Fn<[](G& graphic) { graphic.SetAllDirty(); }>("SetAllDirty");
}
void BindMaskableGraphic(script::ClassTree& tree) { tree.Class<MaskableGraphic>(); }
void BindMeshEffect(script::ClassTree& tree) { tree.Class<MeshEffect>(); }
void BindQelGraphic(script::ClassTree& tree) { tree.Class<QelGraphic>(); }
void BindImage(script::ClassTree& tree) {
    tree.Class<Image>()
        .Property<&Image::Sprite, &Image::SetSprite>("sprite")
        .Property<&Image::FillAmount, &Image::SetFillAmount>("fillAmount")
        .Fn<&Image::SetNativeSize>("SetNativeSize");
}
void BindRawImage(script::ClassTree& tree) {
    tree.Class<RawImage>()
        .Property<&RawImage::Texture, &RawImage::SetTexture>("texture")
        .Fn<&RawImage::SetNativeSize>("SetNativeSize");
}
void BindShadow(script::ClassTree& tree) {
    // The two Do functions come from ShadowExtensions, not from Shadow, and are listed here so
    // that scripts call them like its own members.
    tree.Class<Shadow>()
        .Property<&Shadow::EffectColor, &Shadow::SetEffectColor>("effectColor")
        .Property<&Shadow::EffectDistance, &Shadow::SetEffectDistance>("effectDistance")
        .Property<&Shadow::UseGraphicAlpha, &Shadow::SetUseGraphicAlpha>("useGraphicAlpha")
        .Fn<&ShadowExtensions::DoEffectDistance>("DoEffectDistance")
        .Fn<&ShadowExtensions::DoEffectColor>("DoEffectColor");
}
void BindOutline(script::ClassTree& tree) { tree.Class<Outline>(); }
