-- The scripts' profiler: samples which line runs, a millisecond of processor time each.

local sampler = require("jit.profile")

local CPU = 0  -- kind of report

local kind
local samples = {}  -- of each line

local function take_sample(thread, count, state)
    if state ~= "N" and state ~= "I" then return end  -- not in a script
    local name = sampler.dumpstack(thread, "l", 1)
    samples[name] = (samples[name] or 0) + count
end

function StartLuaProfile(new_kind)
    kind, samples = new_kind, {}
    sampler.start("fi1", take_sample)
end

-- As the report of its kind wants them; memory isn't sampled.
function GetLuaProfileInfo()
    if kind == CPU then return require("cjson").encode(samples) end
    local lines = {}
    for name, count in pairs(samples) do
        lines[#lines + 1] = ("lua,%s,%d,%d,0,0,%d"):format(name, count, count, count)
    end
    return table.concat(lines, "\n")
end

function StopLuaProfile()
    sampler.stop()
    return GetLuaProfileInfo()
end

function CheckProfileIsNeedComplete() return false end
