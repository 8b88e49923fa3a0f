-- The hero arrives in the village, looks around, rides into the next valley and home again, while things stream in
-- around him.

require("cfg_scenes")
require("waiting")
require("people")
require("finger")
require("hud")
require("bag")
require("login")
require("tester")

local VILLAGE, VALLEY = 1, 2     -- scene ids
local HOME = { 30, 26 }          -- cells of the village
local VILLAGE_GATE = { 44, 22 }
local VALLEY_GATE = { 1, 15 }
local WALK, RIDE = 20, 60        -- metres a second
local TURN = 15
local HERO_TRACK = "MainRoleActTrack"

local hero, mover, camera
local is_hero_asked    -- he and the camera are made once
local scene, scene_id  -- entered last
local is_loading       -- it isn't here yet
local entries = 0      -- how often he was sent to one
local here             -- the id of the one that the hero stands in
local placed = 0       -- how often the server has put him somewhere
local grid = GridFindWay.New()

-- ---- where the server sends him ------------------------------------------------------------------------------------

on_message(FROM_SERVER.enter_scene, function(id)
    here, is_loading = nil, true
    hold_messages(true)
    forget_people()
    local entered = cfg_scenes[id]
    scene, scene_id = entered, id
    entries = entries + 1
    local entry = entries
    local function load()
        if entry ~= entries then return end  -- a new login has sent him on
        RSceneLoads.LoadScene(entered.name, function(ok)
            print_log(entered.name, village_texts.entered, ok)
            if entry ~= entries then return end
            if not ok then return try_later(load) end
            grid:LoadData(id, entered.width, entered.height, "", entered.walkable)
            is_loading = false
            hold_messages(false)
        end)
    end
    load()
end)

local function make_hero()
    hero = create("actors/hero", "hero")
    local look = hero:GetComponent(ActorRender)
    look:SetIgnorePlaneTest(true)
    look:SetIsCastShadow(true)
    mover = hero:GetComponent(MoveableObject)
    RSceneEngine.SetFocusTransform(hero.transform)
    local rig = create("scenes/village", "camera")
    camera = CameraFollow.Bind(rig)
    camera.AutoRotation = true  -- stays behind him
    WebGLGameEngineEvent.OnRoleInfoAck(GetMainRoleLevel())
    WebGLGameEngineEvent.OnExcute("LoginStep_EnterGameScene")
end

on_message(FROM_SERVER.hero, function(place)
    local entry = entries
    StartCoroutine(function()
        wait_until(function() return not is_loading end)
        if not is_hero_asked then
            is_hero_asked = true
            make_hero()
        end
        wait_until(function() return camera end)
        if entry ~= entries then return end  -- a new login has put him elsewhere meanwhile
        mover:SetPosition(place.x, 0, place.z)
        camera.Target = hero.transform
        camera:SyncImmediateTransform()
        hero:GetComponentInChildren(ShadowProjector):UpdateForward()  -- away from this scene's light
        here = scene_id
        placed = placed + 1
    end)
end)

local function wait_for_arrival(id) wait_until(function() return here == id end) end

-- ---- what he does --------------------------------------------------------------------------------------------------

local function move_to(place, speed)
    local ended = false
    mover:SetMoveCallback(function() ended = true end)
    mover:RotateTo(place, TURN)
    mover:MoveTo(place, speed)
    wait_until(function() return ended end)
end

local function ride(cell)
    local from = hero.transform.position
    local size = scene.cellSize
    if not grid:FindWay(math.floor(from.x / size), math.floor(from.z / size), cell[1], cell[2]) then
        return print_log("no way to", cell[1], cell[2])
    end
    grid:GenerateInflexPoints(0)
    local way = {}  -- of its own: on the way he may be sent to another scene, with another grid
    for i = 0, grid:GetPathLenth() - 1 do
        local x, y = grid:GetPathPoint(i, 0, 0)
        way[i + 1] = Vector3((x + 0.5) * size, 0, (y + 0.5) * size)
    end
    for _, place in ipairs(way) do move_to(place, RIDE) end
    send(TO_SERVER.arrived, { x = hero.transform.position.x, z = hero.transform.position.z })
end

-- Without a connection nobody hears that he is at the gate, and the next login puts him back: then he rides again.
local function ride_through(gate, to)
    repeat
        wait_until(function() return here end)
        ride(gate)
        local before = placed
        wait_until(function() return here == to or placed ~= before end)
    until here == to
end

local function play_arrival()
    local object, id = create("cg/arrival", "arrival")
    object.transform.position = hero.transform.position
    local scene_play = object:GetComponent(CGController)
    scene_play:SetActorOffset(HERO_TRACK, hero.transform.position)
    scene_play:AddActor(hero, HERO_TRACK)
    local ended = false
    scene_play:SetPlayEndCallback(function() ended = true end)
    local own_camera = camera.sceneObject:GetComponentInChildren(Engine.Camera)
    own_camera.enabled = false
    scene_play:SetCameraActive(true)
    scene_play:Play()
    wait_until(function() return ended end)
    scene_play:SetCameraActive(false)
    own_camera.enabled = true
    SceneObjects.Release(id)
    print_log("the hero has looked around")
end

-- The way that the stick points, as the camera sees it.
local function walk_by_stick(right, up)
    local forward = camera.sceneObject:GetComponentInChildren(Engine.Camera).transform.forward
    local length = math.sqrt((forward.x ^ 2 + forward.z ^ 2) * (right ^ 2 + up ^ 2))
    if length == 0 then return end
    local x = (forward.x * up + forward.z * right) / length
    local z = (forward.z * up - forward.x * right) / length
    mover:MoveTo(hero.transform.position + Vector3(x, 0, z) * WALK, WALK)
end

local function push_stick()
    local from = hero.transform.position
    drag(place_of(joystick()), Vector2(0, 80), 20)
    local to = hero.transform.position
    print_log("the joystick has moved the hero:", (to.x - from.x) ^ 2 + (to.z - from.z) ^ 2 > 1)
end

local function tap_ground()
    local goal
    local listener = ClickManager.Instance:ListenClickGround(function(hit) goal = hit.point end)
    tap_until(function() return goal end, function() return Vector2(800, 300) end)
    ClickManager.Instance:UnlistenClickGround(listener)
    move_to(goal, WALK)
    print_log("a tap has moved the hero")
end

local function shoot_at(target)
    local arrow, id = create("effects/village", "arrow")
    arrow.transform.position = hero.transform.position + Vector3(0, 1.5, 0)
    local ended = false
    arrow:GetComponent(ProjectileSingle):Play(Vector3(1, 1, 1), target, 0,
        function()
            print_log("the arrow hits")
            show_damage(target, 128)
        end,
        function() ended = true end)
    wait_until(function() return ended end)
    SceneObjects.Release(id)
end

on_message(FROM_SERVER.answer, function(answer)
    print_log("the innkeeper says:", answer.text)
    chat("[smile] Innkeeper: " .. answer.text)
end)

local function tap_link()
    local is_clicked = false
    local line = chat("[flag] <button><1><line>Shoot at the smithy!</line></button>", function() is_clicked = true end)
    tap_until(function() return is_clicked end, function() return place_of(line) end)
    print_log("the link in the chat was tapped")
end

function travel()
    log_in_by_screen()
    wait_for_arrival(VILLAGE)
    open_hud(walk_by_stick, function() mover:StopMove() end)
    send(TO_SERVER.say, { text = "good day" })
    play_arrival()
    push_stick()
    tap_ground()
    look_into_bag(bag_button())
    tap_link()
    shoot_at(RSceneEngine.GetLinkTransform("smithy"))

    ride_through(VILLAGE_GATE, VALLEY)
    ride({ 12, 18 })
    ride_through(VALLEY_GATE, VILLAGE)
    ride(HOME)
    print_log("the hero is home")
    camera.AutoRotation = false
    camera:ChangeAngle(Vector2(25, 0))  -- over the village
    if WebGLChannelAgent.IsOpenProfile() then send_reports() end
end
