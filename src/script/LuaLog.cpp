/*
 * Turns the arguments of a script's log call into one line and hands it to the engine's log. Print
 * is instantiated once for each engine log function, and PrintVariable writes a single value,
 * calling itself for the keys and values of tables. For example, the arguments "a" and {5} give a,
 * four spaces, then {1 = 5}.
 */
#include "script/LuaLog.h"

#include <fmt/format.h>

#include <lua.hpp>

#include "engine/Log.h"
#include "script/DelegateFactory.h"
#include "script/LuaState.h"

constexpr int DeepestTable = 3;

static std::string PrintVariable(lua_State* L, int index, int depth) {
    switch (lua_type(L, index)) {
        case LUA_TSTRING:
        case LUA_TNUMBER: {
            lua_pushvalue(L, index);  // converted in a copy, or a walk over the table would lose its key
            size_t length;
            const char* text = lua_tolstring(L, -1, &length);
            std::string result(text, length);
            lua_pop(L, 1);
            return result;
        }
        case LUA_TNIL:
            return "nil";
        case LUA_TBOOLEAN:
            return lua_toboolean(L, index) ? "true" : "false";
        case LUA_TTABLE:
            break;
        default: {
            auto address = reinterpret_cast<uintptr_t>(lua_topointer(L, index));
            // A light userdata that holds null has no address and is written as nil.
            return address ? fmt::format("{}:0x{:X}", luaL_typename(L, index), address) : "nil";
        }
    }
    // Arguments have depth 0, so four levels, 0 to 3, are written out. This limit also ends the
    // walk through a table that contains itself.
    if (depth > DeepestTable) return "{...}";
    if (!lua_checkstack(L, 8)) throw ScriptError("stack overflow");
    std::string text = "{";
    // An absolute index, because a relative one would shift as the key and value are pushed.
    int table = lua_gettop(L) + 1;
    lua_pushvalue(L, index);
    // The key lies at table + 1 and the value at table + 2. Popping only the value leaves the key
    // that lua_next needs to go on.
    for (lua_pushnil(L); lua_next(L, table); lua_pop(L, 1)) {
        if (text.size() > 1) text += ", ";
        text += PrintVariable(L, table + 1, depth + 1) + " = " + PrintVariable(L, table + 2, depth + 1);
    }
    lua_pop(L, 1);
    return text + "}";
}

template <auto Write>
static int Print(lua_State* L) {
    return script::Protect(L, [L] {
        std::string text;
        for (int i = 1, count = lua_gettop(L); i <= count; ++i)
            text += (i > 1 ? "    " : "") + PrintVariable(L, i, 0);
        Write(text);
        return 0;
    });
}

void LuaLog::OpenLibs(LuaState& state) {
    static constexpr luaL_Reg Functions[] = {{"print_log", Print<&engine::LogInfo>},
                                             {"print_warning", Print<&engine::LogWarning>},
                                             {"print_error", Print<&engine::LogError>},
                                             {"console_error", Print<&engine::LogError>},
                                             {"c_print", Print<&engine::LogInfo>}};
    for (const luaL_Reg& function : Functions) {
        lua_pushcfunction(state.L, function.func);
        lua_setglobal(state.L, function.name);
    }
}
