// Typed callbacks and events as script values.
#pragma once

#include "script/DelegateFactory.h"

namespace script {

template <class D>
struct DelegateTraits;
template <class R, class... A, class Tag>
struct DelegateTraits<base::Delegate<R(A...), Tag>> {
    // There is one such object for each delegate type, so its address can stand for the type.
    static constexpr base::TypeInfo Info{Tag::Name, &ScriptCallback::Info};
};

template <class R, class... A, class Tag>
struct Kind<base::Delegate<R(A...), Tag>> {
    using D = base::Delegate<R(A...), Tag>;
    static constexpr const base::TypeInfo& Info = DelegateTraits<D>::Info;

    // Accepts nil, any function, or an instance whose type is exactly this one, compared by
    // address. A callback with the same signature but another Tag has its own Info and doesn't
    // fit.
    static bool Fits(lua_State* L, int i) {
        if (lua_isnil(L, i) || lua_isfunction(L, i)) return true;
        ScriptInstance* instance = InstanceAt(L, i);
        return instance && instance->Get() && &instance->Get()->Type() == &Info;
    }
    // Only the wrapping in D depends on the type; the factory handles plain targets and gets the
    // type as a value.
    static D Get(lua_State* L, int i) { return D(DelegateFactory::TargetsAt(L, i, Info)); }
    static void Push(lua_State* L, const D& value) { DelegateFactory::Push(L, Info, value.Targets()); }
};

// What reading an event gives, and what "+" and "-" make of it for the assignment back.
class EventObject final : public Combinable {
    TYPED(EventObject, Combinable, "EventObject")
    explicit EventObject(const base::TypeInfo& t) : type(t) {}

    std::shared_ptr<Combinable> Combine(lua_State* L, int other, bool add) const override;

    // Held by reference, so it must outlive the object, as the static Info of DelegateTraits does.
    const base::TypeInfo& type;  // of the callbacks
    base::DelegateTargets operand;
    int sign = 0;
};
void PushEvent(lua_State* L, const base::TypeInfo& type);
const EventObject& EventChangeAt(lua_State* L, int index, const base::TypeInfo& type);

}  // namespace script
