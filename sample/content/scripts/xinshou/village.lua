-- Where new players begin: shows the gate until the village is here, lets the hero travel, and fetches the rest of the
-- game's scripts.

require("journey")

local ONLY_SCENE = 0  -- in place of the open one

local GATE = "scenes/gate_main"
SceneLoads.LoadScene(GATE, "gate", ONLY_SCENE, function(ok)
    print_log(village_texts.gate, ok)
    SceneOptimizeMgr.StartLoadEngineMeshs(GATE, function()
        StartCoroutine(function()
            travel()
            require("crowd")
        end)
    end)
end)

StartCoroutine(function() print_log(create("ui/effects", "welcome").name, village_texts.arrival) end)

require("sounds")

local function ignore() end
local function fetch_game()
    GameRoot.Instance:DownloadGameLuaBundles(ignore, function(ok)
        print_log("all scripts are here:", ok)
        if not ok then return try_later(fetch_game) end
        require("game")
    end)
end
fetch_game()
