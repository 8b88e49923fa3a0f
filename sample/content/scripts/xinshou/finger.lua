-- The player's finger: the developer tools feed its touches, so all this goes the way of a real one.

require("waiting")

local FINGER = 0
local PAUSE = 0.1  -- seconds before the next try

-- From a place on the screen by so many pixels.
function drag(from, way, frames)
    DeveloperTools.Touch(FINGER, from, from + way, frames)
    for _ = 0, frames + 1 do WaitForSeconds(0) end
end

-- Until it has worked: what is to be tapped may not be there yet.
function tap_until(is_done, find_place)
    while not is_done() do
        drag(find_place(), Vector2(0, 0), 1)
        WaitForSeconds(PAUSE)
    end
end
