/*
 * Lays out one protected call on the running Lua stack: the traceback handler at top + 1, the
 * function at top + 2, then the arguments. Run replaces function and arguments with the results,
 * and the destructor drops everything above top.
 */
#include "script/ScriptCall.h"

namespace script {

constexpr int DeepestCall = 200;

bool ScriptCall::IsPossible(const ScriptRef& function) {
    if (function.IsStateClosed() || !function) return false;
    if (function.IsReleased()) throw ScriptError("the script function has been disposed");
    return true;
}

ScriptCall::ScriptCall(const ScriptRef& function, const ScriptRef* self)
    : state(*function.State()), L(state.running), top(lua_gettop(L)) {
    // Each call within a call takes from the machine's own stack, too.
    if (state.calls == DeepestCall || !lua_checkstack(L, 24)) throw ScriptError("stack overflow");
    // Counted only after the check, because a constructor that throws gets no destructor to count
    // down again.
    ++state.calls;
    lua_pushcfunction(L, Traceback);
    state.Push(L, function);
    if (self) state.Push(L, *self);
}

ScriptCall::~ScriptCall() {
    lua_settop(L, top);
    --state.calls;
}

void ScriptCall::Run() {
    // The 2 stands for handler and function: with top at 5 and three arguments the stack ends at
    // 10, and 10 - 5 - 2 = 3.
    int arguments = lua_gettop(L) - top - 2;
    if (lua_pcall(L, arguments, LUA_MULTRET, top + 1)) throw ScriptError(lua_tostring(L, -1));
}

}  // namespace script
