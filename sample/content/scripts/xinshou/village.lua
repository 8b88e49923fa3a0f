-- Where new players begin: puts a hero into the scene, then fetches the rest of the game's scripts.

local NORMAL = 7  -- load priority

SceneObjects.Create("actors/hero", "hero", true, function(id, hero)
    print_log(village_texts.arrival, hero.name)
end, NORMAL)

require("crowd")

local function ignore() end
GameRoot.Instance:DownloadGameLuaBundles(ignore, function(ok)
    print_log("all scripts are here:", ok)
    if ok then require("game") end
end)
