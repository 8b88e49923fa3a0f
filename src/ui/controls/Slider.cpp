#include "ui/controls/Slider.h"

#include "engine/FieldVisitor.h"

void Slider::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("value", value);
}
