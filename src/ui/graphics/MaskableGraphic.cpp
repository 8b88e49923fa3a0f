/*
 * Adds the two masking switches to the fields that Graphic visits.
 */
#include "ui/graphics/MaskableGraphic.h"

#include "engine/FieldVisitor.h"

void MaskableGraphic::Fields(engine::FieldVisitor& v) {
    Graphic::Fields(v);
    v("maskable", m_Maskable);
    v("maskStencilable", m_MaskStencilable);
}
