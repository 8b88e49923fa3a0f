-- The scripts' profiler: what each function took, in milliseconds of processor time and kilobytes, from call to return.

local CPU, SUMMARY = 0, 1  -- kinds of report

local kind
local functions = {}  -- by their names
local stacks          -- the open calls of each coroutine
local own_time, own_memory = 0, 0  -- of the profiler itself

local function new_counts()
    return { count = 0, time = 0, total_time = 0, memory = 0, total_memory = 0, self_memory = 0, total_self_memory = 0 }
end

-- The largest call, and the sum of all.
local function add(counts, figure, amount)
    counts[figure] = math.max(counts[figure], amount)
    counts["total_" .. figure] = counts["total_" .. figure] + amount
end

local function close(stack, time, memory)
    local call = table.remove(stack)
    local taken = math.max(memory - call.memory, 0)  -- unless old memory was freed meanwhile
    local counts = functions[call.name] or new_counts()
    functions[call.name] = counts
    counts.count = counts.count + 1
    add(counts, "time", time - call.time)
    add(counts, "memory", taken)
    add(counts, "self_memory", math.max(taken - call.inner, 0))
    local caller = stack[#stack]
    if caller then caller.inner = caller.inner + taken end
end

-- A call that ended in another one, or in an error, has no return of its own.
local function close_until(stack, func, time, memory)
    while stack[1] and stack[#stack].func ~= func do close(stack, time, memory) end
end

local function on_event(event, time, memory)
    local thread = coroutine.running() or "main"
    local stack = stacks[thread] or {}
    stacks[thread] = stack
    local info = debug.getinfo(3, "Sf")
    if stack.left then  -- what others did while it waited isn't its own
        for _, call in ipairs(stack) do
            call.time, call.memory = call.time + time - stack.left.time, call.memory + memory - stack.left.memory
        end
        stack.left = nil
    end
    if info.func == coroutine.yield then
        stack.left = { time = time, memory = memory }
    elseif event == "return" then
        close_until(stack, info.func, time, memory)
        if stack[1] then close(stack, time, memory) end
    elseif info.what ~= "C" then
        local caller = debug.getinfo(4, "Sf")
        if not caller or caller.what ~= "C" then close_until(stack, caller and caller.func, time, memory) end
        stack[#stack + 1] = { func = info.func, name = info.short_src .. ":" .. info.linedefined, time = time,
                              memory = memory, inner = 0 }
    end
end

local function now() return os.clock() * 1000, collectgarbage("count") end

local function hook(event)
    local time, memory = now()
    on_event(event, time - own_time, memory - own_memory)
    local later, more = now()
    own_time, own_memory = own_time + later - time, own_memory + more - memory
end

function StartLuaProfile(new_kind)
    kind, functions, stacks = new_kind, {}, setmetatable({}, { __mode = "k" })
    debug.sethook(hook, "cr")
end

-- As the report of its kind wants them.
function GetLuaProfileInfo()
    if kind == CPU then return require("cjson").encode(functions) end
    local lines = {}
    for name, f in pairs(functions) do
        local columns = kind == SUMMARY and { f.time, f.total_time, f.memory, f.total_memory }
            or { f.memory, f.total_memory, f.self_memory, f.total_self_memory }
        lines[#lines + 1] = ("lua,%s,%.0f,%.0f,%.0f,%.0f,%d"):format(name, columns[1], columns[2], columns[3],
            columns[4], f.count)
    end
    return table.concat(lines, "\n")
end

function StopLuaProfile()
    debug.sethook()
    return GetLuaProfileInfo()
end

function CheckProfileIsNeedComplete() return false end
