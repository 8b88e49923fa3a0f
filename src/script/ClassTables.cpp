// The classes and modules of a script state.
#include <fmt/format.h>

#include "script/DelegateFactory.h"
#include "script/OwnText.h"
#include "script/WebGLLuaConfuse.h"

// One table is a class's functions, the metatable of its instances and its own metatable. This is what it
// keeps in its first places.
enum ClassPlace { Getters = 1, Setters, Base, TypeOfClass };

// Finds `key` in the class table at `at` or its bases; leaves what it found on the stack, or nothing.
static bool FindAlong(lua_State* L, int at, int place, int key) {
    // The walk replaces its own copy of the class, so `at` may be an upvalue index. `key` must be
    // an absolute index, because the stack grows before it is used.
    lua_pushvalue(L, at);
    while (lua_istable(L, -1)) {
        int top = lua_gettop(L);
        // With place 0 the class table itself is searched, otherwise its table of getters or
        // setters.
        if (place) lua_rawgeti(L, -1, place);
        if (lua_istable(L, -1)) {  // unless a script has put something else there
            lua_pushvalue(L, key);
            lua_rawget(L, -2);
            if (!lua_isnil(L, -1)) return true;
        }
        // Drops whatever this round pushed, so that only the class remains to be swapped for its
        // base. A class without a base yields nil, which ends the loop and is popped after it.
        lua_settop(L, top);
        lua_rawgeti(L, -1, Base);
        lua_remove(L, -2);
    }
    lua_pop(L, 1);
    return false;
}

// Serves as __index for instances and for the class table itself; upvalue 1 is the class. A number
// key on an instance, as in list[3], becomes a call of __item with the instance and 3. A member
// found nowhere reads as nil.
static int IndexMember(lua_State* L) {
    lua_settop(L, 2);
    if (lua_type(L, 2) == LUA_TNUMBER && lua_isuserdata(L, 1)) {
        lua_pushliteral(L, "__item");
        if (!FindAlong(L, lua_upvalueindex(1), 0, 3)) return 0;
        lua_pushvalue(L, 1);
        lua_pushvalue(L, 2);
        lua_call(L, 2, 1);
        return 1;
    }
    // Functions and getters of one class before those of its base.
    lua_pushvalue(L, lua_upvalueindex(1));
    // Slot 3 holds the class being searched. The lookups are raw, because an ordinary one on a
    // class table would call this function again.
    while (lua_istable(L, 3)) {
        lua_pushvalue(L, 2);
        lua_rawget(L, 3);
        if (!lua_isnil(L, -1)) return 1;
        lua_pop(L, 1);
        lua_rawgeti(L, 3, Getters);
        if (lua_istable(L, -1)) {
            lua_pushvalue(L, 2);
            lua_rawget(L, -2);
            if (!lua_isnil(L, -1)) {
                lua_pushvalue(L, 1);
                lua_call(L, 1, 1);
                return 1;
            }
        }
        lua_settop(L, 3);
        lua_rawgeti(L, 3, Base);
        lua_replace(L, 3);
    }
    return 0;
}

// Lua calls __newindex on each assignment to an instance, but on a class table only while the key
// is absent. A setter wins; a member with only a getter raises an error; any other key is stored
// if the target is a table.
static int AssignMember(lua_State* L) {
    lua_settop(L, 3);
    if (FindAlong(L, lua_upvalueindex(1), Setters, 2)) {
        lua_pushvalue(L, 1);
        lua_pushvalue(L, 3);
        lua_call(L, 2, 0);
        return 0;
    }
    // lua_tostring changes a number on the stack into a string in place. Without the type check,
    // assigning to key 5 of a class would store the value under "5".
    const char* name = lua_type(L, 2) == LUA_TSTRING ? lua_tostring(L, 2) : "?";
    if (FindAlong(L, lua_upvalueindex(1), Getters, 2)) return luaL_error(L, "'%s' can only be read", name);
    if (!lua_istable(L, 1)) return luaL_error(L, "no member '%s' to assign to", name);
    lua_settop(L, 3);  // scripts may extend a class
    // Has to be raw, since a normal assignment would end up in __newindex again.
    lua_rawset(L, 1);
    return 0;
}

// The table becomes its own metatable, so one pair of closures serves both instance access and
// static access through the class. Both closures hold the class as upvalue 1, where the two
// functions above expect it.
static void PushNewClass(lua_State* L) {
    lua_newtable(L);
    for (ClassPlace place : {Getters, Setters}) {
        lua_newtable(L);
        lua_rawseti(L, -2, place);
    }
    lua_pushvalue(L, -1);
    lua_pushcclosure(L, IndexMember, 1);
    lua_setfield(L, -2, "__index");
    lua_pushvalue(L, -1);
    lua_pushcclosure(L, AssignMember, 1);
    lua_setfield(L, -2, "__newindex");
    lua_pushvalue(L, -1);
    lua_setmetatable(L, -2);
}

// ---- what every class has ------------------------------------------------------------------------

static int ReleaseInstance(lua_State* L) {
    if (ScriptInstance* instance = InstanceAt(L, 1))
        instance->table->DelayRemoveObject(instance->slot, instance->serial);
    return 0;
}

static int InstanceText(lua_State* L) {
    ScriptInstance* instance = InstanceAt(L, 1);
    const base::Typed* typed = instance ? instance->Get() : nullptr;
    if (!typed) {
        lua_pushnil(L);
        return 1;
    }
    // The "%s" below gets only a pointer, so fullName must end in a zero byte; the last branch
    // passes the length as well.
    std::string_view type = typed->Type().fullName;
    if (auto* object = dynamic_cast<const engine::Object*>(typed))
        lua_pushfstring(L, "%s (%s)", object->Name().c_str(), type.data());
    else if (auto* teller = dynamic_cast<const script::OwnText*>(typed))
        lua_pushstring(L, teller->ToString().c_str());
    else
        lua_pushlstring(L, type.data(), type.size());
    return 1;
}

// Lua also tries the right operand's metamethod when the left has none, which is how nil +
// callback arrives here with nil at 1.
static int CombineInstances(lua_State* L, bool add) {
    if (lua_isnil(L, 1)) {  // no callback yet: the other one, or still none
        add ? lua_pushvalue(L, 2) : lua_pushnil(L);
        return 1;
    }
    return script::Protect(L, [=] {
        auto* left = script::ObjectAt<script::Combinable>(L, 1);
        if (!left) throw script::MissingObject();
        LuaState::From(L).Push(L, ScriptObject{{}, left->Combine(L, 2, add)});
        return 1;
    });
}
static int AddInstances(lua_State* L) { return CombineInstances(L, true); }
static int SubtractInstances(lua_State* L) { return CombineInstances(L, false); }

void LuaState::PushClass(lua_State* L, const base::TypeInfo& type) {
    // A new entry starts at 0, which luaL_ref doesn't return for a table, so 0 means the class has
    // yet to be built.
    int& table = classTables[&type];
    if (table) return lua_rawgeti(L, LUA_REGISTRYINDEX, table);
    luaL_checkstack(L, 8, "class table");
    PushNewClass(L);
    lua_pushvalue(L, -1);
    table = luaL_ref(L, LUA_REGISTRYINDEX);
    // Lua looks for metamethods in the metatable itself and doesn't follow Base, so each class
    // table gets its own copies, the operators below included.
    lua_pushcfunction(L, ReleaseInstance);
    lua_setfield(L, -2, "__gc");
    lua_pushcfunction(L, InstanceText);
    lua_setfield(L, -2, "__tostring");
    if (type.Is(script::Combinable::Info)) {
        lua_pushcfunction(L, AddInstances);
        lua_setfield(L, -2, "__add");
        lua_pushcfunction(L, SubtractInstances);
        lua_setfield(L, -2, "__sub");
    }
    lua_pushlightuserdata(L, const_cast<base::TypeInfo*>(&type));
    lua_rawseti(L, -2, TypeOfClass);
    // Builds missing bases on the way, so a derived class may be registered before its base; a
    // later BeginClass for the base fills the same table.
    if (type.base) {
        PushClass(L, *type.base);
        lua_rawseti(L, -2, Base);
    }
}

// Gives null for a table without a type, such as one made by BeginStaticLibs. The copy on top
// makes relative and absolute indexes work alike.
const base::TypeInfo* TypeAt(lua_State* L, int index) {
    if (!lua_istable(L, index)) return nullptr;
    lua_pushvalue(L, index);
    lua_rawgeti(L, -1, TypeOfClass);
    void* type = lua_islightuserdata(L, -1) ? lua_touserdata(L, -1) : nullptr;
    lua_pop(L, 2);
    return static_cast<const base::TypeInfo*>(type);
}

// ---- the module tree ----------------------------------------------------------------------------

void LuaState::OpenLibs(LuaCSFunction openLibrary) {
    // On success the library's one result stays on the stack. On failure the message is copied
    // before the pop, as Lua may then collect it.
    lua_pushcfunction(L, openLibrary);
    if (lua_pcall(L, 0, 1, 0)) {
        std::string text = lua_tostring(L, -1);
        lua_pop(L, 1);
        throw ScriptError(text);
    }
}

void LuaState::BeginPreLoad() {
    lua_getglobal(L, "package");
    lua_getfield(L, -1, "preload");
    lua_remove(L, -2);
    open.push_back({false, "package.preload"});
}
void LuaState::EndPreLoad() { EndModule(); }

static int OpenGlobalModule(lua_State* L) {
    lua_pushvalue(L, 1);
    lua_rawget(L, LUA_GLOBALSINDEX);
    return 1;
}
void LuaState::AddPreLoad(std::string_view path, LuaCSFunction opener) {
    // "A.B" registers "A", which returns the global of that name, and "A.B" with the opener.
    // Without a dot both keys are the whole path, and the opener wins because it is stored last.
    for (auto [name, function] :
         {std::pair(path.substr(0, path.rfind('.')), &OpenGlobalModule), std::pair(path, opener)}) {
        lua_pushlstring(L, name.data(), name.size());
        lua_pushcfunction(L, function);
        lua_rawset(L, -3);
    }
}
void LuaState::BeginPreModule(std::string_view name) {
    BeginModule("");
    BeginModule(name);
}
void LuaState::EndPreModule(lua_State* to, const base::TypeInfo& type) {
    EndModule();
    EndModule();
    PushClass(to, type);
}

// An empty name opens the globals; any other name is looked up in the table on top, which must be
// the enclosing module. An existing table is reopened and extended.
void LuaState::BeginModule(std::string_view name) {
    if (name.empty()) {
        lua_pushvalue(L, LUA_GLOBALSINDEX);
    } else {
        if (open.empty()) throw ScriptError("must call BeginModule first");
        lua_pushlstring(L, name.data(), name.size());
        lua_pushvalue(L, -1);
        lua_rawget(L, -3);
        if (lua_isnil(L, -1)) {
            lua_pop(L, 1);
            lua_newtable(L);
            lua_pushvalue(L, -2);
            lua_pushvalue(L, -2);
            // The stack is now parent, name, table, name, table, which puts the parent at -5.
            lua_rawset(L, -5);
        }
        lua_remove(L, -2);
        if (!lua_istable(L, -1)) {
            lua_pop(L, 1);
            throw ScriptError(fmt::format("create table {} fail", name));
        }
    }
    open.push_back({false, std::string(name)});
}
// Expects the open module's table on top, so whatever is pushed in between must be popped first.
void LuaState::EndModule() {
    lua_pop(L, 1);
    open.pop_back();
}

// The table on top becomes member `name` of the open module and is opened itself.
void LuaState::OpenNamed(std::string_view name) {
    lua_pushlstring(L, name.data(), name.size());
    lua_pushvalue(L, -2);
    lua_rawset(L, -4);
    open.push_back({true, std::string(name)});
}
void LuaState::BeginClass(const base::TypeInfo& type, std::string_view name) {
    if (open.empty()) throw ScriptError("must call BeginModule first");
    PushClass(L, type);
    OpenNamed(name);
}
void LuaState::BeginStaticLibs(std::string_view name) {
    if (open.empty()) throw ScriptError("must call BeginModule first");
    PushNewClass(L);
    OpenNamed(name);
}
void LuaState::EndClass() { EndModule(); }

ScriptMember* LuaState::Bind(const void* member, std::string_view className, std::string_view name) {
    std::string full = className.empty() ? std::string(name) : fmt::format("{}.{}", className, name);
    // Closures keep this address as a bare pointer, so `members` must not move its elements and
    // has to outlive those closures.
    return &members.emplace_back(ScriptMember{this, member, std::move(full), std::string(name)});
}

static void PushFunction(lua_State* L, LuaCSFunction function, ScriptMember* member) {
    lua_pushlightuserdata(L, member);
    lua_pushcclosure(L, function, 1);
}

void LuaState::RegFunction(std::string_view name, LuaCSFunction function, ScriptMember* member) {
    std::string known = QelEngine::WebGL::WebGLLuaConfuse::TryGetNewName(std::string(name));
    lua_pushlstring(L, known.data(), known.size());
    PushFunction(L, function, member);
    lua_rawset(L, -3);
}

// A null `set` makes the member read-only: AssignMember then finds just the getter and raises an
// error. The table on top must come from PushNewClass, which creates both places.
void LuaState::RegVar(std::string_view name, LuaCSFunction get, LuaCSFunction set, ScriptMember* member) {
    std::string known = QelEngine::WebGL::WebGLLuaConfuse::TryGetNewName(std::string(name));
    for (auto [place, function] : {std::pair(Getters, get), std::pair(Setters, set)}) {
        if (!function) continue;
        lua_rawgeti(L, -1, place);
        lua_pushlstring(L, known.data(), known.size());
        PushFunction(L, function, member);
        lua_rawset(L, -3);
        lua_pop(L, 1);
    }
}
