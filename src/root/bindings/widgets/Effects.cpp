/*
 * Binds the grey and gradient effects for scripts. Colours and the grey scale are properties, so
 * writes run the setters, while K2Grey takes its percentage through a function call.
 */
#include "script/Binding.h"
#include "widgets/effects/K2Grey.h"
#include "widgets/effects/UIGradient.h"
#include "widgets/effects/UIGrayscale.h"

void BindK2Grey(script::ClassTree& tree) { tree.Class<K2Grey>().Fn<&K2Grey::SetPercent>("SetPercent"); }
void BindUIGradient(script::ClassTree& tree) {
    using G = UIGradient;
    tree.Class<G>().Property<&G::Color1, &G::SetColor1>("Color1").Property<&G::Color2, &G::SetColor2>(
        "Color2");
}
void BindUIGrayscale(script::ClassTree& tree) {
    tree.Class<UIGrayscale>().Property<&UIGrayscale::GrayScale, &UIGrayscale::SetGrayScale>("GrayScale");
}
