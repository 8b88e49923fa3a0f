// The callback types that script functions can be turned into.
#pragma once

#include <map>

#include "script/Values.h"

namespace script {

// A script value that "+" and "-" join with a function or another value.
class Combinable : public base::Typed {
    TYPED(Combinable, base::Typed, "Combinable")
    virtual std::shared_ptr<Combinable> Combine(lua_State* L, int other, bool add) const = 0;
};

class ScriptCallback : public Combinable {
    TYPED(ScriptCallback, Combinable, "Callback")
};

// Runs a body that may throw inside a C function of the scripts: an exception becomes a script error, raised
// when no C++ object lives any more. Never `catch (...)`: the machine's own errors pass as exceptions, too.
template <class Body>
int Protect(lua_State* L, Body body) {
    try {
        return body();
    } catch (const std::exception& e) {
        lua_pushstring(L, e.what());
    }
    return lua_error(L);
}

}  // namespace script

class DelegateFactory {
public:
    // A callback of a type known only at run time.
    using DelegateCreate = std::shared_ptr<script::ScriptCallback> (*)(const ScriptRef& function,
                                                                       const ScriptRef& self, bool withSelf);

    static void Init() { Register(); }  // once for every new state
    static void Register();
    static void Require(const base::TypeInfo& type);  // throws "Delegate {0} not register"
    static std::shared_ptr<script::ScriptCallback> CreateDelegate(const base::TypeInfo& type,
                                                                  const ScriptRef& function,
                                                                  const ScriptRef& self = {},
                                                                  bool withSelf = false);
    // The scripts' own constructor of callbacks, into the open module: (function) or (function, self).
    static void AddConstructor(LuaState& state, const base::TypeInfo& type, std::string_view name);

    static std::map<const base::TypeInfo*, DelegateCreate> dict;
};
