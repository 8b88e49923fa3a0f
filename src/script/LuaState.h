// One script state: its libraries, the module tree under construction, and everything it shares with the
// client.
#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "base/Typed.h"
#include "script/ObjectTranslator.h"
#include "script/ScriptRef.h"

struct lua_State;
using LuaCSFunction = int (*)(lua_State*);

// Outlives its state, so that references know that it was closed.
struct ScriptStateLink {
    std::mutex lock;
    LuaState* state = nullptr;
    std::vector<int> released;  // ids whose last holder is gone
};

struct ScriptRefNode {
    std::shared_ptr<ScriptStateLink> link;
    int id;
    bool disposed = false;
    ~ScriptRefNode();
};

// A member as one state knows it: what its wrapper needs, in one upvalue.
struct ScriptMember {
    LuaState* state;
    const void* member;    // a Member or a Variable of Binding.h, or a callback's TypeInfo
    std::string fullName;  // the client's own, with class and namespace
    std::string name;
};

class LuaState final : public base::Typed {
    TYPED(LuaState, base::Typed, "LuaState")

    LuaState();
    ~LuaState() override;
    LuaState(const LuaState&) = delete;

    lua_State* const L;
    ObjectTranslator translator;

    // ---- libraries, globals, members: into the module or class that is open ----
    void OpenLibs(LuaCSFunction open);  // leaves the library's table on the stack
    void BeginPreLoad();                // what is registered until EndPreLoad enters package.preload
    void AddPreLoad(std::string_view path, LuaCSFunction opener);  // "Module.Class"
    void EndPreLoad();
    // Around the registration of a class whose path a script requires; its table is what `to` is given.
    void BeginPreModule(std::string_view name);
    void EndPreModule(lua_State* to, const base::TypeInfo& type);
    void BeginModule(std::string_view name);  // empty: the global table
    void EndModule();
    void BeginClass(const base::TypeInfo& type, std::string_view name);
    void BeginStaticLibs(std::string_view name);
    void EndClass();
    // Their names pass through the downloaded renaming table.
    void RegFunction(std::string_view name, LuaCSFunction function, ScriptMember* member = nullptr);
    void RegVar(std::string_view name, LuaCSFunction get, LuaCSFunction set, ScriptMember* member = nullptr);
    ScriptMember* Bind(const void* member, std::string_view className, std::string_view name);

    // Pushes the class table of a type, made on demand, linked to its base's.
    void PushClass(lua_State* to, const base::TypeInfo& type);

    // ---- running ----
    void Start();
    void DoFile(const std::string& fileName);
    void DoString(std::string_view chunk, const std::string& chunkName);
    ScriptRef GetFunction(const std::string& path, bool beLogMiss);
    void Collect();  // once or more a frame: what finalizers and the collector let go
    void Dispose();  // closes the state; references to it become silent
    bool IsClosed() const { return closed; }

    // ---- values ----
    ScriptRef Reference(lua_State* at, int index);  // a function or table; nil gives none
    void Push(lua_State* to, const ScriptRef& ref);
    void Push(lua_State* to, const ScriptObject& object);  // nil when there is none
    void Push(lua_State* to, const ScriptValue& value);
    ScriptValue ValueAt(lua_State* at, int index);
    static LuaState& From(lua_State* L);

    // Callbacks made from script functions, shared while somebody holds them: by type, function and self.
    struct CallbackKey {
        const void* type;
        int function, self;
        bool withSelf;
        bool operator==(const CallbackKey&) const = default;
    };
    struct CallbackHash {
        size_t operator()(const CallbackKey& k) const {
            return std::hash<const void*>()(k.type) ^ size_t(k.function) << 20 ^ size_t(k.self) << 1 ^
                   size_t(k.withSelf);
        }
    };
    std::weak_ptr<void>& KnownCallback(const CallbackKey& key);

    // The coroutine that called into the client, or the main one: callbacks run on top of it.
    lua_State* running;
    int calls = 0;  // into scripts, one within the other

private:
    struct OpenTable {
        bool isClass;
        std::string name;
    };
    void OpenNamed(std::string_view name);
    void InstallRuntime();
    void StartRuntime();
    void RunChunk(std::string_view bytes, const std::string& chunkName);
    void ReleaseReferences();

    std::shared_ptr<ScriptStateLink> link;
    std::unordered_map<int, std::weak_ptr<ScriptRefNode>> nodes;
    std::deque<ScriptMember> members;
    std::unordered_map<const base::TypeInfo*, int> classTables;  // references in the registry
    std::vector<OpenTable> open;
    int values = 0;      // registry: weak table slot -> script value
    int idsByValue = 0;  // registry: referenced value -> id
    int valuesById = 0;
    int lastId = 0;
    std::unordered_map<CallbackKey, std::weak_ptr<void>, CallbackHash> callbacks;
    size_t callbacksToSweepAt = 256;
    bool closed = false;
};

// While it lives, what the client asks of the scripts runs on the coroutine that called it.
class RunningOn {
public:
    RunningOn(LuaState& s, lua_State* L) : state(s), before(std::exchange(s.running, L)) {}
    ~RunningOn() { state.running = before; }
    RunningOn(const RunningOn&) = delete;

private:
    LuaState& state;
    lua_State* const before;
};

// Where a script value stands for a client object. Null for anything else.
struct ScriptInstance {
    const void* mark;
    ObjectTranslator* table;
    int slot;
    uint32_t serial;
    base::Typed* Get() const { return table->At(slot, serial); }
};
ScriptInstance* InstanceAt(lua_State* L, int index);

int Traceback(lua_State* L);  // message handler of all protected calls
