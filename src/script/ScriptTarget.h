// What a typed callback made from a script function calls. Only the list of all callback types needs it.
#pragma once

#include "base/Delegate.h"
#include "script/ScriptCall.h"

namespace script {

// The script function behind a target, whatever the callback's type.
struct TargetFunction {
    ScriptRef function, self;
    bool withSelf;

    bool Same(const base::DelegateTarget& target) const {
        auto* other = dynamic_cast<const TargetFunction*>(&target);
        return this == other ||
               (other && !function.IsReleased() && function == other->function && self == other->self);
    }
};

template <class D>
class Target;
// Calls straight back into the scripts.
template <class R, class... A, class Tag>
class Target<base::Delegate<R(A...), Tag>> final : public base::Delegate<R(A...), Tag>::Target,
                                                   public TargetFunction {
public:
    explicit Target(TargetFunction f) : TargetFunction(std::move(f)) {}

    R Call(A... arguments) override {
        return InvokeWith<R>(withSelf ? &self : nullptr, function, arguments...);
    }
    bool Same(const base::DelegateTarget& other) const override { return TargetFunction::Same(other); }
    bool Gone() const override { return function.IsStateClosed(); }
};

template <class D>
std::shared_ptr<base::DelegateTarget> MakeTarget(const ScriptRef& function, const ScriptRef& self,
                                                 bool withSelf) {
    // Not by make_shared, which would be compiled for every type.
    return std::unique_ptr<base::DelegateTarget>(new Target<D>({function, self, withSelf}));
}

}  // namespace script
