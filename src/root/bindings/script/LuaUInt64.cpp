#include "script/LuaUInt64.h"

#include "script/Binding.h"

void BindLuaUInt64(script::ClassTree& tree) {
    tree.Class<LuaUInt64>()
        .Fn<&LuaUInt64::RShift>("RShift")
        .Fn<&LuaUInt64::DAnd>("DAnd")
        .Fn<&LuaUInt64::FromString>("FromString")
        .Fn<&LuaUInt64::And>("And")
        .Typed<&LuaUInt64::ToString>("ToString")
        .Fn<&LuaUInt64::LongLongToLuaNumber>("LongLongToLuaNumber");
}
