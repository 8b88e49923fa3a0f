-- For coroutines: waits for what takes its time.

local NORMAL = 7  -- load priority

function wait_until(is_so)
    while not is_so() do WaitForSeconds(0) end
end

-- Returns the object, and the number by which it is released.
function create(bundle, asset, parent)
    local made
    local id = SceneObjects.Create(bundle, asset, false, function(_, object) made = object end, NORMAL, parent)
    wait_until(function() return made end)
    return made, id
end
