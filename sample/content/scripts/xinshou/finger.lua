-- The player's finger: the developer tools feed its touches, so all this goes the way of a real one.

require("waiting")

local camera = Engine.SceneObject.Find("GameRoot/UICamera"):GetComponent(Engine.Camera)
local FINGER = 0
local PAUSE = 0.1  -- seconds before the next try

-- Where a part of a screen is seen.
function place_of(object)
    local place = camera:WorldToScreenPoint(object.transform.position)
    return Vector2(place.x, place.y)
end

function tap(place) DeveloperTools.Touch(FINGER, place, place, 1) end

-- Until it has worked: what is to be tapped may not be there yet.
function tap_until(is_done, find_place)
    while not is_done() do
        tap(find_place())
        WaitForSeconds(PAUSE)
    end
end
