-- A few hundred villagers and signs walk in, leave again, and the pools let go of what they needed. Then the device
-- turns out to be a weak one, and the village is drawn with less effort.

local URGENT = 14      -- load priority
local COUNT = 300
local STAY = 2         -- seconds
local LOW_MEMORY = 2   -- class of the device
local LOW_QUALITY = 1  -- place in the quality configuration
local KINDS = { { "actors/villagers", "guard" }, { "actors/villagers", "gardener" }, { "ui/signs", "sign" } }

local function print_pools(when) print_log("pools " .. when .. ":", DeveloperTools.DescribePools()) end

local function come()
    local ids, villagers = {}, {}
    local function add(i)
        local kind = KINDS[i % #KINDS + 1]
        ids[i] = SceneObjects.Create(kind[1], kind[2], true, function(id, villager)
            if villager then
                villagers[#villagers + 1] = villager
            else
                SceneObjects.Release(id)
                try_later(function() add(i) end)
            end
        end, URGENT)
    end
    for i = 1, COUNT do add(i) end
    return ids, villagers
end

StartCoroutine(function()
    local ids, villagers = come()
    local start = Engine.Time.time
    while #villagers < COUNT or Engine.Time.time < start + STAY do
        for i, villager in ipairs(villagers) do
            villager.transform.localPosition = Vector3(50 + i % 20, 0, 50 + (Engine.Time.time - start) * (i % 3 + 1))
        end
        WaitForSeconds(0)
    end
    print_pools("with everybody here")

    for _, id in ipairs(ids) do SceneObjects.Release(id) end
    print_pools("after they left")
    DeveloperTools.PlayDevice(LOW_MEMORY, 260)
    WaitForSeconds(10)
    QualityConfig.QualityLevel = LOW_QUALITY
    print_log("quality:", QualityConfig.QualityLevel)
    for _ = 1, 12 do
        WaitForSeconds(10)
        print_pools("later, with little memory")
    end
end)
