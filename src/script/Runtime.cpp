// The bridge's own script side: value types, 64-bit integers, beats and waiting.
#include "script/Binding.h"

// Must run after InstallRuntime: valueType fetches its metatables from the registry by name, and a
// missing one would be nil and stop the script. Parts left out become 0, so Vector3(1) is (1, 0,
// 0), and a plain number serves for every part: Vector2(1, 2) * 3 gives (3, 6). LuaRoutines is
// looked up only when a coroutine waits, so it may be registered later than this script. What it
// gets from wait must be called after the yield, not at once, because a coroutine that is still
// running can't be resumed.
static constexpr std::string_view RuntimeScript = R"lua(
local values = debug.getregistry() -- holds the metatables that the client gives its vectors

local function valueType(name, parts, combine)
    local T = values[name]
    T.__index = T
    T.New = function(...)
        local v, given = {}, {...}
        for i, part in ipairs(parts) do v[part] = given[i] or 0 end
        return setmetatable(v, T)
    end
    T.__eq = function(a, b)
        for _, part in ipairs(parts) do if a[part] ~= b[part] then return false end end
        return true
    end
    T.__tostring = function(v)
        local texts = {}
        for i, part in ipairs(parts) do texts[i] = tostring(v[part]) end
        return "(" .. table.concat(texts, ", ") .. ")"
    end
    if combine then
        local function each(f)
            return function(a, b)
                local v = {}
                for _, part in ipairs(parts) do
                    v[part] = f(type(a) == "table" and a[part] or a, type(b) == "table" and b[part] or b)
                end
                return setmetatable(v, T)
            end
        end
        T.__add = each(function(a, b) return a + b end)
        T.__sub = each(function(a, b) return a - b end)
        T.__mul = each(function(a, b) return a * b end)
        T.__div = each(function(a, b) return a / b end)
        T.__unm = function(v) return v * -1 end
    end
    _G[name] = setmetatable(T, {__call = function(_, ...) return T.New(...) end})
end
valueType("Vector2", {"x", "y"}, true)
valueType("Vector3", {"x", "y", "z"}, true)
valueType("Vector4", {"x", "y", "z", "w"}, true)
valueType("Color", {"r", "g", "b", "a"}, true)
valueType("Quaternion", {"x", "y", "z", "w"})
valueType("Rect", {"x", "y", "width", "height"})

function typeof(class) return class end

-- Beats: listeners that the client calls every frame. One that is removed meanwhile isn't called any more;
-- one that is added waits for the next beat.
local Beat = {}
Beat.__index = Beat
function Beat:Add(func, obj)
    self.list[#self.list + 1] = {func = func, obj = obj}
end
function Beat:Remove(func, obj)
    for i, entry in ipairs(self.list) do
        if entry.func == func and entry.obj == obj then
            entry.gone = true
            local left = {}
            for j, other in ipairs(self.list) do if j ~= i then left[#left + 1] = other end end
            self.list = left
            return
        end
    end
end
function Beat:Clear()
    for _, entry in ipairs(self.list) do entry.gone = true end
    self.list = {}
end
function Beat:__call(...)
    if self.before then self.before(...) end
    local list = self.list
    for i = 1, #list do
        local entry = list[i]
        if not entry.gone then
            if entry.obj ~= nil then entry.func(entry.obj) else entry.func() end
        end
    end
end
Time = {deltaTime = 0, unscaledDeltaTime = 0, fixedDeltaTime = 0}
UpdateBeat = setmetatable({list = {}, before = function(delta, unscaledDelta)
    Time.deltaTime, Time.unscaledDeltaTime = delta, unscaledDelta
end}, Beat)
LateUpdateBeat = setmetatable({list = {}}, Beat)
FixedUpdateBeat = setmetatable({list = {}, before = function(delta) Time.fixedDeltaTime = delta end}, Beat)

-- Coroutines that wait for the client. An error ends the coroutine and is logged by what resumed it.
local stopped = setmetatable({}, {__mode = "k"})
local function resume(co, ...)
    if stopped[co] then return end
    local ok, message = coroutine.resume(co, ...)
    if not ok then error(debug.traceback(co, message), 0) end
end
local function wait(start)
    assert(coroutine.isyieldable(), "only a coroutine can wait")
    local co = coroutine.running()
    start(function() resume(co) end)
    return coroutine.yield()
end
function StartCoroutine(func, ...)
    local co = coroutine.create(func)
    resume(co, ...)
    return co
end
function StopCoroutine(co) stopped[co] = true end
function WaitForSeconds(seconds) return wait(function(go) LuaRoutines.AfterSeconds(seconds, go) end) end
function WaitForNextFrame() return wait(LuaRoutines.AtNextFrame) end
function WaitForEndOfFrame() return wait(LuaRoutines.AtEndOfFrame) end
function Yield(operation) return wait(function(go) LuaRoutines.WhenDone(operation, go) end) end
)lua";

// Serves as "__tostring". The text is made from the integer itself, so all digits survive; going
// through a script number, a double, 9007199254740993 would come out as 9007199254740992.
static int WideText(lua_State* L) {
    return script::Protect(L, [L] {
        script::Kind<std::string>::Push(L, std::to_string(script::Kind<int64_t>::Get(L, 1)));
        return 1;
    });
}

// The operation is a template argument, so each instantiation is a plain function without
// captures, as a Lua function table needs.
template <auto Operation>
static int Combine(lua_State* L) {
    return script::Protect(L, [L] {
        // As unsigned: a sum that leaves the range wraps instead of being undefined.
        uint64_t a = script::Kind<uint64_t>::Get(L, 1), b = script::Kind<uint64_t>::Get(L, 2);
        // The low 64 bits of a sum, difference or product are the same for signed and unsigned
        // operands, so this serves negative values too: 2 - 3 gives 2^64 - 1, which has the bits
        // of -1.
        script::Kind<uint64_t>::Push(L, Operation(a, b));
        return 1;
    });
}
// Reads its operands as signed, unlike Combine, because order depends on the sign: as unsigned
// numbers -1 would come after 1. Lua derives ">" and ">=" from "__lt" and "__le" by swapping the
// operands. It asks "__eq" only about two values of the same type, so in scripts a wide integer
// never equals a plain number.
template <auto Relation>
static int Compare(lua_State* L) {
    return script::Protect(L, [L] {
        lua_pushboolean(L, Relation(script::Kind<int64_t>::Get(L, 1), script::Kind<int64_t>::Get(L, 2)));
        return 1;
    });
}

// Called with the array and an index that counts from 0, unlike Lua's own tables: an array of
// length 3 has the items 0, 1 and 2.
static int ArrayItem(lua_State* L) {
    return script::Protect(L, [L] {
        const auto& array = script::SelfAt<script::Array>(L);
        int index = script::Kind<int>::Get(L, 2);
        // The index is signed, so both ends need the test before PushItem gets it.
        if (index < 0 || index >= array.Length()) throw ScriptError("index outside the array");
        array.PushItem(L, index);
        return 1;
    });
}

// Creates the named metatables that the conversions in Values.cpp look up, so it has to run before
// any vector or wide integer is pushed; until then the lookup gives nil. It also empties the
// stack, so a caller can't keep values there across the call.
void LuaState::InstallRuntime() {
    for (const char* type : {"Vector2", "Vector3", "Vector4", "Quaternion", "Color", "Rect"})
        luaL_newmetatable(L, type);
    // Created last, so that it lies on top of the stack when the loop below fills it.
    luaL_newmetatable(L, "int64");
    // Has no closing null entry, because the loop below knows the array's length; luaL_register
    // would need one.
    static constexpr luaL_Reg Operations[] = {
        {"__add", Combine<[](uint64_t a, uint64_t b) { return a + b; }>},
        {"__sub", Combine<[](uint64_t a, uint64_t b) { return a - b; }>},
        {"__mul", Combine<[](uint64_t a, uint64_t b) { return a * b; }>},
        {"__eq", Compare<[](int64_t a, int64_t b) { return a == b; }>},
        {"__lt", Compare<[](int64_t a, int64_t b) { return a < b; }>},
        {"__le", Compare<[](int64_t a, int64_t b) { return a <= b; }>},
        {"__tostring", WideText},
    };
    for (const luaL_Reg& operation : Operations) {
        lua_pushcfunction(L, operation.func);
        lua_setfield(L, -2, operation.name);
    }
    // Drops the seven metatables together; the registry keeps them alive.
    lua_settop(L, 0);

    BeginModule("");
    script::ClassTree(*this).Class<script::Array>().Get<&script::Array::Length>("Length");
    EndModule();
    // PushClass leaves the class's table on top, so once the function is pushed the table is at
    // -2.
    PushClass(L, script::Array::Info);
    lua_pushcfunction(L, ArrayItem);
    lua_setfield(L, -2, "__item");
    lua_settop(L, 0);
}

// The "=" tells Lua to show the rest of the name as it stands, so error messages say "runtime"
// instead of quoting the source.
void LuaState::StartRuntime() { DoString(RuntimeScript, "=runtime"); }
