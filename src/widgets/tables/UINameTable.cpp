/*
 * Keeps the widgets twice, in a list for access by index and in a map for access by name, which
 * Add extends together.
 */
#include "widgets/tables/UINameTable.h"

#include <stdexcept>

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

const UINameTable::Widgets& UINameTable::Lookup() {
    // Of two pairs with the same name emplace keeps the first: Find returns that one, while the
    // list still shows both.
    if (lookup.empty())
        for (const BindPair& pair : binds) lookup.emplace(pair.Name, pair.Widget);
    return lookup;
}
UINameTable::Widget UINameTable::Find(const std::string& name) {
    const auto found = Lookup().find(name);
    return found == lookup.end() ? nullptr : found->second;
}
bool UINameTable::Add(const std::string& name, const Widget& widget) {
    // Lookup must fill the map before the new entry goes in; a map that is no longer empty would
    // never take in the authored pairs.
    if (Lookup().contains(name)) return false;
    lookup.emplace(name, widget);
    binds.push_back({name, widget});
    return true;
}

const UINameTable::BindPair& UINameTable::GetBindPair(int32_t index) const {
    if (index < 0 || index >= GetCount()) throw std::out_of_range("index out of range");
    return binds[size_t(index)];
}
void UINameTable::GetBindPair2(int32_t index, std::string& name, Widget& widget) const {
    const BindPair& pair = GetBindPair(index);
    name = pair.Name;
    widget = pair.Widget;
}

}  // namespace Kestrel
