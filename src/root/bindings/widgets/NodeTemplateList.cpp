/*
 * Binds the node template list and its elements for scripts.
 */
#include "widgets/NodeTemplateList.h"

#include "script/Binding.h"

using namespace Kestrel;

void BindNodeTemplateList(script::ClassTree& tree) {
    tree.Class<NodeTemplateList>()
        .Fn<&NodeTemplateList::OnGameStop>("OnGameStop")
        .Fn<&NodeTemplateList::ResetNode>("ResetNode")
        .Var<&NodeTemplateList::nodeList>("nodeList");
}
void BindNodeTemplateElement(script::ClassTree& tree) {
    // The field has a longer name because template is a keyword in C++; scripts use the short one.
    tree.Class<NodeTemplateElement>().Var<&NodeTemplateElement::templateObject>("template");
}
