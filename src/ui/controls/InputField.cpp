#include "ui/controls/InputField.h"

#include "engine/FieldVisitor.h"

void InputField::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("text", text);
}
