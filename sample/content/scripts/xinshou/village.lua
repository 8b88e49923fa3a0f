-- Where new players begin: puts the village and a hero into the scene, then fetches the rest of the game's scripts.

local NORMAL = 7  -- load priority

local function put(bundle, asset)
    SceneObjects.Create(bundle, asset, false, function(_, object)
        print_log(object.name, village_texts.arrival)
    end, NORMAL)
end

put("scenes/village", "camera")
put("scenes/village", "village")
put("effects/village", "fountain")
put("effects/village", "fire")
put("ui/effects", "welcome")
put("actors/hero", "hero")

require("sounds")
require("crowd")

local function ignore() end
GameRoot.Instance:DownloadGameLuaBundles(ignore, function(ok)
    print_log("all scripts are here:", ok)
    if ok then require("game") end
end)
