// Exposes a class to the scripts, a line a member. Only the files of root/bindings/ include this.
//
//   tree.Class<GridFindWay>()
//       .Ctor<[] { return std::make_shared<GridFindWay>(); }>()
//       .Fn<Opt<&GridFindWay::FindWay, false, false>>("FindWay")   // two trailing defaults: three overloads
//       .Fn<&GridFindWay::GetPathPoint>("GetPathPoint");           // (int, int&, int&): the last two are
//       results
#pragma once

#include <algorithm>
#include <array>
#include <functional>
#include <span>
#include <tuple>

#include "script/ScriptDelegate.h"

namespace script {

// ---- defaults of trailing parameters ------------------------------------------------------------

struct None {};  // no text, no object, no callback
inline constexpr None none{};

template <size_t N>
struct Text {
    char text[N];
    constexpr Text(const char (&t)[N]) { std::copy_n(t, N, text); }
    operator std::string() const { return text; }
};

// ---- signatures ---------------------------------------------------------------------------------

template <class F>
struct Signature : Signature<decltype(+std::declval<F>())> {};  // captureless lambda
template <class R, class... A>
struct Signature<R (*)(A...)> {
    using Result = R;
    using Arguments = std::tuple<A...>;
    using First = std::remove_cvref_t<std::tuple_element_t<0, std::tuple<A..., void>>>;
    static constexpr bool isMethod = false;
};
template <class R, class C, class... A>
struct Signature<R (C::*)(A...)> {
    using Result = R;
    using Arguments = std::tuple<C&, A...>;
    using First = C;
    static constexpr bool isMethod = true;
};
template <class R, class C, class... A>
struct Signature<R (C::*)(A...) const> : Signature<R (C::*)(A...)> {};

// ---- overloads ----------------------------------------------------------------------------------

using Check = bool (*)(lua_State*, int index);

struct Overload {
    int count;            // of arguments, the object included
    const Check* checks;  // one for each argument
    int (*call)(lua_State*);
};

inline bool AnyValue(lua_State*, int) { return true; }

// The object of a method or variable, or one that a member can't do without.
template <class C>
C& SelfAt(lua_State* L, int index = 1) {
    C* self = ObjectAt<C>(L, index);
    if (!self) throw MissingObject();
    return *self;
}

// A callable and the defaults of its trailing parameters: one overload for each accepted count.
template <auto F, auto... Defaults>
struct Form {
    using S = Signature<std::remove_cv_t<decltype(F)>>;
    using Arguments = typename S::Arguments;
    static constexpr size_t Count = std::tuple_size_v<Arguments>, DefaultCount = sizeof...(Defaults);
    template <size_t I>
    using Parameter = std::tuple_element_t<I, Arguments>;
    template <size_t I>
    using Plain = std::remove_cvref_t<Parameter<I>>;
    // A reference to a client object: it must be there.
    template <size_t I>
    static constexpr bool isObject = std::is_reference_v<Parameter<I>> &&
                                     (std::derived_from<Plain<I>, base::Typed> || (S::isMethod && I == 0));
    template <size_t I>
    static constexpr bool isOut = std::is_lvalue_reference_v<Parameter<I>> &&
                                  !std::is_const_v<std::remove_reference_t<Parameter<I>>> && !isObject<I>;
    template <size_t I>
    using ValueOf = std::conditional_t<isObject<I>, Plain<I>*, Plain<I>>;

    template <class T, class D>
    static T Default(const D& value) {
        if constexpr (std::is_same_v<D, None>)
            return T{};
        else
            return static_cast<T>(value);
    }
    template <size_t Given, size_t I>
    static ValueOf<I> Read(lua_State* L) {
        if constexpr (isOut<I>)
            return {};  // its place in the list is kept, what stands there isn't read
        else if constexpr (isObject<I>)
            return &SelfAt<Plain<I>>(L, int(I) + 1);
        else if constexpr (I < Given)
            return Kind<ValueOf<I>>::Get(L, int(I) + 1);
        else
            return Default<ValueOf<I>>(std::get<I - (Count - DefaultCount)>(std::tuple{Defaults...}));
    }

    template <size_t I>
    static Parameter<I> Pass(ValueOf<I>& value) {
        if constexpr (isObject<I>)
            return *value;
        else
            return static_cast<Parameter<I>>(value);
    }

    template <size_t Given, size_t... I>
    static int Run(lua_State* L, std::index_sequence<I...>) {
        std::tuple<ValueOf<I>...> values{Read<Given, I>(L)...};  // braces: read from left to right
        int results = 0;
        auto call = [&]() -> decltype(auto) { return std::invoke(F, Pass<I>(std::get<I>(values))...); };
        if constexpr (std::is_void_v<typename S::Result>) {
            call();
        } else {
            Kind<std::remove_cvref_t<typename S::Result>>::Push(L, call());
            ++results;
        }
        (
            [&] {
                if constexpr (isOut<I>) {
                    Kind<ValueOf<I>>::Push(L, std::get<I>(values));
                    ++results;
                }
            }(),
            ...);
        return results;
    }
    template <size_t Given>
    static int Call(lua_State* L) {
        return Run<Given>(L, std::make_index_sequence<Count>{});
    }

    template <size_t I>
    static constexpr Check CheckOf() {
        if constexpr (isOut<I>)
            return &AnyValue;
        else
            return &Kind<ValueOf<I>>::Fits;
    }
    static constexpr auto checks = []<size_t... I>(std::index_sequence<I...>) {
        return std::array<Check, Count>{CheckOf<I>()...};
    }
    (std::make_index_sequence<Count>{});

    static constexpr auto overloads = []<size_t... J>(std::index_sequence<J...>) {
        constexpr size_t least = Count - DefaultCount;
        return std::array<Overload, DefaultCount + 1>{{{int(least + J), checks.data(), &Call<least + J>}...}};
    }
    (std::make_index_sequence<DefaultCount + 1>{});
};

template <auto F, auto... Defaults>
inline constexpr Form<F, Defaults...> Opt{};

template <auto X>
constexpr auto OverloadsOf() {
    if constexpr (requires { X.overloads; })
        return X.overloads;
    else
        return Form<X>::overloads;
}
template <auto... X>
constexpr auto AllOverloads() {
    std::array<Overload, (OverloadsOf<X>().size() + ...)> all{};
    size_t n = 0;
    (
        [&] {
            for (const Overload& overload : OverloadsOf<X>()) all[n++] = overload;
        }(),
        ...);
    return all;
}

// ---- members ------------------------------------------------------------------------------------

enum class Choice : uint8_t {
    ByCount,  // types are looked at only where overloads of one count differ
    ByType,   // all of them, also of a lone one
    Constructor
};
struct Member {
    std::span<const Overload> overloads;
    Choice choice;
};
template <Choice choice, auto... X>
struct MemberOf {
    static constexpr auto overloads = AllOverloads<X...>();
    static constexpr Member value{overloads, choice};
};

struct Variable {
    int (*get)(lua_State*);
    int (*set)(lua_State*);
};

int CallMember(lua_State* L);
int CallGetter(lua_State* L);
int CallSetter(lua_State* L);
[[noreturn]] void NoPlainAssignment(lua_State* L);  // to an event

template <class T>
struct PointerTo;
template <class T, class C>
struct PointerTo<T C::*> {
    using Class = C;
    using Pointee = T;
};

// Where a variable is: a field, or a static one.
template <auto X>
decltype(auto) Place(lua_State* L) {
    if constexpr (std::is_member_object_pointer_v<decltype(X)>)
        return SelfAt<typename PointerTo<decltype(X)>::Class>(L).*X;
    else
        return *X;
}

template <auto X>
int GetVariable(lua_State* L) {
    using T = decltype(X);
    if constexpr (std::is_member_object_pointer_v<T> ||
                  (std::is_pointer_v<T> && !std::is_function_v<std::remove_pointer_t<T>>)) {
        auto& value = Place<X>(L);
        Kind<std::remove_cvref_t<decltype(value)>>::Push(L, value);
    } else {
        using S = Signature<T>;
        using R = std::remove_cvref_t<typename S::Result>;
        if constexpr (std::tuple_size_v<typename S::Arguments> == 1)
            Kind<R>::Push(L, std::invoke(X, SelfAt<typename S::First>(L)));
        else
            Kind<R>::Push(L, X());
    }
    return 1;
}

template <auto X>
int SetVariable(lua_State* L) {
    using T = decltype(X);
    if constexpr (std::is_member_object_pointer_v<T> ||
                  (std::is_pointer_v<T> && !std::is_function_v<std::remove_pointer_t<T>>)) {
        auto& place = Place<X>(L);
        place = Kind<std::remove_cvref_t<decltype(place)>>::Get(L, 2);
    } else {
        using S = Signature<T>;
        constexpr size_t count = std::tuple_size_v<typename S::Arguments>;
        using V = std::remove_cvref_t<std::tuple_element_t<count - 1, typename S::Arguments>>;
        if constexpr (count == 2) {
            auto& self = SelfAt<typename S::First>(L);
            std::invoke(X, self, Kind<V>::Get(L, 2));
        } else {
            X(Kind<V>::Get(L, 2));
        }
    }
    return 0;
}

template <class E>
struct EventOf;
template <class D>
struct EventOf<base::Event<D>> {
    using Delegate = D;
};

template <auto X>
int GetEvent(lua_State* L) {
    using D = typename EventOf<std::remove_cvref_t<decltype(Place<X>(L))>>::Delegate;
    LuaState::From(L).Push(L, ScriptObject{{}, std::make_shared<EventObject<D>>()});
    return 1;
}
template <auto X>
int SetEvent(lua_State* L) {
    using D = typename EventOf<std::remove_cvref_t<decltype(Place<X>(L))>>::Delegate;
    ScriptInstance* instance = InstanceAt(L, 2);
    if (!instance) NoPlainAssignment(L);
    auto* change = dynamic_cast<EventObject<D>*>(instance->Get());
    if (!change) Mismatch(L, 2, EventObject<D>::Info.fullName);
    change->ApplyTo(Place<X>(L));
    return 0;
}

// ---- classes and modules ------------------------------------------------------------------------

class ClassBuilder {
public:
    ClassBuilder(LuaState& s, std::string_view f) : state(s), fullName(f) {}
    ~ClassBuilder() { state.EndClass(); }
    ClassBuilder(const ClassBuilder&) = delete;

    template <auto... X>
    ClassBuilder& Fn(std::string_view name) {
        return Function(name, MemberOf<Choice::ByCount, X...>::value);
    }
    template <auto... X>
    ClassBuilder& Typed(std::string_view name) {
        return Function(name, MemberOf<Choice::ByType, X...>::value);
    }
    template <auto... X>  // callables that return the new object
    ClassBuilder& Ctor() {
        return Function("New", MemberOf<Choice::Constructor, X...>::value);
    }
    // X: a field, a static variable, or a function that gives the value.
    template <auto X>
    ClassBuilder& Get(std::string_view name) {
        static constexpr Variable variable{&GetVariable<X>, nullptr};
        return Add(name, variable);
    }
    template <auto X>
    ClassBuilder& Var(std::string_view name) {
        static constexpr Variable variable{&GetVariable<X>, &SetVariable<X>};
        return Add(name, variable);
    }
    template <auto Getter, auto Setter>
    ClassBuilder& Property(std::string_view name) {
        static constexpr Variable variable{&GetVariable<Getter>, &SetVariable<Setter>};
        return Add(name, variable);
    }
    template <auto X>  // a base::Event
    ClassBuilder& Event(std::string_view name) {
        static constexpr Variable variable{&GetEvent<X>, &SetEvent<X>};
        return Add(name, variable);
    }
    template <class D>  // constructor of a callback type
    ClassBuilder& Callback(std::string_view name) {
        DelegateFactory::AddConstructor(state, DelegateTraits<D>::Info, name);
        return *this;
    }

private:
    ClassBuilder& Function(std::string_view name, const Member& member) {
        state.RegFunction(name, &CallMember, state.Bind(&member, fullName, name));
        return *this;
    }
    ClassBuilder& Add(std::string_view name, const Variable& variable) {
        state.RegVar(name, &CallGetter, variable.set ? &CallSetter : nullptr,
                     state.Bind(&variable, fullName, name));
        return *this;
    }

    LuaState& state;
    std::string_view fullName;
};

// The module tree under construction.
class ClassTree {
public:
    explicit ClassTree(LuaState& s) : state(s) {}

    template <class T>
    ClassBuilder Class(std::string_view name = T::Info.ShortName()) {
        state.BeginClass(T::Info, name);
        return {state, T::Info.fullName};
    }
    // A class that is never instantiated. `fullName` only where it stands in a namespace.
    ClassBuilder Library(std::string_view name, std::string_view fullName = {}) {
        state.BeginStaticLibs(name);
        return {state, fullName.empty() ? name : fullName};
    }
    template <class Body>
    void Module(std::string_view name, Body body) {
        state.BeginModule(name);
        body();
        state.EndModule();
    }
    template <class D>
    void Callback(std::string_view name) {
        DelegateFactory::AddConstructor(state, DelegateTraits<D>::Info, name);
    }
    // Binds T, which stands in a module, when a script first requires its full name.
    template <class T, void (*bind)(ClassTree&)>
    void PreLoad() {
        state.AddPreLoad(T::Info.fullName, &OpenPreLoaded<T, bind>);
    }

    LuaState& state;

private:
    template <class T, void (*bind)(ClassTree&)>
    static int OpenPreLoaded(lua_State* L) {
        return Protect(L, [L] {
            ClassTree tree(LuaState::From(L));
            tree.state.BeginPreModule(T::Info.fullName.substr(0, T::Info.fullName.rfind('.')));
            bind(tree);
            tree.state.EndPreModule(L, T::Info);
            return 1;
        });
    }
};

}  // namespace script
