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
struct Signature;
template <class R, class... A>
struct Signature<R (*)(A...)> {
    using Result = R;
    using Arguments = std::tuple<A...>;
    static constexpr bool isMethod = false;
};
template <class R, class C, class... A>
struct Signature<R (C::*)(A...)> {
    using Result = R;
    using Arguments = std::tuple<C&, A...>;
    static constexpr bool isMethod = true;
};
template <class R, class C, class... A>
struct Signature<R (C::*)(A...) const> : Signature<R (C::*)(A...)> {};

// What X points to stands in the program's data and is reached at run time, so that all members of one
// signature share their code.
template <auto X>
inline constexpr auto Stored = X;
template <auto X>
requires(requires { +X; } && std::is_class_v<decltype(X)>)  // captureless lambda
    inline constexpr auto Stored<X> = +X;
template <auto X>
using PointerType = std::remove_const_t<decltype(Stored<X>)>;

// ---- overloads ----------------------------------------------------------------------------------

using Check = bool (*)(lua_State*, int index);

struct Overload {
    int least, most;      // count of arguments, the object included
    const Check* checks;  // one for each argument
    int (*call)(lua_State*, const void* function, int given);
    const void* function;
};

inline bool AnyValue(lua_State*, int) { return true; }

// The object of a method or variable, or one that a member can't do without.
template <class C>
C& SelfAt(lua_State* L, int index = 1) {
    C* self = ObjectAt<C>(L, index);
    if (!self) throw MissingObject();
    return *self;
}

// Calls functions of the type F; `Defaults` are those of the trailing parameters.
template <class F, auto... Defaults>
struct Caller {
    using S = Signature<F>;
    using Arguments = typename S::Arguments;
    static constexpr size_t Count = std::tuple_size_v<Arguments>, Least = Count - sizeof...(Defaults);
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

    template <size_t I>
    static ValueOf<I> Default() {
        constexpr auto value = std::get<I - Least>(std::tuple{Defaults...});
        if constexpr (std::is_same_v<decltype(value), const None>)
            return {};
        else
            return static_cast<ValueOf<I>>(value);
    }
    template <size_t I>
    static ValueOf<I> Read(lua_State* L, [[maybe_unused]] int given) {
        if constexpr (isOut<I>) {
            return {};  // its place in the list is kept, what stands there isn't read
        } else if constexpr (isObject<I>) {
            return &SelfAt<Plain<I>>(L, int(I) + 1);
        } else {
            if constexpr (I >= Least)
                if (int(I) >= given) return Default<I>();
            return Kind<ValueOf<I>>::Get(L, int(I) + 1);
        }
    }
    template <size_t I>
    static Parameter<I> Pass(ValueOf<I>& value) {
        if constexpr (isObject<I>)
            return *value;
        else
            return static_cast<Parameter<I>>(value);
    }
    template <size_t I>
    static int PushOut([[maybe_unused]] lua_State* L, [[maybe_unused]] const ValueOf<I>& value) {
        if constexpr (isOut<I>) Kind<ValueOf<I>>::Push(L, value);
        return isOut<I>;
    }

    template <size_t... I>
    static int Run(lua_State* L, F function, [[maybe_unused]] int given, std::index_sequence<I...>) {
        std::tuple<ValueOf<I>...> values{Read<I>(L, given)...};  // braces: read from left to right
        int results = 0;
        if constexpr (std::is_void_v<typename S::Result>) {
            std::invoke(function, Pass<I>(std::get<I>(values))...);
        } else {
            Kind<std::remove_cvref_t<typename S::Result>>::Push(
                L, std::invoke(function, Pass<I>(std::get<I>(values))...));
            ++results;
        }
        ((results += PushOut<I>(L, std::get<I>(values))), ...);
        return results;
    }
    static int Call(lua_State* L, const void* function, int given) {
        return Run(L, *static_cast<const F*>(function), given, std::make_index_sequence<Count>{});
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

    static constexpr Overload Of(const F& function) {
        return {int(Least), int(Count), checks.data(), &Call, &function};
    }
};

// A callable and the defaults of its trailing parameters.
template <auto F, auto... Defaults>
struct Form {
    static constexpr Overload overload = Caller<PointerType<F>, Defaults...>::Of(Stored<F>);
};
template <auto F, auto... Defaults>
inline constexpr Form<F, Defaults...> Opt{};

template <auto X>
constexpr Overload OverloadOf() {
    if constexpr (requires { X.overload; })
        return X.overload;
    else
        return Caller<PointerType<X>>::Of(Stored<X>);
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
    static constexpr Overload overloads[] = {OverloadOf<X>()...};
    static constexpr Member value{overloads, choice};
};

struct Accessor {
    int (*call)(lua_State*, const void* place);
    const void* place;
};
struct Variable {
    Accessor get, set;
};

int CallMember(lua_State* L);
int CallGetter(lua_State* L);
int CallSetter(lua_State* L);
[[noreturn]] void NoPlainAssignment(lua_State* L);  // to an event

template <class D>
void PushEvent(lua_State* L, const base::Event<D>&) {
    PushEvent(L, DelegateTraits<D>::Info);
}
template <class D>
void ChangeEvent(lua_State* L, int index, base::Event<D>& event) {
    const EventObject& change = EventChangeAt(L, index, DelegateTraits<D>::Info);
    if (change.sign > 0) event += D(change.operand);
    if (change.sign < 0) event -= D(change.operand);
}

template <class T>
struct PointerTo;
template <class T, class C>
struct PointerTo<T C::*> {
    using Class = C;
};

// Reads and writes variables reached through a P: of a field, a static variable, or a function.
template <class P>
struct Access {
    static constexpr bool isField = std::is_member_object_pointer_v<P>;
    static constexpr bool isFunction =
        std::is_member_function_pointer_v<P> || std::is_function_v<std::remove_pointer_t<P>>;

    static auto& Place(lua_State* L, const void* place) {
        P pointer = *static_cast<const P*>(place);
        if constexpr (isField)
            return SelfAt<typename PointerTo<P>::Class>(L).*pointer;
        else
            return *pointer;
    }
    static int Get(lua_State* L, const void* place) {
        if constexpr (isFunction) {
            Caller<P>::Call(L, place, 0);
        } else {
            auto& value = Place(L, place);
            Kind<std::remove_cvref_t<decltype(value)>>::Push(L, value);
        }
        return 1;
    }
    static int Set(lua_State* L, const void* place) {
        if constexpr (isFunction) {
            using Arguments = typename Signature<P>::Arguments;
            if constexpr (std::tuple_size_v<Arguments> == 1)
                lua_remove(L, 1);  // a class's variable, no object's
            Caller<P>::Call(L, place, 0);
        } else {
            auto& value = Place(L, place);
            value = Kind<std::remove_cvref_t<decltype(value)>>::Get(L, 2);
        }
        return 0;
    }

    static int GetEvent(lua_State* L, const void* place) {
        PushEvent(L, Place(L, place));
        return 1;
    }
    static int SetEvent(lua_State* L, const void* place) {
        if (!InstanceAt(L, 2)) NoPlainAssignment(L);
        ChangeEvent(L, 2, Place(L, place));
        return 0;
    }
};
template <auto X>
inline constexpr Accessor Getter{&Access<PointerType<X>>::Get, &Stored<X>};
template <auto X>
inline constexpr Accessor Setter{&Access<PointerType<X>>::Set, &Stored<X>};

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
        static constexpr Variable variable{Getter<X>, {}};
        return Add(name, variable);
    }
    template <auto X>
    ClassBuilder& Var(std::string_view name) {
        static constexpr Variable variable{Getter<X>, Setter<X>};
        return Add(name, variable);
    }
    template <auto X>  // a function that takes the value; it can't be read
    ClassBuilder& Set(std::string_view name) {
        static constexpr Variable variable{{}, Setter<X>};
        return Add(name, variable);
    }
    template <auto Get, auto Set>
    ClassBuilder& Property(std::string_view name) {
        static constexpr Variable variable{Getter<Get>, Setter<Set>};
        return Add(name, variable);
    }
    template <auto X>  // a base::Event
    ClassBuilder& Event(std::string_view name) {
        using Access = script::Access<PointerType<X>>;
        static constexpr Variable variable{{&Access::GetEvent, &Stored<X>}, {&Access::SetEvent, &Stored<X>}};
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
        state.RegVar(name, variable.get.call ? &CallGetter : nullptr,
                     variable.set.call ? &CallSetter : nullptr, state.Bind(&variable, fullName, name));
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
