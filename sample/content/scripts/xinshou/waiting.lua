-- For coroutines: waits for what takes its time.

local NORMAL = 7  -- load priority
local PAUSE = 1   -- seconds before what couldn't be had is asked for again

function wait_until(is_so)
    while not is_so() do WaitForSeconds(0) end
end

-- Returns the object, and the number by which it is released.
function create(bundle, asset, parent)
    while true do
        local made, has_ended
        local id = SceneObjects.Create(bundle, asset, false, function(_, object)
            made, has_ended = object, true
        end, NORMAL, parent)
        wait_until(function() return has_ended end)
        if made then return made, id end
        SceneObjects.Release(id)
        WaitForSeconds(PAUSE)
    end
end
