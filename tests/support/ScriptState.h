// A script state in an engine of its own, and a way to ask it.
#pragma once

#include <lua.hpp>
#include <memory>
#include <string>

#include "script/LuaState.h"
#include "support/TestEngine.h"

namespace test {

// The texts of the values that the code returns, or of its error without the traceback.
inline std::string Eval(lua_State* L, const std::string& code) {
    int top = lua_gettop(L);
    std::string text;
    if (luaL_loadstring(L, code.c_str()) || lua_pcall(L, 0, LUA_MULTRET, 0)) text = "error: ";
    for (int i = top + 1; i <= lua_gettop(L); ++i) {
        lua_getglobal(L, "tostring");
        lua_pushvalue(L, i);
        lua_call(L, 1, 1);
        text += (i > top + 1 ? "," : "") + std::string(lua_tostring(L, -1));
        lua_pop(L, 1);
    }
    lua_settop(L, top);
    return text.substr(0, text.find("\nstack traceback"));
}

class ScriptState {
public:
    ScriptState() : state(std::make_unique<LuaState>()) {}

    std::string Eval(const std::string& code) { return test::Eval(state->L, code); }

    TestEngine world;
    std::unique_ptr<LuaState> state;
};

}  // namespace test
