/*
 * Lets scripts read the fill percentage of a circular image.
 */
#include "script/Binding.h"
#include "widgets/images/CircleImage.h"

void BindCircleImage(script::ClassTree& tree) {
    tree.Class<Kestrel::CircleImage>().Get<&Kestrel::CircleImage::FillPercent>("FillPercent");
}
