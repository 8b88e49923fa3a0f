/*
 * Lets scripts refresh an accordion element through its Refresh method.
 */
#include "script/Binding.h"
#include "widgets/layout/Accordion.h"

void BindAccordionElement(script::ClassTree& tree) {
    using E = Kestrel::AccordionElement;
    tree.Class<E>().Fn<&E::Refresh>("Refresh");
}
