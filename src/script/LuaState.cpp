/*
 * Sets up a LuaJIT state and carries values between scripts and client. Push and ValueAt translate
 * in the two directions; a client object becomes a userdata that holds only a slot and a serial,
 * which the translator checks on each access. Chunks run on the coroutine in `running`, and their
 * errors come out as ScriptError. Files, whether run by DoFile or loaded by `require`, come from
 * the current LuaFileUtils instance.
 */
#include "script/LuaState.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstring>
#include <lua.hpp>

#include "engine/Log.h"
#include "script/LuaFileUtils.h"
#include "script/LuaReRegister.h"
#include "script/WebGLLuaConfuse.h"

// Only the addresses of these two matter: one marks the userdata made here, the other is the
// registry key of the LuaState pointer.
static const char instanceMark = 0;
static const char stateKey = 0;

// ---- client objects -----------------------------------------------------------------------------

ScriptInstance* InstanceAt(lua_State* L, int index) {
    // Type and size are checked before the memory is read, since a foreign userdata may be
    // smaller. The mark then rules out one that happens to have the same size.
    if (lua_type(L, index) != LUA_TUSERDATA || lua_objlen(L, index) != sizeof(ScriptInstance)) return nullptr;
    auto* instance = static_cast<ScriptInstance*>(lua_touserdata(L, index));
    return instance->mark == &instanceMark ? instance : nullptr;
}

// Pushing an object again yields the same userdata while that one lives, so scripts can compare
// objects and use them as table keys.
void LuaState::Push(lua_State* to, const ScriptObject& object) {
    const base::Typed* typed = object.Get();
    if (!typed) return lua_pushnil(to);
    int slot = translator.Add(object);
    lua_rawgeti(to, LUA_REGISTRYINDEX, values);
    lua_rawgeti(to, -1, slot);
    // The weak table may have lost the value, or may still hold one for an object that had this
    // slot before. The latter fails the serial check in Get, and a new value replaces it.
    if (ScriptInstance* known = InstanceAt(to, -1); !known || !known->Get()) {
        lua_pop(to, 1);
        // With the new serial in place, a release reported for the old value no longer matches and
        // is ignored: if the slot goes from 7 to 8, a late release with 7 does nothing.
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
            // A destroyed client object reads as an empty value, just like nil, instead of
            // becoming a reference.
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

// ---- running ------------------------------------------------------------------------------------

int Traceback(lua_State* L) {
    if (!lua_isstring(L, 1)) {
        // An error value without __tostring is named by its type, such as (table).
        if (!luaL_callmeta(L, 1, "__tostring")) lua_pushfstring(L, "(%s)", luaL_typename(L, 1));
        lua_replace(L, 1);
        lua_settop(L, 1);
    }
    // This is null when __tostring returned neither a string nor a number; the traceback then
    // stands without a message.
    const char* text = lua_tostring(L, 1);
    // What comes out of a callback within this call has its own traceback.
    if (!text || !std::strstr(text, "\nstack traceback:\n")) luaL_traceback(L, L, text, 1);
    return 1;
}

// `require` reads through the file source in use; the name's dots part folders.
static int LoadThroughSource(lua_State* L) {
    // A wrong argument raises its error here, before there are C++ objects to destroy.
    const char* name = luaL_checkstring(L, 1);
    int failed = 0;
    try {
        std::string file = name;
        // The name "ui.Panel" becomes "ui/Panel"; the extension is left to the source.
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
            // A loader that finds nothing returns a text, which `require` adds to its error
            // message if the other loaders fail too.
            lua_pushlstring(L, places.data(), places.size());
        }
    } catch (const std::exception& e) {
        lua_pushstring(L, e.what());
        failed = 1;
    }
    // lua_error does not return, so it waits until the strings and RunningOn of the block above
    // are destroyed.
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

LuaState::LuaState() : L(luaL_newstate()), running(L), link(std::make_shared<ScriptStateLink>()) {
    if (!L) throw std::bad_alloc();
    luaJIT_setmode(L, 0, LUAJIT_MODE_ENGINE | LUAJIT_MODE_OFF);
    link->state = this;
    // From finds the LuaState through this entry, so it is set before libraries and registration.
    lua_pushlightuserdata(L, const_cast<char*>(&stateKey));
    lua_pushlightuserdata(L, this);
    lua_rawset(L, LUA_REGISTRYINDEX);
    luaL_openlibs(L);
    // Weak values, or this table would itself keep each userdata alive and nothing would ever be
    // released.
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
    // Makes a second call harmless, such as the destructor's after an explicit Dispose.
    if (std::exchange(closed, true)) return;
    engine::LogInfo("LuaState destroy");
    {
        // References learn of the closing before the state goes. Ids waiting for release can be
        // dropped, because lua_close frees the registry with them.
        std::lock_guard guard(link->lock);
        link->state = nullptr;
        link->released.clear();
    }
    // Closing runs the finalizers of the remaining userdata, which point to the translator, so it
    // is emptied only afterwards.
    lua_close(L);
    nodes.clear();
    callbacks.clear();
    // The objects die with `old` at the end of the function, when translator is already a fresh,
    // empty one.
    auto old = std::exchange(translator, ObjectTranslator());
}

// Coroutines share the registry of their main state, so each of them leads to the same LuaState.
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

// Results of the chunk are dropped, and the stack returns to its former height on success and on
// error.
void LuaState::RunChunk(std::string_view bytes, const std::string& chunkName) {
    lua_State* const L = running;
    const int top = lua_gettop(L);
    lua_pushcfunction(L, Traceback);
    if (luaL_loadbuffer(L, bytes.data(), bytes.size(), chunkName.c_str()) ||
        lua_pcall(L, 0, LUA_MULTRET, top + 1)) {
        // Copied first, since lua_settop lets go of the Lua string.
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
    // The chunk may have replaced or disposed of the source, so instance is read again.
    if (LuaFileUtils::instance) LuaFileUtils::instance->UnloadTextAssets();
}

void LuaState::DoString(std::string_view chunk, const std::string& chunkName) { RunChunk(chunk, chunkName); }

// Walks the path from the globals with raw access, so no metamethod runs. For "ui.Open", begin
// goes 0, 3, 8; passing the length 7 means that each part was looked up. A part that is not a
// table ends the walk early and counts as a miss.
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

// A new key gets an empty entry for the caller to fill before the next call, which might sweep it
// away. Sweeping waits for the map to grow: if 100 entries survive, the next sweep comes at 456.
std::weak_ptr<void>& LuaState::KnownCallback(const CallbackKey& key) {
    if (callbacks.size() >= callbacksToSweepAt) {
        std::erase_if(callbacks, [](const auto& entry) { return entry.second.expired(); });
        callbacksToSweepAt = callbacks.size() * 2 + 256;
    }
    return callbacks[key];
}
