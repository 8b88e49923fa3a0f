/*
 * Fills an array of script functions by name, so that callers reach each one through its Hook
 * value instead of a lookup by string.
 */
#include "root/ScriptHooks.h"

#include "script/LuaState.h"

static constexpr const char* Names[] = {
    "GameUpdate",
    "GameStop",
    "GameFocus",
    "GamePause",
    "ExecuteGm",
    "CheckMemoryLeak",
    "Collectgarbage",
    "GetMainRoleLevel",
    "GetDebugTrackback",
    "SendInfoToLuaConsole",
    "WebGLRuntimeAnalyzeCallback",
    "GetAbMd5",
    "GetAbSize",
    "GetABExtension",
    "GetLuaProfileName",
    "OnLuaFileChange",
    "ApplicationQuit",
    "OnPipelineMonitorRenderBegin",
    "PlayAudio",
    "GetLuaMemoryInfo",
};
// Compares only the counts. Names in another order than Hook would pass and call the wrong
// function.
static_assert(std::size(Names) == size_t(Hook::Count));

void ScriptHooks::LookUp(LuaState& state) {
    for (size_t i = 0; i < functions.size(); ++i) functions[i] = state.GetFunction(Names[i], true);
}
