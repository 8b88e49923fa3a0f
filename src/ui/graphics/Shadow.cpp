#include "ui/graphics/Shadow.h"

#include "engine/FieldVisitor.h"

void Shadow::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("effectColor", effectColor);
    v("effectDistance", effectDistance);
    v("useGraphicAlpha", useGraphicAlpha);
}
