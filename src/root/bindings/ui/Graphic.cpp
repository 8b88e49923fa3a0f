#include "ui/graphics/Graphic.h"

#include "script/Binding.h"
#include "ui/graphics/Image.h"
#include "ui/graphics/RawImage.h"
#include "ui/graphics/Shadow.h"
#include "ui/text/Text.h"

void BindGraphic(script::ClassTree& tree) {
    tree.Class<Graphic>().Var<&Graphic::material>("material").Fn<&Graphic::SetAllDirty>("SetAllDirty");
}
void BindImage(script::ClassTree& tree) {
    tree.Class<Image>().Var<&Image::sprite>("sprite").Fn<&Image::SetNativeSize>("SetNativeSize");
}
void BindRawImage(script::ClassTree& tree) {
    tree.Class<RawImage>().Var<&RawImage::texture>("texture").Fn<&RawImage::SetNativeSize>("SetNativeSize");
}
void BindText(script::ClassTree& tree) {
    tree.Class<Text>().Var<&Text::text>("text").Var<&Text::font>("font");
}

void BindShadow(script::ClassTree& tree) {
    tree.Class<Shadow>()
        .Var<&Shadow::effectColor>("effectColor")
        .Var<&Shadow::effectDistance>("effectDistance")
        .Var<&Shadow::useGraphicAlpha>("useGraphicAlpha");
}
void BindOutline(script::ClassTree& tree) { tree.Class<Outline>(); }
