/*
 * Hands the text to the visitor after the base component's own fields.
 */
#include "ui/package/Text.h"

#include "engine/FieldVisitor.h"

void Text::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("text", text);
}
