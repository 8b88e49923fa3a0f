#include "script/DelegateFactory.h"

#include "base/Format.h"
#include "engine/AsyncOperation.h"
#include "script/CallbackTypes.h"
#include "script/ScriptDelegate.h"
#include "ui/PointerEventData.h"

std::map<const base::TypeInfo*, DelegateFactory::DelegateCreate> DelegateFactory::dict;

template <class D>
static std::shared_ptr<script::ScriptCallback> Create(const ScriptRef& function, const ScriptRef& self,
                                                      bool withSelf) {
    return script::ToScriptValue(script::MakeDelegate<D>(function, self, withSelf));
}

template <class... D>
static void RegisterAll(TypeList<D...>) {
    DelegateFactory::dict = {{&script::DelegateTraits<D>::Info, &Create<D>}...};
}

void DelegateFactory::Register() { RegisterAll(CallbackTypes{}); }

void DelegateFactory::Require(const base::TypeInfo& type) {
    if (!dict.contains(&type)) throw ScriptError(base::Format("Delegate {0} not register", type.fullName));
}

std::shared_ptr<script::ScriptCallback> DelegateFactory::CreateDelegate(const base::TypeInfo& type,
                                                                        const ScriptRef& function,
                                                                        const ScriptRef& self,
                                                                        bool withSelf) {
    Require(type);
    return dict[&type](function, self, withSelf);
}

static int Construct(lua_State* L) {
    return script::Protect(L, [L] {
        if (!lua_isfunction(L, 1) && !lua_isnil(L, 1)) script::Mismatch(L, 1, "function");
        bool withSelf = lua_gettop(L) > 1;
        if (withSelf && !lua_istable(L, 2) && !lua_isnil(L, 2)) script::Mismatch(L, 2, "table");
        const auto& bound = *static_cast<const BoundMember*>(lua_touserdata(L, lua_upvalueindex(1)));
        const auto& type = *static_cast<const base::TypeInfo*>(bound.member);
        LuaState& state = *bound.state;
        ScriptRef self = withSelf ? state.Reference(L, 2) : ScriptRef();
        auto callback = DelegateFactory::CreateDelegate(type, state.Reference(L, 1), self, withSelf);
        state.Push(L, ScriptObject{{}, callback});
        return 1;
    });
}

void DelegateFactory::AddConstructor(LuaState& state, const base::TypeInfo& type, std::string_view name) {
    state.RegFunction(name, &Construct, state.Bind(&type, "", name));
}
