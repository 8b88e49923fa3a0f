-- For what failed, such as a download while there is no connection: tries it again.

local PAUSE = 1  -- seconds

function try_later(action)
    StartCoroutine(function()
        WaitForSeconds(PAUSE)
        action()
    end)
end
