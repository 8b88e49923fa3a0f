#include "ui/canvas/Canvas.h"

#include "engine/FieldVisitor.h"

void Canvas::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("worldCamera", worldCamera);
    v("overrideSorting", overrideSorting);
    v("sortingOrder", sortingOrder);
}
