-- What the client calls of the scripts by name; GameUpdate, GameStop and GameFocus stand in startup.lua.

function GamePause(paused) print_log("paused:", paused) end
function ApplicationQuit() end
function ScreenSizeChange() end

require("profile")

-- for the scene
function GetMainRoleLevel() return 1 end
function RsceneEngine_GetSceneName(sceneId)
    local scene = cfg_scenes and cfg_scenes[sceneId]
    return scene and scene.name or ""
end
function PlayAudio(bundleName, assetName) print_log("audio:", bundleName, assetName) end
function OnPipelineMonitorRenderBegin() end

-- for content that scripts load by themselves; the sample has none
function GetAbMd5() return "" end
function GetAbSize() return 0 end
function GetABExtension() return "" end

-- for developers
function ExecuteGm(command) print_log("command:", command) end
function SendInfoToLuaConsole(text) print_log(text) end
function Collectgarbage(option) return collectgarbage(option) end
function GetLuaMemoryInfo() return Vector2(collectgarbage("count") / 1024, 0) end
function GetDebugTrackback() return debug.traceback() end
function GetLuaProfileName() return "sample" end
function CheckMemoryLeak() end
function WebGLRuntimeAnalyzeCallback() end
function OnLuaFileChange(path) print_log("changed:", path) end
