// How each kind of value crosses between the client and the scripts: one trait a kind.
#pragma once

#include <cmath>
#include <cstdint>
#include <lua.hpp>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/Math.h"
#include "engine/Physics.h"
#include "script/LuaState.h"

// Converts arguments and results between C++ and Lua, with one Kind specialisation for each sort
// of type. Fits tests a stack slot, Get reads it or raises through Mismatch, and Push leaves one
// value on the stack. Client objects are read through TypedAt and ObjectAt, which check the class
// before any cast, and are pushed as a ScriptObject that carries either an engine handle or a
// shared pointer. Lists travel inside ArrayObject, which keeps the client's own vector. A Kind
// that has just Push can serve for results but not for arguments.
const base::TypeInfo* TypeAt(lua_State* L, int index);  // of a class table, else null

namespace script {

// Raised by a member whose object is nil, removed or destroyed.
struct MissingObject : ScriptError {
    MissingObject() : ScriptError("the object is missing or has been destroyed") {}
};

// Does not return, so a Get may read the slot right after its check, and ObjectAt can end with
// this call.
[[noreturn]] void Mismatch(lua_State* L, int index, std::string_view wanted);  // "{0} expected, got {1}"

// Toward zero; of large values the low bits are kept. What no integer can hold gives 0.
template <class T>
T Narrow(double value) {
    // The bound lies just under 2^63, so the cast to int64_t is defined; a NaN fails the
    // comparison and also gives 0. For an int32_t, -3.7 becomes -3 and 4294967297 becomes 1; for a
    // uint8_t, 300 becomes 44.
    if constexpr (std::is_floating_point_v<T>)
        return T(value);
    else
        return std::abs(value) < 9.2e18 ? T(int64_t(value)) : T{};
}

// Fits serves the choice of overloads, Get reads an argument, Push hands a value to the scripts.
template <class T>
struct Kind;

// Enums count as numbers, so scripts see their numeric value. Bool and the 64-bit integers are
// left out because they have a Kind of their own below.
template <class T>
concept Number = (std::is_arithmetic_v<T> || std::is_enum_v<T>)&&sizeof(T) <= 8 &&
                 !std::is_same_v<T, int64_t> && !std::is_same_v<T, uint64_t> && !std::is_same_v<T, bool>;

template <Number T>
struct Kind<T> {
    // Asks for the exact type, since lua_isnumber would also accept the string "12" and then an
    // overload for text could not be told from one for numbers.
    static bool Fits(lua_State* L, int i) { return lua_type(L, i) == LUA_TNUMBER; }
    static T Get(lua_State* L, int i) {
        if (!Fits(L, i)) Mismatch(L, i, "number");
        return Narrow<T>(lua_tonumber(L, i));
    }
    // Integers of up to 32 bits pass through a double without loss.
    static void Push(lua_State* L, T value) { lua_pushnumber(L, double(value)); }
};

template <>
struct Kind<bool> {
    static bool Fits(lua_State* L, int i) { return lua_type(L, i) == LUA_TBOOLEAN; }
    static bool Get(lua_State* L, int i) {
        // Without this check lua_toboolean would read nil as false and everything else, even 0, as
        // true.
        if (!Fits(L, i)) Mismatch(L, i, "boolean");
        return lua_toboolean(L, i);
    }
    static void Push(lua_State* L, bool value) { lua_pushboolean(L, value); }
};

// 64-bit integers, which script numbers can't hold, travel as values of their own.
template <>
struct Kind<int64_t> {
    static bool Fits(lua_State* L, int i);
    static int64_t Get(lua_State* L, int i);
    static void Push(lua_State* L, int64_t value);
};
template <>
struct Kind<uint64_t> {
    static bool Fits(lua_State* L, int i) { return Kind<int64_t>::Fits(L, i); }
    // Signed and unsigned share one form with the same bits: 2^64 - 1 is pushed as -1, and this
    // cast turns it back into 2^64 - 1.
    static uint64_t Get(lua_State* L, int i) { return uint64_t(Kind<int64_t>::Get(L, i)); }
    static void Push(lua_State* L, uint64_t value) { Kind<int64_t>::Push(L, int64_t(value)); }
};

// Nil reads as no text. A plain string can't tell it from an empty one, an optional can.
template <>
struct Kind<std::optional<std::string>> {
    // A number does not fit, although Lua itself would turn it into text.
    static bool Fits(lua_State* L, int i) { return lua_type(L, i) == LUA_TSTRING || lua_isnil(L, i); }
    static std::optional<std::string> Get(lua_State* L, int i);
    static void Push(lua_State* L, const std::optional<std::string>& value);
};
template <>
struct Kind<std::string> {
    static bool Fits(lua_State* L, int i) { return Kind<std::optional<std::string>>::Fits(L, i); }
    static std::string Get(lua_State* L, int i) {
        return Kind<std::optional<std::string>>::Get(L, i).value_or(std::string());
    }
    static void Push(lua_State* L, const std::string& value) {
        // The length goes along, so zero bytes inside the text survive.
        lua_pushlstring(L, value.data(), value.size());
    }
};
template <>
struct Kind<std::string_view> {  // bytes that are only pushed
    static void Push(lua_State* L, std::string_view value);
};

#define SCRIPT_VALUE(Type)                          \
    template <>                                     \
    struct Kind<Type> {                             \
        static bool Fits(lua_State* L, int i);      \
        static Type Get(lua_State* L, int i);       \
        static void Push(lua_State* L, Type value); \
    };
// Full specialisations win over the generic Kind for Value classes below. They have to be declared
// before anything uses these types as a Kind.
SCRIPT_VALUE(engine::Vector2)
SCRIPT_VALUE(engine::Vector3)
SCRIPT_VALUE(engine::Vector4)
SCRIPT_VALUE(engine::Quaternion)
SCRIPT_VALUE(engine::Color)
SCRIPT_VALUE(engine::Rect)
#undef SCRIPT_VALUE

template <>
struct Kind<engine::RaycastHit> {
    static void Push(lua_State* L, const engine::RaycastHit& hit);
};

// A type value is the class table itself.
template <>
struct Kind<const base::TypeInfo*> {
    static bool Fits(lua_State* L, int i) { return TypeAt(L, i) != nullptr; }
    static const base::TypeInfo* Get(lua_State* L, int i) {
        const base::TypeInfo* type = TypeAt(L, i);
        // Turns the null of TypeAt into an error, so a caller gets a real type and need not test
        // for null.
        if (!type) Mismatch(L, i, "type");
        return type;
    }
};

template <>
struct Kind<ScriptValue> {
    // Accepts whatever is there, nil included, so this test alone can't tell such an overload from
    // another.
    static bool Fits(lua_State*, int) { return true; }
    static ScriptValue Get(lua_State* L, int i) { return LuaState::From(L).ValueAt(L, i); }
    static void Push(lua_State* L, const ScriptValue& value) { LuaState::From(L).Push(L, value); }
};

// A script function, held as it is.
template <>
struct Kind<ScriptRef> {
    // Nil fits too, so a script can pass it where a callback is expected.
    static bool Fits(lua_State* L, int i) { return lua_isfunction(L, i) || lua_isnil(L, i); }
    static ScriptRef Get(lua_State* L, int i) {
        if (!Fits(L, i)) Mismatch(L, i, "function");
        return LuaState::From(L).Reference(L, i);
    }
    static void Push(lua_State* L, const ScriptRef& value) { LuaState::From(L).Push(L, value); }
};

// ---- client objects -----------------------------------------------------------------------------

// Holds a copied value of a class that is no object: the script's own copy.
template <class T>
struct Boxed final : base::Typed {
    explicit Boxed(T v) : value(std::move(v)) {}
    // Reports the Info of T and not one of its own. ObjectAt relies on this: an object that is no
    // T but carries T::Info is taken to be a Boxed<T>.
    const base::TypeInfo& Type() const override { return T::Info; }
    T value;
};
// Such a class has type information but no base::Typed in it, so it can't be handed over as an
// object unless Boxed wraps it.
template <class T>
concept Value = std::is_class_v<T> && !std::derived_from<T, base::Typed> && requires {
    T::Info.fullName;
};

template <class T>
constexpr std::string_view NameOf() {
    // Interfaces carry no Info, so error messages call them "object".
    if constexpr (requires { T::Info.fullName; })
        return T::Info.fullName;
    else
        return "object";
}

// Null for nil and for an object that is gone; throws for what is no client object.
base::Typed* TypedAt(lua_State* L, int i, std::string_view wanted);

// The same for a T; throws for anything else.
template <class T>
T* ObjectAt(lua_State* L, int i) {
    base::Typed* object = TypedAt(L, i, NameOf<T>());
    // Null is passed on and not raised here, because some kinds accept nil. Those that don't, such
    // as Value classes, raise it themselves.
    if (!object) return nullptr;
    if constexpr (Value<T>) {
        // Compares for the very same Info: a box of a derived class is not a Boxed<T>, and the
        // static_cast would be wrong for it.
        if (&object->Type() == &T::Info) return &static_cast<Boxed<T>*>(object)->value;
    } else if constexpr (std::derived_from<T, base::Typed>) {
        // The test has to come before the static_cast, which checks nothing at run time.
        if (object->Type().Is(T::Info)) return static_cast<T*>(object);
    } else {  // an interface
        // An interface may be unrelated to base::Typed, so the compiler can't work out the way
        // there; dynamic_cast finds it at run time.
        if (T* found = dynamic_cast<T*>(object)) return found;
    }
    Mismatch(L, i, NameOf<T>());
}

// Nil fits, and so does an object that is gone.
bool TypeFits(lua_State* L, int i, const base::TypeInfo& type);

template <class T>
bool ObjectFits(lua_State* L, int i) {
    if constexpr (requires { T::Info.fullName; }) {
        return TypeFits(L, i, T::Info);
    } else {
        // TypedAt throws for what is no client object, while Fits has to answer false so that the
        // next overload can be tried. This test therefore comes first.
        if (!TypeFits(L, i, base::Typed::Info)) return false;
        base::Typed* object = TypedAt(L, i, NameOf<T>());
        return !object || dynamic_cast<T*>(object);
    }
}

template <class T>
struct Kind<T*> {  // lives only for the call
    static bool Fits(lua_State* L, int i) { return ObjectFits<T>(L, i); }
    // Gives null for nil and for an object that is gone, so the receiving member has to allow for
    // it.
    static T* Get(lua_State* L, int i) { return ObjectAt<T>(L, i); }
};

template <class T>
struct Kind<engine::Ref<T>> {
    static bool Fits(lua_State* L, int i) { return ObjectFits<T>(L, i); }
    static engine::Ref<T> Get(lua_State* L, int i) {
        T* object = ObjectAt<T>(L, i);
        // The slot below is looked up only when an object is really there.
        if (!object) return nullptr;
        // ObjectAt has checked the class; the handle then comes from the translator's entry for
        // the same slot, and the two together make a typed Ref.
        return engine::Ref<T>(LuaState::From(L).translator.ObjectAt(InstanceAt(L, i)->slot).engineObject,
                              object);
    }
    static void Push(lua_State* L, const engine::Ref<T>& value) {
        // An engine object fills the first half of a ScriptObject and leaves the shared pointer
        // empty. Kinds with shared ownership do the reverse.
        LuaState::From(L).Push(L, ScriptObject{value.Untyped(), nullptr});
    }
};

template <std::derived_from<engine::Object> T>
struct Kind<T> {  // results only
    static void Push(lua_State* L, const T& value) {
        // Pushes the handle of the object itself, so the script works on that object and not on a
        // copy.
        LuaState::From(L).Push(L, ScriptObject{value.self, nullptr});
    }
};

template <class T>
struct Kind<std::shared_ptr<T>> {
    static bool Fits(lua_State* L, int i) { return ObjectFits<T>(L, i); }
    static std::shared_ptr<T> Get(lua_State* L, int i) {
        T* object = ObjectAt<T>(L, i);
        if (!object) return nullptr;
        // The aliasing constructor shares ownership with the stored pointer but points at the T,
        // which may sit at another address, as an interface does.
        return {LuaState::From(L).translator.ObjectAt(InstanceAt(L, i)->slot).shared, object};
    }
    static void Push(lua_State* L, const std::shared_ptr<T>& value) {
        LuaState::From(L).Push(L, ScriptObject{{}, value});
    }
};

template <Value T>
struct Kind<T> {
    // A value has no null state, so nil is refused here, though ObjectFits would take it.
    static bool Fits(lua_State* L, int i) { return !lua_isnil(L, i) && ObjectFits<T>(L, i); }
    static T Get(lua_State* L, int i) {
        T* value = ObjectAt<T>(L, i);
        // Reached for nil and for an object that is gone, which ObjectAt reports as null.
        if (!value) Mismatch(L, i, NameOf<T>());
        return *value;
    }
    static void Push(lua_State* L, T value) {
        // Each push makes a new box, so what the script changes in it does not reach the client's
        // value.
        LuaState::From(L).Push(L, ScriptObject{{}, std::make_shared<Boxed<T>>(std::move(value))});
    }
};

// ---- arrays -------------------------------------------------------------------------------------

// An array of the client in a script's hands; indexes begin at 0.
class Array : public base::Typed {
    TYPED(Array, base::Typed, "Array")
    virtual int Length() const = 0;
    // The index must lie from 0 to Length() - 1. ArrayObject does not check it, and a negative one
    // would become a huge size_t.
    virtual void PushItem(lua_State* L, int index) const = 0;
};

template <class T>
struct ArrayObject final : Array {
    // Every element type has an Info of its own, even where the name is shared: arrays of two
    // different classes are both called "Array.Object" yet remain separate types.
    static constexpr base::TypeInfo Info{std::is_same_v<T, uint8_t>       ? "Array.Byte"
                                         : std::is_same_v<T, int32_t>     ? "Array.Int"
                                         : std::is_same_v<T, float>       ? "Array.Float"
                                         : std::is_same_v<T, std::string> ? "Array.String"
                                                                          : "Array.Object",
                                         &Array::Info};
    const base::TypeInfo& Type() const override { return Info; }
    explicit ArrayObject(std::shared_ptr<std::vector<T>> list) : items(std::move(list)) {}

    int Length() const override { return int(items->size()); }
    void PushItem(lua_State* L, int index) const override { Kind<T>::Push(L, (*items)[size_t(index)]); }

    // Shared with the client and not copied, so changes to the list show on both sides.
    std::shared_ptr<std::vector<T>> items;
};

// Arguments may be an array object or a table; for bytes a string instead of the table.
template <class T>
struct Kind<std::shared_ptr<std::vector<T>>> {
    static constexpr bool isBytes = std::is_same_v<T, uint8_t>;
    static bool Fits(lua_State* L, int i) {
        // Nil fits as well, by way of ObjectFits.
        return lua_type(L, i) == (isBytes ? LUA_TSTRING : LUA_TTABLE) || ObjectFits<ArrayObject<T>>(L, i);
    }
    static std::shared_ptr<std::vector<T>> Get(lua_State* L, int i) {
        if constexpr (isBytes) {
            if (lua_type(L, i) == LUA_TSTRING) {
                size_t length;
                const char* text = lua_tolstring(L, i, &length);
                // Built from the length and not up to a zero byte, so binary data arrives whole.
                return std::make_shared<std::vector<T>>(text, text + length);
            }
        }
        // Bytes take this way even for a table, which ObjectAt then refuses. An array object hands
        // out its own vector without a copy, and nil gives a null list.
        if (isBytes || !lua_istable(L, i)) {
            auto* array = ObjectAt<ArrayObject<T>>(L, i);
            return array ? array->items : nullptr;
        }
        auto list = std::make_shared<std::vector<T>>();
        // Lua counts from 1 and the vector from 0: the table {5, 6} gives items[0] = 5 and
        // items[1] = 6.
        for (size_t n = 1, count = lua_objlen(L, i); n <= count; ++n) {
            lua_rawgeti(L, i, int(n));
            // The item is on top of the stack, and its absolute index stays right if Get pushes
            // something itself. An item of the wrong type raises the error of its own kind.
            list->push_back(Kind<T>::Get(L, lua_gettop(L)));
            // Keeps the stack level, so a long table does not fill it.
            lua_pop(L, 1);
        }
        return list;
    }
    static void Push(lua_State* L, const std::shared_ptr<std::vector<T>>& value) {
        // A null list becomes a ScriptObject with both halves empty, not an array of length 0.
        LuaState::From(L).Push(L,
                               ScriptObject{{}, value ? std::make_shared<ArrayObject<T>>(value) : nullptr});
    }
};
template <class T>
struct Kind<std::vector<T>> {
    using Shared = Kind<std::shared_ptr<std::vector<T>>>;
    static bool Fits(lua_State* L, int i) { return !lua_isnil(L, i) && Shared::Fits(L, i); }
    static std::vector<T> Get(lua_State* L, int i) {
        auto list = Shared::Get(L, i);
        // Copies the list, so the callee's changes don't reach the script's array. A null list
        // reads as an empty one.
        return list ? *list : std::vector<T>();
    }
    static void Push(lua_State* L, const std::vector<T>& value) {
        // The script gets an array over a copy, unlike with a shared list.
        Shared::Push(L, std::make_shared<std::vector<T>>(value));
    }
};

}  // namespace script
