-- The screens, each made from its template in the archive ui/screens.

require("waiting")
require("finger")

local layer = Engine.SceneObject.Find("GameRoot/UILayer").transform
local camera = Engine.SceneObject.Find("GameRoot/UICamera"):GetComponent(Engine.Camera)

-- Returns a function that finds a part of the screen by its name, and one that closes it.
function open_screen(name)
    local screen, id = create("ui/screens", name, layer)
    WebGLGameEngineEvent.OnOtherEvent("OpenView " .. name)
    local names = screen:GetComponent(UINameTable)
    local function find(part, class)
        local object = names:Find(part)
        return class and object:GetComponent(class) or object
    end
    return find, function()
        SceneObjects.Release(id)
        WebGLGameEngineEvent.OnOtherEvent("CloseView " .. name)
    end
end

-- The pixel where a part of a screen has its pivot.
function place_of(part)
    local place = camera:WorldToScreenPoint(part.transform.position)
    return Vector2(place.x, place.y)
end

-- By the finger.
function press(button)
    local is_pressed = false
    button:GetComponent(Engine.UI.Button):SetClickListener(function() is_pressed = true end)
    tap_until(function() return is_pressed end, function() return place_of(button) end)
end

-- Where something has to be among the screens to cover this place of the village.
function place_over(position)
    return camera:ScreenToWorldPoint(Engine.Camera.main:WorldToScreenPoint(position))
end

-- Darkens the guide's screen but for this part, and waits until the player has seen which one is meant.
function point_at(guide, part)
    guide.uiRect = part.transform
    guide.rootRect = guide.sceneObject.transform
    guide.cam = camera
    guide.sceneObject:SetActive(true)
    guide:DoChangeEffect()
    WaitForSeconds(1)
end
