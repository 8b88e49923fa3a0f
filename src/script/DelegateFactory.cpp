/*
 * Turns script functions into typed callbacks and hands callbacks back to scripts as values they
 * can join with + and -. Add fills a table, shared by all states, with a maker for each type;
 * CreateDelegate looks the type up there and wraps the resulting target in a ScriptCallback.
 * TargetsAt reads a callback argument from the stack, and Push goes the other way. A type must
 * therefore be added before a function can be converted to it.
 */
#include "script/DelegateFactory.h"

#include "base/Format.h"
#include "script/ScriptDelegate.h"

std::map<const base::TypeInfo*, DelegateFactory::CallbackType> DelegateFactory::dict;

namespace script {

// Leaves this value unchanged and returns a new one, or null when no target remains.
std::shared_ptr<Combinable> ScriptCallback::Combine(lua_State* L, int other, bool add) const {
    base::DelegateTargets operand = DelegateFactory::TargetsAt(L, other, type);
    base::DelegateTargets all = add ? Join(targets, operand) : Without(targets, operand);
    return all ? std::make_shared<ScriptCallback>(type, std::move(all)) : nullptr;
}

// Changes no event by itself: it records the operand and a sign, 1 for + and -1 for -, which
// EventChangeAt later hands to native code.
std::shared_ptr<Combinable> EventObject::Combine(lua_State* L, int other, bool add) const {
    auto change = std::make_shared<EventObject>(type);
    change->operand = DelegateFactory::TargetsAt(L, other, type);
    change->sign = add ? 1 : -1;
    return change;
}

void PushEvent(lua_State* L, const base::TypeInfo& type) {
    LuaState::From(L).Push(L, ScriptObject{{}, std::make_shared<EventObject>(type)});
}

const EventObject& EventChangeAt(lua_State* L, int index, const base::TypeInfo& type) {
    auto* change = ObjectAt<EventObject>(L, index);
    if (!change || &change->type != &type) Mismatch(L, index, EventObject::Info.fullName);
    return *change;
}

}  // namespace script

void DelegateFactory::Add(const base::TypeInfo& type, CallbackType::Make make) {
    auto nothing = std::make_shared<script::ScriptCallback>(type, base::OneTarget(make({}, {}, false)));
    // try_emplace keeps the first entry when a type is added again, so `nothing` stays the same
    // object, on which the comparison in Push relies.
    dict.try_emplace(&type, CallbackType{make, std::move(nothing)});
}

std::shared_ptr<script::ScriptCallback> DelegateFactory::CreateDelegate(const base::TypeInfo& type,
                                                                        const ScriptRef& function,
                                                                        const ScriptRef& self,
                                                                        bool withSelf) {
    auto known = dict.find(&type);
    if (known == dict.end()) throw ScriptError(base::Format("Delegate {0} not register", type.fullName));
    if (function.IsReleased() || function.IsStateClosed()) return known->second.nothing;
    // The slot is weak, so remembering a callback doesn't keep its target alive. withSelf is part
    // of the key, so that a nil self and no self remain different callbacks.
    std::weak_ptr<void>& shared =
        function.State()->KnownCallback({&type, function.Id(), withSelf ? self.Id() : 0, withSelf});
    auto target = std::static_pointer_cast<base::DelegateTarget>(shared.lock());
    if (!target) shared = target = known->second.make(function, self, withSelf);
    return std::make_shared<script::ScriptCallback>(type, base::OneTarget(std::move(target)));
}

base::DelegateTargets DelegateFactory::TargetsAt(lua_State* L, int index, const base::TypeInfo& type) {
    if (lua_isnil(L, index)) return nullptr;
    if (lua_isfunction(L, index)) return CreateDelegate(type, LuaState::From(L).Reference(L, index))->targets;
    ScriptInstance* instance = InstanceAt(L, index);
    base::Typed* value = instance ? instance->Get() : nullptr;
    // The type must match exactly: a Callback is refused where an EventAction is wanted, though
    // both are void().
    if (!value || &value->Type() != &type) script::Mismatch(L, index, type.fullName);
    return static_cast<script::ScriptCallback*>(value)->targets;
}

void DelegateFactory::Push(lua_State* L, const base::TypeInfo& type, const base::DelegateTargets& targets) {
    std::shared_ptr<script::ScriptCallback> value;
    if (auto known = dict.find(&type); known != dict.end() && targets == known->second.nothing->targets)
        value = known->second.nothing;
    else if (targets)
        value = std::make_shared<script::ScriptCallback>(type, targets);
    LuaState::From(L).Push(L, ScriptObject{{}, std::move(value)});
}

static int Construct(lua_State* L) {
    return script::Protect(L, [L] {
        if (!lua_isfunction(L, 1) && !lua_isnil(L, 1)) script::Mismatch(L, 1, "function");
        // Counts arguments instead of testing for nil, so (f, nil) binds a nil self while (f)
        // binds none.
        bool withSelf = lua_gettop(L) > 1;
        if (withSelf && !lua_istable(L, 2) && !lua_isnil(L, 2)) script::Mismatch(L, 2, "table");
        const auto& bound = *static_cast<const ScriptMember*>(lua_touserdata(L, lua_upvalueindex(1)));
        const auto& type = *static_cast<const base::TypeInfo*>(bound.member);
        LuaState& state = *bound.state;
        ScriptRef self = withSelf ? state.Reference(L, 2) : ScriptRef();
        auto callback = DelegateFactory::CreateDelegate(type, state.Reference(L, 1), self, withSelf);
        state.Push(L, ScriptObject{{}, callback});
        return 1;
    });
}

void DelegateFactory::AddConstructor(LuaState& state, const base::TypeInfo& type, std::string_view name) {
    // Bind stores the type as an untyped pointer, which Construct casts back to TypeInfo; nothing
    // else may be bound to Construct.
    state.RegFunction(name, &Construct, state.Bind(&type, "", name));
}
