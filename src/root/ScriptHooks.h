// The script functions that the client looks up after the entry script ran, in that order.
#pragma once

#include <array>

#include "script/ScriptRef.h"

enum class Hook {
    GameUpdate,
    GameStop,
    GameFocus,
    GamePause,
    ExecuteGm,
    CheckMemoryLeak,
    Collectgarbage,
    GetMainRoleLevel,
    GetDebugTrackback,
    SendInfoToLuaConsole,
    WebGLRuntimeAnalyzeCallback,
    GetAbMd5,
    GetAbSize,
    GetABExtension,
    GetLuaProfileName,
    OnLuaFileChange,
    ApplicationQuit,
    OnPipelineMonitorRenderBegin,
    PlayAudio,
    GetLuaMemoryInfo,
    Count
};

class ScriptHooks {
public:
    void LookUp(LuaState& state);  // a missing one is logged and stays absent
    const ScriptRef& operator[](Hook hook) const { return functions[size_t(hook)]; }

private:
    std::array<ScriptRef, size_t(Hook::Count)> functions;
};
