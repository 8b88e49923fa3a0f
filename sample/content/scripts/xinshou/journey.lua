-- The hero rides from the village into the next valley and home again, while things stream in around him.

require("cfg_scenes")

local VILLAGE, VALLEY = 1, 2  -- scene ids
local SPEED = 50              -- metres a second
local NORMAL = 7              -- load priority

local hero, scene
local grid = GridFindWay.New()

local function enter(id)
    local ended, ok = false, false
    scene = cfg_scenes[id]
    RSceneLoads.LoadScene(scene.name, function(success) ended, ok = true, success end)
    while not ended do WaitForSeconds(0) end
    print_log(scene.name, village_texts.entered, ok)
    grid:LoadData(id, scene.width, scene.height, "", scene.walkable)
end

local function cell_of(place)
    return math.floor(place.x / scene.cellSize), math.floor(place.z / scene.cellSize)
end
local function place_of(x, y) return Vector3((x + 0.5) * scene.cellSize, 0, (y + 0.5) * scene.cellSize) end

local function create(bundle, asset)
    local made
    SceneObjects.Create(bundle, asset, false, function(_, object) made = object end, NORMAL)
    while not made do WaitForSeconds(0) end
    return made
end

local function ride_straight(to)
    local from, start = hero.transform.position, Engine.Time.time
    local way = to - from
    local length = math.sqrt(way.x * way.x + way.z * way.z)
    local part = 0
    while part < 1 do
        WaitForSeconds(0)
        part = length > 0 and math.min((Engine.Time.time - start) * SPEED / length, 1) or 1
        hero.transform.position = from + way * part
    end
end

local function ride(x, y)
    local fromX, fromY = cell_of(hero.transform.position)
    if not grid:FindWay(fromX, fromY, x, y) then return print_log("no way to", x, y) end
    grid:GenerateInflexPoints(0)
    for i = 0, grid:GetPathLenth() - 1 do ride_straight(place_of(grid:GetPathPoint(i, 0, 0))) end
end

function travel()
    enter(VILLAGE)
    hero = create("actors/hero", "hero")
    hero.transform.position = place_of(30, 26)
    create("scenes/village", "camera").transform:SetParent(hero.transform, false)
    RSceneEngine.SetFocusTransform(hero.transform)

    ride(44, 22)
    enter(VALLEY)
    hero.transform.position = place_of(1, 15)
    ride(12, 18)
    ride(1, 15)
    enter(VILLAGE)
    hero.transform.position = place_of(44, 22)
    ride(30, 26)
end
