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
    // False for a missing function or one of a closed state, which do nothing; throws for a disposed one.
    static bool IsPossible(const ScriptRef& function);

    // The function must be live in an open state. `self`, unless null, becomes the first argument.
    explicit ScriptCall(const ScriptRef& function, const ScriptRef* self = nullptr);
    ~ScriptCall();
    ScriptCall(const ScriptCall&) = delete;

    void Run();
    int First() const { return top + 2; }  // where the results begin

    LuaState& state;
    lua_State* const L;

private:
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

// A missing function, or one of a closed state, does nothing and gives R{}.
template <class R, class... A>
R InvokeWith(const ScriptRef* self, const ScriptRef& function, const A&... arguments) {
    if (!ScriptCall::IsPossible(function)) return R();
    ScriptCall call(function, self);
    (Kind<A>::Push(call.L, arguments), ...);
    call.Run();
    if constexpr (!std::is_void_v<R>) return ResultAt<R>(call.L, call.First());
}
template <class R = void, class... A>
R Invoke(const ScriptRef& function, const A&... arguments) {
    return InvokeWith<R>(nullptr, function, arguments...);
}

}  // namespace script
