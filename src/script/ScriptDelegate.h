// Script functions as typed callbacks, and callbacks and events as script values.
#pragma once

#include "base/Delegate.h"
#include "script/DelegateFactory.h"
#include "script/ScriptCall.h"

namespace script {

template <class D>
struct DelegateTraits;
template <class R, class... A, class Tag>
struct DelegateTraits<base::Delegate<R(A...), Tag>> {
    static constexpr base::TypeInfo Info{Tag::Name, &ScriptCallback::Info};

    // Calls straight back into the scripts.
    class Target final : public base::Delegate<R(A...), Tag>::Target {
    public:
        Target(ScriptRef f, ScriptRef s, bool w) : function(std::move(f)), self(std::move(s)), withSelf(w) {}

        R Call(A... arguments) override {
            return InvokeWith<R>(withSelf ? &self : nullptr, function, arguments...);
        }
        bool Same(const base::DelegateTarget& other) const override {
            auto* script = dynamic_cast<const Target*>(&other);
            return this == &other ||
                   (script && !function.IsReleased() && function == script->function && self == script->self);
        }
        bool Gone() const override { return function.IsStateClosed(); }

    private:
        ScriptRef function, self;
        const bool withSelf;
    };
};

// A callback held by the scripts.
template <class D>
class DelegateValue final : public ScriptCallback {
public:
    explicit DelegateValue(D d) : value(std::move(d)) {}
    const base::TypeInfo& Type() const override { return DelegateTraits<D>::Info; }
    std::shared_ptr<Combinable> Combine(lua_State* L, int other, bool add) const override;
    D value;
};

template <class D>
std::shared_ptr<ScriptCallback> ToScriptValue(const D& value) {
    static const auto nothing = std::make_shared<DelegateValue<D>>(D::Nothing());  // one script value, too
    if (value == D::Nothing()) return nothing;
    return value ? std::make_shared<DelegateValue<D>>(value) : nullptr;
}

// The same function, with the same self, gives the same target while somebody holds it.
template <class D>
D MakeDelegate(const ScriptRef& function, const ScriptRef& self, bool withSelf) {
    using Target = typename DelegateTraits<D>::Target;
    DelegateFactory::Require(DelegateTraits<D>::Info);
    if (function.IsReleased() || function.IsStateClosed()) return D::Nothing();
    std::weak_ptr<void>& known = function.State()->KnownCallback(
        {&DelegateTraits<D>::Info, function.Id(), withSelf ? self.Id() : 0, withSelf});
    auto target = std::static_pointer_cast<Target>(known.lock());
    if (!target) known = target = std::make_shared<Target>(function, self, withSelf);
    return D(std::shared_ptr<typename D::Target>(target));
}

template <class R, class... A, class Tag>
struct Kind<base::Delegate<R(A...), Tag>> {
    using D = base::Delegate<R(A...), Tag>;
    static bool Fits(lua_State* L, int i) {
        if (lua_isnil(L, i) || lua_isfunction(L, i)) return true;
        ScriptInstance* instance = InstanceAt(L, i);
        return instance && instance->Get() && &instance->Get()->Type() == &DelegateTraits<D>::Info;
    }
    static D Get(lua_State* L, int i) {
        if (lua_isnil(L, i) || lua_isfunction(L, i))
            return MakeDelegate<D>(LuaState::From(L).Reference(L, i), {}, false);
        if (!Fits(L, i)) Mismatch(L, i, DelegateTraits<D>::Info.fullName);
        return static_cast<DelegateValue<D>*>(InstanceAt(L, i)->Get())->value;
    }
    static void Push(lua_State* L, const D& value) {
        LuaState::From(L).Push(L, ScriptObject{{}, ToScriptValue(value)});
    }
};

template <class D>
std::shared_ptr<Combinable> DelegateValue<D>::Combine(lua_State* L, int other, bool add) const {
    D operand = Kind<D>::Get(L, other);
    return ToScriptValue(add ? value + operand : value - operand);
}

// What reading an event gives, and what "+" and "-" make of it for the assignment back.
template <class D>
class EventObject final : public Combinable {
public:
    static constexpr base::TypeInfo Info{"EventObject", &Combinable::Info};
    const base::TypeInfo& Type() const override { return Info; }
    std::shared_ptr<Combinable> Combine(lua_State* L, int other, bool add) const override {
        auto change = std::make_shared<EventObject>();
        change->operand = Kind<D>::Get(L, other);
        change->sign = add ? 1 : -1;
        return change;
    }
    void ApplyTo(base::Event<D>& event) const {
        if (sign > 0) event += operand;
        if (sign < 0) event -= operand;
    }

private:
    D operand;
    int sign = 0;
};

}  // namespace script
