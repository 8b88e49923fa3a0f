-- A game that never rests: it opens and closes screens of all kinds, and does with them at any time what scripts may
-- do, also inside their callbacks. `Player` is the test.

require("hooks")
local parts = require("parts")

local NORMAL = 7        -- load priority
local MOST_SCREENS = 4  -- at once
local SCREENS = { "login", "bag", "game", "form", "chat", "pages", "carousels", "sections", "stage", "letters",
    "stick" }

local layer = Engine.SceneObject.Find("GameRoot/UILayer").transform
Engine.Object.Destroy(layer:Find("Loading").sceneObject)

local screens = {}     -- open ones: their numbers and what can be done with them
local deeds_of = {}    -- by the object's number: those of a pool come back as they were left

local is_seen = {}     -- by the screen's name

local function is_there(object) return not Engine.Object.Equals(object, nil) end
local function one_of(list) return list[Player.Any(#list) + 1] end

local function raise(screen) screen:SetSiblingIndex(1000) end

local function open(name, archive)
    local screen = { deeds = {} }
    screens[#screens + 1] = screen
    screen.id = SceneObjects.Create(archive or "ui/screens", name, Player.Any(2) == 1, function(_, object)
        if not object then return end
        local number = object:GetInstanceID()
        if not deeds_of[number] then
            deeds_of[number] = {}
            parts.listen(object.transform, deeds_of[number])
            table.insert(deeds_of[number], { part = object.transform, action = raise })
        end
        screen.deeds = deeds_of[number]
        is_seen[name] = true
        object.transform.localPosition = Vector3(Player.Any(800) - 400, Player.Any(400) - 200, 0)
    end, NORMAL, layer)
end
-- The first one is the last to go: there may be only one of its kind.
local function close()
    if #screens > 0 then SceneObjects.Release(table.remove(screens, #screens - Player.Any(#screens - 1)).id) end
end
local function any_deed()
    local deeds = #screens > 0 and one_of(screens).deeds or {}
    local deed = #deeds > 0 and one_of(deeds)
    return deed and is_there(deed.part) and deed
end
local function act()
    local deed = any_deed()
    if deed then deed.action(deed.part) end
end
-- A part of a screen; what is hidden may be a template.
local function destroy()
    local deed = any_deed()
    local object = deed and deed.part.sceneObject
    if object and object.activeInHierarchy and not Engine.Object.Equals(object.transform.parent, layer) then
        Engine.Object.DestroyImmediate(object)
    end
end

local function act_at_random()
    local chance = Player.Any(20)
    if chance == 0 and #screens < MOST_SCREENS then
        open(one_of(SCREENS))
    elseif chance == 1 and #screens > 1 then
        close()
    else
        act()
    end
end
-- A visit has seen them all before it closes any.
local function has_seen_all()
    for _, name in ipairs(SCREENS) do
        if not is_seen[name] then return false end
    end
    return true
end

-- For what the player set off.
function parts.surprise()
    if not Player.IsActing() or not has_seen_all() then return end
    if Player.Any(10) == 0 then act_at_random() end
    if Player.Any(100) == 0 then destroy() end
    if Player.Any(3000) == 0 then GameRoot.Instance:Restart() end
end

-- Effects find their shader only while somebody holds it.
local is_ready = false
AssetLoadPools.LoadAsset("shaders", "effect.shader", typeof(Engine.Shader), function()
    is_ready = true
end, NORMAL, false)

function GameUpdate()
    if not Player.IsActing() then
        while #screens > 0 do close() end
        deeds_of = {}
        collectgarbage()
    elseif #screens > 0 then
        if not has_seen_all() then return end
        for _ = 1, Player.Any(4) do act_at_random() end
    elseif is_ready then
        open("damage", "ui/fight")
        for _, name in ipairs(SCREENS) do open(name) end
    end
end
function GameStop() end
function GameFocus() end
