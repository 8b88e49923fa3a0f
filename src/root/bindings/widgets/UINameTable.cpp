/*
 * Binds the table that finds widgets by name, and teaches the script layer to push its whole map
 * as a Lua table.
 */
#include "widgets/tables/UINameTable.h"

#include "script/Binding.h"

using Kestrel::UINameTable;

// A copy, which scripts read by key.
template <>
struct script::Kind<UINameTable::Widgets> {
    static void Push(lua_State* L, const UINameTable::Widgets& widgets) {
        lua_createtable(L, 0, int(widgets.size()));
        for (const auto& [name, widget] : widgets) {
            Kind<std::string>::Push(L, name);
            Kind<UINameTable::Widget>::Push(L, widget);
            // With key and value pushed, the table sits at -3. The call pops both, which leaves
            // the table on top for the next round.
            lua_rawset(L, -3);
        }
    }
};

void BindUINameTable(script::ClassTree& tree) {
    using T = UINameTable;
    tree.Class<T>()
        .Get<&T::Lookup>("Lookup")
        .Fn<&T::Find>("Find")
        .Fn<&T::Add>("Add")
        .Fn<&T::GetCount>("GetCount")
        .Fn<&T::GetBindPair2>("GetBindPair2");
}
