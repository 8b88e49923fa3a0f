/*
 * Moves strings, vectors, raycast hits and 64-bit integers between the Lua stack and C++. Fits
 * tests a value without throwing, Get converts it and reports a wrong one through Mismatch, and
 * Push creates the script's value. Vectors are tables and wide integers are userdata, both
 * recognised by metatables registered under their names, so LuaState::InstallRuntime has to come
 * first.
 */
#include "script/Values.h"

#include <fmt/format.h>

#include <array>

namespace script {

// Always throws, so callers need no return after it. An instance that holds an object is named by
// its class, anything else by its Lua type.
void Mismatch(lua_State* L, int index, std::string_view wanted) {
    ScriptInstance* instance = InstanceAt(L, index);
    base::Typed* object = instance ? instance->Get() : nullptr;
    throw ScriptError(fmt::format("{} expected, got {}", wanted,
                                  object ? object->Type().fullName : lua_typename(L, lua_type(L, index))));
}

// Nil and an instance without an object both give null. The object's class isn't compared with
// `wanted`, which only serves the message; that check is left to the caller.
base::Typed* TypedAt(lua_State* L, int i, std::string_view wanted) {
    ScriptInstance* instance = InstanceAt(L, i);
    if (instance) return instance->Get();
    if (!lua_isnil(L, i)) Mismatch(L, i, wanted);
    return nullptr;
}

bool TypeFits(lua_State* L, int i, const base::TypeInfo& type) {
    if (lua_isnil(L, i)) return true;
    ScriptInstance* instance = InstanceAt(L, i);
    base::Typed* object = instance ? instance->Get() : nullptr;
    // An instance that no longer holds an object fits every type, just as nil does.
    return object ? object->Type().Is(type) : instance != nullptr;
}

std::optional<std::string> Kind<std::optional<std::string>>::Get(lua_State* L, int i) {
    int type = lua_type(L, i);
    // Only an explicit nil counts as absent; an index beyond the stack's end has another type and
    // throws.
    if (type == LUA_TNIL) return std::nullopt;
    if (type != LUA_TSTRING && type != LUA_TNUMBER) Mismatch(L, i, "string");
    if (type == LUA_TNUMBER) {  // converting in place would change the script's value
        lua_pushvalue(L, i);
        std::string text = lua_tostring(L, -1);
        lua_pop(L, 1);
        return text;
    }
    size_t length;
    // The length goes along because script strings may contain zero bytes.
    const char* text = lua_tolstring(L, i, &length);
    return std::string(text, length);
}
void Kind<std::optional<std::string>>::Push(lua_State* L, const std::optional<std::string>& value) {
    value ? lua_pushlstring(L, value->data(), value->size()) : lua_pushnil(L);
}

void Kind<std::string_view>::Push(lua_State* L, std::string_view value) {
    if (value.size() >= 0x7fffff00) throw ScriptError("string length overflow");
    lua_pushlstring(L, value.data(), value.size());
}

// ---- vectors: tables with named parts and a metatable of the script runtime ---------------------

static void PushParts(lua_State* L, const char* type,
                      std::initializer_list<std::pair<const char*, float>> parts) {
    lua_createtable(L, 0, int(parts.size()));
    for (auto [name, value] : parts) {
        lua_pushstring(L, name);
        lua_pushnumber(L, value);
        lua_rawset(L, -3);
    }
    luaL_getmetatable(L, type);
    lua_setmetatable(L, -2);
}

// Reads without metamethods, so a missing part is an error and not something found through
// "__index". Numeric text is refused as well.
static float PartAt(lua_State* L, int index, const char* name, const char* type) {
    lua_pushvalue(L, index);
    lua_pushstring(L, name);
    lua_rawget(L, -2);
    if (lua_type(L, -1) != LUA_TNUMBER) {
        // Popped before the error, so that a negative index means the same value again when
        // Mismatch looks at it.
        lua_pop(L, 2);
        Mismatch(L, index, type);
    }
    float value = float(lua_tonumber(L, -1));
    lua_pop(L, 2);
    return value;
}

static bool HasMetatable(lua_State* L, int index, const char* type) {
    // lua_getmetatable pushes nothing when there is none, so this early return leaves the stack as
    // it was.
    if (!lua_istable(L, index) || !lua_getmetatable(L, index)) return false;
    luaL_getmetatable(L, type);
    bool same = lua_rawequal(L, -1, -2);
    lua_pop(L, 2);
    return same;
}

// The type's name is also its metatable's name, so it must match the list in InstallRuntime. Fits
// insists on that metatable, while Get takes any table with the right number parts: a plain {x =
// 1, y = 2} can be read as a Vector2.
#define SCRIPT_VALUE(Type, ...)                                                              \
    bool Kind<engine::Type>::Fits(lua_State* L, int i) { return HasMetatable(L, i, #Type); } \
    engine::Type Kind<engine::Type>::Get(lua_State* L, int i) {                              \
        if (!lua_istable(L, i)) Mismatch(L, i, #Type);                                       \
        auto part = [&](const char* name) { return PartAt(L, i, name, #Type); };             \
        return {__VA_ARGS__};                                                                \
    }
// The order counts, since the parts fill the engine type by position.
SCRIPT_VALUE(Vector2, part("x"), part("y"))
SCRIPT_VALUE(Vector3, part("x"), part("y"), part("z"))
SCRIPT_VALUE(Vector4, part("x"), part("y"), part("z"), part("w"))
SCRIPT_VALUE(Quaternion, part("x"), part("y"), part("z"), part("w"))
SCRIPT_VALUE(Color, part("r"), part("g"), part("b"), part("a"))
SCRIPT_VALUE(Rect, part("x"), part("y"), part("width"), part("height"))
#undef SCRIPT_VALUE

void Kind<engine::Vector2>::Push(lua_State* L, engine::Vector2 v) {
    PushParts(L, "Vector2", {{"x", v.x}, {"y", v.y}});
}
void Kind<engine::Vector3>::Push(lua_State* L, engine::Vector3 v) {
    PushParts(L, "Vector3", {{"x", v.x}, {"y", v.y}, {"z", v.z}});
}
void Kind<engine::Vector4>::Push(lua_State* L, engine::Vector4 v) {
    PushParts(L, "Vector4", {{"x", v.x}, {"y", v.y}, {"z", v.z}, {"w", v.w}});
}
void Kind<engine::Quaternion>::Push(lua_State* L, engine::Quaternion q) {
    PushParts(L, "Quaternion", {{"x", q.x}, {"y", q.y}, {"z", q.z}, {"w", q.w}});
}
void Kind<engine::Color>::Push(lua_State* L, engine::Color c) {
    PushParts(L, "Color", {{"r", c.r}, {"g", c.g}, {"b", c.b}, {"a", c.a}});
}
void Kind<engine::Rect>::Push(lua_State* L, engine::Rect r) {
    PushParts(L, "Rect", {{"x", r.x}, {"y", r.y}, {"width", r.width}, {"height", r.height}});
}

// Gives a plain table without a metatable; the type of each field picks its conversion.
void Kind<engine::RaycastHit>::Push(lua_State* L, const engine::RaycastHit& hit) {
    lua_createtable(L, 0, 6);
    auto part = [L]<class T>(const char* name, const T& value) {
        Kind<T>::Push(L, value);
        lua_setfield(L, -2, name);
    };
    part("collider", hit.collider);
    part("distance", hit.distance);
    part("normal", hit.normal);
    part("point", hit.point);
    part("rigidbody", hit.rigidbody);
    part("transform", hit.transform);
}

// ---- 64-bit integers ----------------------------------------------------------------------------

static const int64_t* WideAt(lua_State* L, int i) {
    // The metatable is asked for last because only that test pushes something; after the others
    // the stack needs no cleaning up.
    if (lua_type(L, i) != LUA_TUSERDATA || lua_objlen(L, i) != sizeof(int64_t) || !lua_getmetatable(L, i))
        return nullptr;
    luaL_getmetatable(L, "int64");
    bool same = lua_rawequal(L, -1, -2);
    lua_pop(L, 2);
    // Points into memory that Lua owns, so it may be used only while the value is alive. Get
    // copies the number at once.
    return same ? static_cast<const int64_t*>(lua_touserdata(L, i)) : nullptr;
}

// Plain numbers fit as well, so scripts can pass 5 where a wide integer is wanted.
bool Kind<int64_t>::Fits(lua_State* L, int i) { return lua_type(L, i) == LUA_TNUMBER || WideAt(L, i); }
int64_t Kind<int64_t>::Get(lua_State* L, int i) {
    if (const int64_t* wide = WideAt(L, i)) return *wide;
    if (lua_type(L, i) != LUA_TNUMBER) Mismatch(L, i, "int64");
    return Narrow<int64_t>(lua_tonumber(L, i));
}
// Each push makes a new userdata. Two equal numbers compare as equal through "__eq", but as table
// keys they are different, because Lua looks keys up by identity.
void Kind<int64_t>::Push(lua_State* L, int64_t value) {
    *static_cast<int64_t*>(lua_newuserdata(L, sizeof value)) = value;
    luaL_getmetatable(L, "int64");
    lua_setmetatable(L, -2);
}

}  // namespace script
