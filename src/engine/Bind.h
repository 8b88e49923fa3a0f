// A member function of an engine object as a delegate: `Bind<&T::OnX>(ref)`.
#pragma once

#include "base/Delegate.h"
#include "engine/Object.h"

namespace engine {

// Equal by function and object; skipped once the object is gone.
template <auto Member, class T>
class BoundMember {
public:
    explicit BoundMember(Ref<T> o) : object(std::move(o)) {}

    // The target delegate chooses R, A and Tag, so one bound member converts to different delegate
    // types. Each conversion makes a new Target, which is why equality can't rest on its address.
    template <class R, class... A, class Tag>
    operator base::Delegate<R(A...), Tag>() const {
        using D = base::Delegate<R(A...), Tag>;
        struct Target final : D::Target {
            Ref<T> object;
            explicit Target(Ref<T> o) : object(std::move(o)) {}
            R Call(A... args) override {
                // R(…) converts the member's result and drops it where R is void. A call after the
                // object is gone yields a value-initialised R, such as 0 or false.
                if (T* at = object.Get()) return R((at->*Member)(std::forward<A>(args)...));
                return R();
            }
            bool Same(const base::DelegateTarget& other) const override {
                // Target is its own type for each member, object type and delegate type, so the
                // cast already compares the function.
                auto* bound = dynamic_cast<const Target*>(&other);
                return bound && bound->object == object;
            }
            bool Gone() const override { return !object; }
        };
        return D(std::shared_ptr<typename D::Target>(std::make_shared<Target>(object)));
    }

private:
    Ref<T> object;
};

template <auto Member, class T>
BoundMember<Member, T> Bind(const Ref<T>& object) {
    return BoundMember<Member, T>(object);
}
template <auto Member, class T>
BoundMember<Member, T> Bind(T* object) {
    return BoundMember<Member, T>(Ref<T>(object));
}

}  // namespace engine
