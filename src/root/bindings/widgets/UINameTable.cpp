#include "widgets/UINameTable.h"

#include "script/Binding.h"

void BindUINameTable(script::ClassTree& tree) {
    tree.Class<Kestrel::UINameTable>().Fn<&Kestrel::UINameTable::Find>("Find");
}
