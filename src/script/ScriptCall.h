// Calls from the client into scripts. For .cpp files: it brings the whole script interface with it.
#pragma once

#include <lua.hpp>
#include <string>

#include "script/LuaState.h"
#include "script/Values.h"

namespace script {

// One protected call: construct, push the arguments, Run, read the results. Restores the stack at its end.
class ScriptCall {
public:
    // The function must be live in an open state.
    explicit ScriptCall(const ScriptRef& function)
        : state(*function.State()), L(state.running), top(lua_gettop(L)) {
        // Each call within a call takes from the machine's own stack, too.
        if (state.calls == DeepestCall || !lua_checkstack(L, 24)) throw ScriptError("stack overflow");
        ++state.calls;
        lua_pushcfunction(L, Traceback);
        state.Push(L, function);
    }
    ~ScriptCall() {
        lua_settop(L, top);
        --state.calls;
    }
    ScriptCall(const ScriptCall&) = delete;

    void Run() {
        int arguments = lua_gettop(L) - top - 2;
        if (lua_pcall(L, arguments, LUA_MULTRET, top + 1)) throw ScriptError(lua_tostring(L, -1));
    }
    int First() const { return top + 2; }  // where the results begin

    LuaState& state;
    lua_State* const L;

private:
    static constexpr int DeepestCall = 200;
    const int top;
};

// What a script function returned. Unlike in an argument numeric text serves as a number, but no number as
// text.
template <class R>
R ResultAt(lua_State* L, int index) {
    if constexpr (std::is_arithmetic_v<R> && !std::is_same_v<R, bool>) {
        if (!lua_isnumber(L, index)) Mismatch(L, index, "number");
        return Narrow<R>(lua_tonumber(L, index));
    } else {
        if constexpr (std::is_same_v<R, std::string> || std::is_same_v<R, std::optional<std::string>>)
            if (lua_type(L, index) == LUA_TNUMBER) Mismatch(L, index, "string");
        return Kind<R>::Get(L, index);
    }
}

// A missing function, or one of a closed state, does nothing and gives R{}. `self`, unless null, becomes the
// first argument.
template <class R, class... A>
R InvokeWith(const ScriptRef* self, const ScriptRef& function, const A&... arguments) {
    if (function.IsStateClosed() || !function) return R();
    if (function.IsReleased()) throw ScriptError("the script function has been disposed");
    ScriptCall call(function);
    if (self) call.state.Push(call.L, *self);
    (Kind<A>::Push(call.L, arguments), ...);
    call.Run();
    if constexpr (!std::is_void_v<R>) return ResultAt<R>(call.L, call.First());
}
template <class R = void, class... A>
R Invoke(const ScriptRef& function, const A&... arguments) {
    return InvokeWith<R>(nullptr, function, arguments...);
}

}  // namespace script
