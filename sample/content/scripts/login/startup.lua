-- The sample's entry script: keeps a preference, counts frames, fetches the village, and restarts the client once.

require("hooks")
require("later")

local RESTART_AFTER = 60  -- frames

local runs = WebGLPlayerPrefs.GetInt("sample_runs", 0) + 1
WebGLPlayerPrefs.SetInt("sample_runs", runs)
print_log(login_texts.welcome, runs, "on channel", WebGLChannelAgent.GetChannelID())
print_log("content", GameRoot.GetAssetVersion(), "from", GameRoot.GetUpdateUrl())

-- Nobody answers there: the callback tells that, too.
UtilClient.RequestGet("http://127.0.0.1:9/hello", function(ok, text)
    print_log("request ended:", ok, text)
end, 5)

local function ignore() end
local function fetch_village()
    GameRoot.Instance:DownloadLuaBundles(ignore, function(ok)
        print_log("scripts for new players are here:", ok)
        if not ok then return try_later(fetch_village) end
        require("village")
    end)
end
fetch_village()

restarted = WebGLPlayerPrefs.GetInt("sample_restarted", 0) == 1
WebGLPlayerPrefs.SetInt("sample_restarted", 0)

local frames = 0
function GameUpdate()
    frames = frames + 1
    if frames % 60 == 0 then print_log("frame", frames) end
    if frames == RESTART_AFTER and not restarted then
        WebGLPlayerPrefs.SetInt("sample_restarted", 1)
        print_log("restarting")
        GameRoot.Instance:Restart()
    end
end

function GameStop()
    if log_out then log_out() end
    print_log("stopped after", frames, "frames")
end
function GameFocus(focused) print_log("focus", focused) end
