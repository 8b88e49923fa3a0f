/*
 * Lets scripts swap strings for numeric ids and back, through the shared string pool.
 */
#include "delivery/StringPool.h"

#include "script/Binding.h"

using QelEngine::WebGL::StringPool;

void BindStringPool(script::ClassTree& tree) {
    tree.Class<StringPool>()
        .Fn<&StringPool::GetString>("GetString")
        .Fn<&StringPool::IdToLuaString>("IdToLuaString")
        .Fn<&StringPool::LuaStringToId>("LuaStringToId");
}
