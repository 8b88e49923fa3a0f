#include "ui/graphics/Graphic.h"

#include "engine/FieldVisitor.h"
#include "engine/SceneObject.h"

void Graphic::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("material", material);
}

void Graphic::SetSize(float width, float height) {
    auto* place = dynamic_cast<engine::RectTransform*>(&Transform());
    if (!place) return;
    place->anchorMax = place->anchorMin;
    place->sizeDelta = {width, height};
}
