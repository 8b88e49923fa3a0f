// Comparable callbacks: an immutable list of targets, raised over a snapshot.
#pragma once

#include <algorithm>
#include <concepts>
#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

namespace base {

// What a delegate calls, whatever its signature.
class DelegateTarget {
public:
    virtual ~DelegateTarget() = default;
    virtual bool Same(const DelegateTarget& other) const { return this == &other; }
    virtual bool Gone() const { return false; }  // can never do anything again
};

// Null when there is none.
using DelegateTargets = std::shared_ptr<const std::vector<std::shared_ptr<DelegateTarget>>>;

DelegateTargets OneTarget(std::shared_ptr<DelegateTarget> target);
DelegateTargets Join(const DelegateTargets& a, const DelegateTargets& b);  // leaves out what is gone
DelegateTargets Without(const DelegateTargets& a, const DelegateTargets& b);
bool SameTargets(const DelegateTargets& a, const DelegateTargets& b);

// `Tag` separates types of the same signature, which scripts tell apart by name.
template <class Signature, class Tag = void>
class Delegate;

template <class R, class... A, class Tag>
class Delegate<R(A...), Tag> {
public:
    using Result = R;

    class Target : public DelegateTarget {
    public:
        virtual R Call(A... args) = 0;
    };

    Delegate() = default;
    Delegate(std::nullptr_t) {}
    explicit Delegate(std::shared_ptr<Target> target) : targets(OneTarget(std::move(target))) {}
    // Any callable; two delegates made so are equal only when one was copied from the other.
    template <class F>
    requires(!std::derived_from<std::remove_cvref_t<F>, Delegate> && std::is_invocable_r_v<R, F&, A...>)
        Delegate(F callable)
        : Delegate(std::shared_ptr<Target>(std::make_shared<Function<F>>(std::move(callable)))) {}

    explicit Delegate(DelegateTargets all) : targets(std::move(all)) {}
    const DelegateTargets& Targets() const { return targets; }

    explicit operator bool() const { return targets != nullptr; }

    // An empty delegate does nothing; of several results the last one counts.
    R operator()(A... args) const {
        DelegateTargets now = targets;
        if constexpr (std::is_void_v<R>) {
            if (now)
                for (const auto& target : *now) static_cast<Target&>(*target).Call(args...);
        } else {
            R result{};
            if (now)
                for (const auto& target : *now) result = static_cast<Target&>(*target).Call(args...);
            return result;
        }
    }

    friend Delegate operator+(const Delegate& a, const Delegate& b) {
        return Delegate(Join(a.targets, b.targets));
    }
    // Takes away the first entry equal to `b`'s first target.
    friend Delegate operator-(const Delegate& a, const Delegate& b) {
        return Delegate(Without(a.targets, b.targets));
    }
    Delegate& operator+=(const Delegate& other) { return *this = *this + other; }
    Delegate& operator-=(const Delegate& other) { return *this = *this - other; }

    friend bool operator==(const Delegate& a, const Delegate& b) { return SameTargets(a.targets, b.targets); }

private:
    template <class F>
    struct Function final : Target {
        F callable;
        explicit Function(F f) : callable(std::move(f)) {}
        R Call(A... args) override { return callable(args...); }
    };

    DelegateTargets targets;
};

// A delegate that others may only subscribe to; its owner raises it.
template <class D>
class Event {
public:
    void operator+=(const D& listener) { listeners += listener; }
    void operator-=(const D& listener) { listeners -= listener; }
    template <class... A>
    void Raise(A&&... args) const {
        listeners(std::forward<A>(args)...);
    }
    void Clear() { listeners = {}; }
    explicit operator bool() const { return bool(listeners); }

private:
    D listeners;
};

}  // namespace base
