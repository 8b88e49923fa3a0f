-- The people around the hero, who come, walk and leave as the game server says.

require("connection")

local SPEED = 8   -- metres a second
local NORMAL = 7  -- load priority

local people = {}  -- by the server's numbers

local function walk(person)
    if not person.mover or not person.goal then return end
    person.mover:RotateTo(person.goal, 10)
    person.mover:MoveTo(person.goal, SPEED)
end

local function leave(id)
    local person = people[id]
    people[id] = nil
    if person.mover then person.mover:Reset() end
    SceneObjects.Release(person.request)
end

function forget_people()
    for id in pairs(people) do leave(id) end
end

on_message(FROM_SERVER.come, function(who)
    local person = {}
    people[who.id] = person
    local function appear()
        if people[who.id] ~= person then return end
        person.request = SceneObjects.Create("actors/villagers", who.kind, true, function(id, object)
            if not object then
                SceneObjects.Release(id)
                return try_later(appear)
            end
            person.mover = object:GetComponent(MoveableObject)
            person.mover:SetPosition(who.x, 0, who.z)
            walk(person)
        end, NORMAL)
    end
    appear()
    print_log("a " .. who.kind .. " comes")
end)

on_message(FROM_SERVER.walk, function(way)
    people[way.id].goal = Vector3(way.x, 0, way.z)
    walk(people[way.id])
end)

on_message(FROM_SERVER.leave, function(who)
    leave(who.id)
    print_log("somebody leaves")
end)
