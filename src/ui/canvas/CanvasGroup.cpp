#include "ui/canvas/CanvasGroup.h"

#include "engine/FieldVisitor.h"

void CanvasGroup::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("alpha", alpha);
}
