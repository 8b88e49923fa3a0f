/*
 * Names the stored sizes to the visitor, where size[0] holds the widths and size[1] the heights,
 * along with the ignore flag and the priority.
 */
#include "ui/layout/LayoutElement.h"

#include "engine/FieldVisitor.h"

void LayoutElement::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("ignoreLayout", ignoreLayout);
    v("minWidth", size[0].min);
    v("minHeight", size[1].min);
    v("preferredWidth", size[0].preferred);
    v("preferredHeight", size[1].preferred);
    v("flexibleWidth", size[0].flexible);
    v("flexibleHeight", size[1].flexible);
    v("layoutPriority", layoutPriority);
}
