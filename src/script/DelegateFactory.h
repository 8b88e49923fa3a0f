// The callback types that script functions can be turned into, known by their run-time types.
#pragma once

#include <map>

#include "base/Delegate.h"
#include "script/Values.h"

namespace script {

// A script value that "+" and "-" join with a function or another value.
class Combinable : public base::Typed {
    TYPED(Combinable, base::Typed, "Combinable")
    virtual std::shared_ptr<Combinable> Combine(lua_State* L, int other, bool add) const = 0;
};

// A callback of any type in the scripts' hands.
class ScriptCallback final : public Combinable {
public:
    static constexpr base::TypeInfo Info{"Callback", &Combinable::Info};

    ScriptCallback(const base::TypeInfo& t, base::DelegateTargets all) : targets(std::move(all)), type(t) {}
    const base::TypeInfo& Type() const override { return type; }
    std::shared_ptr<Combinable> Combine(lua_State* L, int other, bool add) const override;

    const base::DelegateTargets targets;

private:
    const base::TypeInfo& type;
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
    struct CallbackType {
        using Make = std::shared_ptr<base::DelegateTarget> (*)(const ScriptRef& function,
                                                               const ScriptRef& self, bool withSelf);
        Make make;
        // Stands for a missing function: one value for all states, does nothing, returns the neutral result.
        std::shared_ptr<script::ScriptCallback> nothing;
    };

    static void Init() { Register(); }  // once for every new state
    static void Register();             // all types
    static void Add(const base::TypeInfo& type, CallbackType::Make make);

    // The same function, with the same self, gives the same target while somebody holds it. Throws "Delegate
    // {0} not register".
    static std::shared_ptr<script::ScriptCallback> CreateDelegate(const base::TypeInfo& type,
                                                                  const ScriptRef& function,
                                                                  const ScriptRef& self = {},
                                                                  bool withSelf = false);
    // What a script passes for a callback: nil means none.
    static base::DelegateTargets TargetsAt(lua_State* L, int index, const base::TypeInfo& type);
    static void Push(lua_State* L, const base::TypeInfo& type, const base::DelegateTargets& targets);
    // The scripts' own constructor of callbacks, into the open module: (function) or (function, self).
    static void AddConstructor(LuaState& state, const base::TypeInfo& type, std::string_view name);

    static std::map<const base::TypeInfo*, CallbackType> dict;
};
