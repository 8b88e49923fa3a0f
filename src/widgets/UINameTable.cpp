/*
 * Answers searches for a panel's widgets by name, from a map that the first search fills out of
 * the listed pairs.
 */
#include "widgets/UINameTable.h"

#include "engine/FieldVisitor.h"

namespace Kestrel {

void UINameTable::BindPair::Fields(engine::FieldVisitor& v) {
    v("Name", Name);
    v("Widget", Widget);
}

void UINameTable::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("binds", binds);
}

engine::Ref<engine::SceneObject> UINameTable::Find(const std::string& name) {
    // A filled map doesn't see later changes to `binds`. Of two pairs with the same name, emplace
    // keeps the first.
    if (lookup.empty())
        for (const BindPair& pair : binds) lookup.emplace(pair.Name, pair.Widget);
    auto found = lookup.find(name);
    return found == lookup.end() ? nullptr : found->second;
}

}  // namespace Kestrel
