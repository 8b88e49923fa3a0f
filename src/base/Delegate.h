// Comparable callbacks: an immutable list of targets, raised over a snapshot.
#pragma once

#include <algorithm>
#include <concepts>
#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

namespace base {

// `Tag` separates types of the same signature, which scripts tell apart by name.
template <class Signature, class Tag = void>
class Delegate;

template <class R, class... A, class Tag>
class Delegate<R(A...), Tag> {
public:
    using Result = R;

    class Target {
    public:
        virtual ~Target() = default;
        virtual R Call(A... args) = 0;
        virtual bool Same(const Target& other) const { return this == &other; }
        virtual bool Gone() const { return false; }  // can never do anything again
    };

    Delegate() = default;
    Delegate(std::nullptr_t) {}
    explicit Delegate(std::shared_ptr<Target> target) {
        if (target) targets = std::make_shared<const List>(List{std::move(target)});
    }
    // Any callable; two delegates made so are equal only when one was copied from the other.
    template <class F>
    requires(!std::derived_from<std::remove_cvref_t<F>, Delegate> && std::is_invocable_r_v<R, F&, A...>)
        Delegate(F callable)
        : Delegate(std::shared_ptr<Target>(std::make_shared<Function<F>>(std::move(callable)))) {}

    explicit operator bool() const { return targets != nullptr; }

    // An empty delegate does nothing; of several results the last one counts.
    R operator()(A... args) const {
        std::shared_ptr<const List> now = targets;
        if constexpr (std::is_void_v<R>) {
            if (now)
                for (const auto& target : *now) target->Call(args...);
        } else {
            R result{};
            if (now)
                for (const auto& target : *now) result = target->Call(args...);
            return result;
        }
    }

    const std::vector<std::shared_ptr<Target>>& Targets() const {
        static const List none;
        return targets ? *targets : none;
    }

    // The shared callback that stands for a missing one: does nothing and returns R{}.
    static const Delegate& Nothing() {
        struct NoTarget final : Target {
            R Call(A...) override { return R(); }
        };
        static const Delegate nothing{std::shared_ptr<Target>(std::make_shared<NoTarget>())};
        return nothing;
    }

    friend Delegate operator+(const Delegate& a, const Delegate& b) {
        List all;
        for (const Delegate* side : {&a, &b})
            for (const auto& target : side->Targets())
                if (!target->Gone()) all.push_back(target);
        return Delegate(std::move(all));
    }
    // Takes away the first entry equal to `b`'s first target.
    friend Delegate operator-(const Delegate& a, const Delegate& b) {
        if (!a.targets || !b.targets) return a;
        List left = *a.targets;
        auto match = std::find_if(left.begin(), left.end(),
                                  [&](const auto& target) { return target->Same(*b.targets->front()); });
        if (match == left.end()) return a;
        left.erase(match);
        return Delegate(std::move(left));
    }
    Delegate& operator+=(const Delegate& other) { return *this = *this + other; }
    Delegate& operator-=(const Delegate& other) { return *this = *this - other; }

    friend bool operator==(const Delegate& a, const Delegate& b) {
        return std::equal(a.Targets().begin(), a.Targets().end(), b.Targets().begin(), b.Targets().end(),
                          [](const auto& x, const auto& y) { return x->Same(*y); });
    }

private:
    using List = std::vector<std::shared_ptr<Target>>;

    template <class F>
    struct Function final : Target {
        F callable;
        explicit Function(F f) : callable(std::move(f)) {}
        R Call(A... args) override { return callable(args...); }
    };

    explicit Delegate(List list) {
        if (!list.empty()) targets = std::make_shared<const List>(std::move(list));
    }

    std::shared_ptr<const List> targets;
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
