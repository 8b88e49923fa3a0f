#include "script/LuaState.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstring>
#include <lua.hpp>

#include "engine/Log.h"
#include "script/DelegateFactory.h"
#include "script/LuaFileUtils.h"
#include "script/LuaReRegister.h"
#include "script/WebGLLuaConfuse.h"

// What a class table keeps in its first places.
enum ClassPlace { Getters = 1, Setters, Base, TypeOfClass };

static const char instanceMark = 0;
static const char stateKey = 0;

// ---- references ---------------------------------------------------------------------------------

ScriptRefNode::~ScriptRefNode() {
    std::lock_guard guard(link->lock);
    if (link->state) link->released.push_back(id);
}

bool ScriptRef::IsReleased() const { return !node || node->disposed; }
bool ScriptRef::IsStateClosed() const { return node && !node->link->state; }
LuaState* ScriptRef::State() const { return node ? node->link->state : nullptr; }
int ScriptRef::Id() const { return node ? node->id : 0; }
void ScriptRef::Dispose() {
    if (!node || node->disposed) return;
    node->disposed = true;
    std::lock_guard guard(node->link->lock);
    if (node->link->state) node->link->released.push_back(node->id);
}

static int NewTable(lua_State* L, const char* weakMode = nullptr) {
    lua_newtable(L);
    if (weakMode) {
        lua_newtable(L);
        lua_pushstring(L, weakMode);
        lua_setfield(L, -2, "__mode");
        lua_setmetatable(L, -2);
    }
    return luaL_ref(L, LUA_REGISTRYINDEX);
}

ScriptRef LuaState::Reference(lua_State* at, int index) {
    if (lua_isnoneornil(at, index)) return {};
    lua_pushvalue(at, index);
    lua_rawgeti(at, LUA_REGISTRYINDEX, idsByValue);
    lua_pushvalue(at, -2);
    lua_rawget(at, -2);
    auto known = nodes.find(int(lua_tointeger(at, -1)));
    lua_pop(at, 1);
    std::shared_ptr<ScriptRefNode> node = known == nodes.end() ? nullptr : known->second.lock();
    if (!node || node->disposed) {  // what was let go of never comes back to life
        node = std::make_shared<ScriptRefNode>(link, ++lastId);
        nodes[lastId] = node;
        lua_pushvalue(at, -2);
        lua_pushinteger(at, lastId);
        lua_rawset(at, -3);
        lua_rawgeti(at, LUA_REGISTRYINDEX, valuesById);
        lua_pushvalue(at, -3);
        lua_rawseti(at, -2, lastId);
        lua_pop(at, 1);
    }
    lua_pop(at, 2);
    return ScriptRef(std::move(node));
}

void LuaState::ReleaseReferences() {
    std::vector<int> released;
    {
        std::lock_guard guard(link->lock);
        released.swap(link->released);
    }
    for (int id : released) {
        if (!nodes.erase(id)) continue;
        lua_rawgeti(L, LUA_REGISTRYINDEX, valuesById);
        lua_rawgeti(L, LUA_REGISTRYINDEX, idsByValue);
        lua_rawgeti(L, -2, id);
        lua_pushvalue(L, -1);
        lua_rawget(L, -3);
        bool isLatest = lua_tointeger(L, -1) == id;  // else the value was taken up again meanwhile
        lua_pop(L, 1);
        if (isLatest) {
            lua_pushnil(L);
            lua_rawset(L, -3);
        } else {
            lua_pop(L, 1);
        }
        lua_pushnil(L);
        lua_rawseti(L, -3, id);
        lua_pop(L, 2);
    }
}

void LuaState::Push(lua_State* to, const ScriptRef& ref) {
    if (ref.IsReleased() || ref.State() != this) return lua_pushnil(to);
    lua_rawgeti(to, LUA_REGISTRYINDEX, valuesById);
    lua_rawgeti(to, -1, ref.Id());
    lua_remove(to, -2);
}

// ---- client objects -----------------------------------------------------------------------------

ScriptInstance* InstanceAt(lua_State* L, int index) {
    if (lua_type(L, index) != LUA_TUSERDATA || lua_objlen(L, index) != sizeof(ScriptInstance)) return nullptr;
    auto* instance = static_cast<ScriptInstance*>(lua_touserdata(L, index));
    return instance->mark == &instanceMark ? instance : nullptr;
}

void LuaState::Push(lua_State* to, const ScriptObject& object) {
    const base::Typed* typed = object.Get();
    if (!typed) return lua_pushnil(to);
    int slot = translator.Add(object);
    lua_rawgeti(to, LUA_REGISTRYINDEX, values);
    lua_rawgeti(to, -1, slot);
    if (ScriptInstance* known = InstanceAt(to, -1); !known || !known->Get()) {
        lua_pop(to, 1);
        uint32_t serial = translator.Renew(slot);  // first: the allocation may release the last script value
        auto* instance = static_cast<ScriptInstance*>(lua_newuserdata(to, sizeof(ScriptInstance)));
        *instance = {&instanceMark, &translator, slot, serial};
        PushClass(to, typed->Type());
        lua_setmetatable(to, -2);
        lua_pushvalue(to, -1);
        lua_rawseti(to, -3, slot);
    }
    lua_remove(to, -2);
}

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
    std::string_view type = typed->Type().fullName;
    if (auto* object = dynamic_cast<const engine::Object*>(typed))
        lua_pushfstring(L, "%s (%s)", object->Name().c_str(), type.data());
    else
        lua_pushlstring(L, type.data(), type.size());
    return 1;
}

ScriptValue LuaState::ValueAt(lua_State* at, int index) {
    switch (lua_type(at, index)) {
        case LUA_TBOOLEAN:
            return bool(lua_toboolean(at, index));
        case LUA_TNUMBER:
            return lua_tonumber(at, index);
        case LUA_TSTRING: {
            size_t length;
            const char* text = lua_tolstring(at, index, &length);
            return std::string(text, length);
        }
        case LUA_TNONE:
        case LUA_TNIL:
            return {};
        default:
            if (ScriptInstance* instance = InstanceAt(at, index))
                return instance->Get() ? ScriptValue(translator.ObjectAt(instance->slot)) : ScriptValue();
            return Reference(at, index);
    }
}

void LuaState::Push(lua_State* to, const ScriptValue& value) {
    struct Pusher {
        LuaState& state;
        lua_State* to;
        void operator()(std::monostate) const { lua_pushnil(to); }
        void operator()(bool v) const { lua_pushboolean(to, v); }
        void operator()(double v) const { lua_pushnumber(to, v); }
        void operator()(const std::string& v) const { lua_pushlstring(to, v.data(), v.size()); }
        void operator()(const ScriptRef& v) const { state.Push(to, v); }
        void operator()(const ScriptObject& v) const { state.Push(to, v); }
    };
    std::visit(Pusher{*this, to}, value);
}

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

// ---- class tables -------------------------------------------------------------------------------
// One table is a class's functions, the metatable of its instances and its own metatable.

// Finds `key` in the class table at `at` or its bases; leaves what it found on the stack, or nothing.
static bool FindAlong(lua_State* L, int at, int place, int key) {
    lua_pushvalue(L, at);
    while (lua_istable(L, -1)) {
        int top = lua_gettop(L);
        if (place) lua_rawgeti(L, -1, place);
        if (lua_istable(L, -1)) {  // unless a script has put something else there
            lua_pushvalue(L, key);
            lua_rawget(L, -2);
            if (!lua_isnil(L, -1)) return true;
        }
        lua_settop(L, top);
        lua_rawgeti(L, -1, Base);
        lua_remove(L, -2);
    }
    lua_pop(L, 1);
    return false;
}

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

static int AssignMember(lua_State* L) {
    lua_settop(L, 3);
    if (FindAlong(L, lua_upvalueindex(1), Setters, 2)) {
        lua_pushvalue(L, 1);
        lua_pushvalue(L, 3);
        lua_call(L, 2, 0);
        return 0;
    }
    const char* name = lua_type(L, 2) == LUA_TSTRING ? lua_tostring(L, 2) : "?";
    if (FindAlong(L, lua_upvalueindex(1), Getters, 2)) return luaL_error(L, "'%s' can only be read", name);
    if (!lua_istable(L, 1)) return luaL_error(L, "no member '%s' to assign to", name);
    lua_settop(L, 3);  // scripts may extend a class
    lua_rawset(L, 1);
    return 0;
}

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

void LuaState::PushClass(lua_State* L, const base::TypeInfo& type) {
    int& table = classTables[&type];
    if (table) return lua_rawgeti(L, LUA_REGISTRYINDEX, table);
    luaL_checkstack(L, 8, "class table");
    PushNewClass(L);
    lua_pushvalue(L, -1);
    table = luaL_ref(L, LUA_REGISTRYINDEX);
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
    if (type.base) {
        PushClass(L, *type.base);
        lua_rawseti(L, -2, Base);
    }
}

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

BoundMember* LuaState::Bind(const void* member, std::string_view className, std::string_view name) {
    std::string full = className.empty() ? std::string(name) : fmt::format("{}.{}", className, name);
    return &members.emplace_back(BoundMember{this, member, std::move(full), std::string(name)});
}

static void PushFunction(lua_State* L, LuaCSFunction function, BoundMember* member) {
    lua_pushlightuserdata(L, member);
    lua_pushcclosure(L, function, 1);
}

void LuaState::RegFunction(std::string_view name, LuaCSFunction function, BoundMember* member) {
    std::string known = QelEngine::WebGL::WebGLLuaConfuse::TryGetNewName(std::string(name));
    lua_pushlstring(L, known.data(), known.size());
    PushFunction(L, function, member);
    lua_rawset(L, -3);
}

void LuaState::RegVar(std::string_view name, LuaCSFunction get, LuaCSFunction set, BoundMember* member) {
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

// ---- running ------------------------------------------------------------------------------------

int Traceback(lua_State* L) {
    if (!lua_isstring(L, 1)) {
        if (!luaL_callmeta(L, 1, "__tostring")) lua_pushfstring(L, "(%s)", luaL_typename(L, 1));
        lua_replace(L, 1);
        lua_settop(L, 1);
    }
    const char* text = lua_tostring(L, 1);
    // What comes out of a callback within this call has its own traceback.
    if (!text || !std::strstr(text, "\nstack traceback:\n")) luaL_traceback(L, L, text, 1);
    return 1;
}

// `require` reads through the file source in use; the name's dots part folders.
static int LoadThroughSource(lua_State* L) {
    const char* name = luaL_checkstring(L, 1);
    int failed = 0;
    try {
        std::string file = name;
        std::replace(file.begin(), file.end(), '.', '/');
        LuaFileUtils* source = LuaFileUtils::instance;
        RunningOn running(LuaState::From(L), L);  // the source may run scripts of its own
        std::optional<ScriptBytes> script = source ? source->ReadFile(file) : std::nullopt;
        if (script) {
            std::string chunkName = "@" + file;
            failed = luaL_loadbuffer(L, script->bytes.data(), script->bytes.size(), chunkName.c_str());
            if (failed) source->OnBrokenFile(file);
        } else {
            std::string places = source ? source->FindFileError(file) : "";
            if (places.empty()) places = "\n\tno script '" + file + "'";
            lua_pushlstring(L, places.data(), places.size());
        }
    } catch (const std::exception& e) {
        lua_pushstring(L, e.what());
        failed = 1;
    }
    return failed ? lua_error(L) : 1;
}

static void InstallLoader(lua_State* L) {
    lua_getglobal(L, "table");
    lua_getfield(L, -1, "insert");
    lua_getglobal(L, "package");
    lua_getfield(L, -1, "loaders");
    for (const char* path : {"path", "cpath"}) {  // scripts come from the file source alone
        lua_pushliteral(L, "");
        lua_setfield(L, -3, path);
    }
    lua_remove(L, -2);
    lua_pushinteger(L, 2);
    lua_pushcfunction(L, LoadThroughSource);
    lua_call(L, 3, 0);
    lua_pop(L, 1);
}

LuaState::LuaState() : L(luaL_newstate()), running(L), link(std::make_shared<ScriptStateLink>()) {
    if (!L) throw std::bad_alloc();
    luaJIT_setmode(L, 0, LUAJIT_MODE_ENGINE | LUAJIT_MODE_OFF);
    link->state = this;
    lua_pushlightuserdata(L, const_cast<char*>(&stateKey));
    lua_pushlightuserdata(L, this);
    lua_rawset(L, LUA_REGISTRYINDEX);
    luaL_openlibs(L);
    values = NewTable(L, "v");
    idsByValue = NewTable(L);
    valuesById = NewTable(L);
    InstallLoader(L);
    InstallRuntime();
    LuaReRegister::Register(*this);
    lua_settop(L, 0);
}

LuaState::~LuaState() { Dispose(); }

void LuaState::Dispose() {
    if (std::exchange(closed, true)) return;
    engine::LogInfo("LuaState destroy");
    {
        std::lock_guard guard(link->lock);
        link->state = nullptr;
        link->released.clear();
    }
    lua_close(L);
    nodes.clear();
    callbacks.clear();
    auto old = std::exchange(translator, ObjectTranslator());
}

LuaState& LuaState::From(lua_State* L) {
    lua_pushlightuserdata(L, const_cast<char*>(&stateKey));
    lua_rawget(L, LUA_REGISTRYINDEX);
    auto* state = static_cast<LuaState*>(lua_touserdata(L, -1));
    lua_pop(L, 1);
    return *state;
}

void LuaState::Start() {
    engine::LogInfo("LuaState start");
    StartRuntime();
}

void LuaState::RunChunk(std::string_view bytes, const std::string& chunkName) {
    lua_State* const L = running;
    const int top = lua_gettop(L);
    lua_pushcfunction(L, Traceback);
    if (luaL_loadbuffer(L, bytes.data(), bytes.size(), chunkName.c_str()) ||
        lua_pcall(L, 0, LUA_MULTRET, top + 1)) {
        std::string text = lua_tostring(L, -1);
        lua_settop(L, top);
        throw ScriptError(text);
    }
    lua_settop(L, top);
}

void LuaState::DoFile(const std::string& fileName) {
    LuaFileUtils* source = LuaFileUtils::instance;
    std::optional<ScriptBytes> script = source ? source->ReadFile(fileName) : std::nullopt;
    if (!script)
        throw ScriptError(fmt::format("cannot open {}: No such file or directory{}", fileName,
                                      source ? source->FindFileError(fileName) : ""));
    RunChunk(script->bytes, "@" + fileName);
    if (LuaFileUtils::instance) LuaFileUtils::instance->UnloadTextAssets();
}

void LuaState::DoString(std::string_view chunk, const std::string& chunkName) { RunChunk(chunk, chunkName); }

ScriptRef LuaState::GetFunction(const std::string& path, bool beLogMiss) {
    lua_State* const L = running;
    const int top = lua_gettop(L);
    lua_pushvalue(L, LUA_GLOBALSINDEX);
    size_t begin = 0;
    while (begin <= path.size() && lua_istable(L, -1)) {
        size_t end = std::min(path.find('.', begin), path.size());
        lua_pushlstring(L, path.data() + begin, end - begin);
        lua_rawget(L, -2);
        begin = end + 1;
    }
    bool isFound = begin > path.size() && lua_isfunction(L, -1);
    ScriptRef found = isFound ? Reference(L, -1) : ScriptRef();
    lua_settop(L, top);
    if (!found && beLogMiss) engine::LogInfo(fmt::format("Lua function {} not exists", path));
    return found;
}

void LuaState::Collect() {
    ReleaseReferences();
    translator.Collect();
}

std::weak_ptr<void>& LuaState::KnownCallback(const CallbackKey& key) {
    if (callbacks.size() >= callbacksToSweepAt) {
        std::erase_if(callbacks, [](const auto& entry) { return entry.second.expired(); });
        callbacksToSweepAt = callbacks.size() * 2 + 256;
    }
    return callbacks[key];
}
