// Calls between the client and the scripts that belong to no service of their own.
#pragma once

#include <optional>
#include <string>

#include "base/Typed.h"
#include "engine/SceneObject.h"
#include "script/ScriptRef.h"

class Text;

class LuaCall : public base::Typed {
    TYPED(LuaCall, base::Typed, "LuaCall")

    static void Initialize(LuaState* state);
    static std::optional<std::string> C2LuaGetSceneName(int32_t sceneId);
    static void SetGoName(const engine::Ref<engine::SceneObject>& sceneObject, int32_t nameId);
    static void SetTextStr(const engine::Ref<Text>& text, int32_t strId);
    static void SetIsUseLuaLogLimit(bool value);
    static bool IsStealLoadCollecting() { return false; }
    static void SetIsUseSharedPropertyBlock(bool value);
    static void SetLoadUpdateLoopInHighPriority(int32_t value) { updateLoopInHighPriority = value; }
    static void SetSetalDownloadSettingId(int32_t settingId);  // which lists are fetched ahead of time
    static void OpenShaderPrecisionOptimize(const std::string&) {}
    static void SetDonotDestroyGoAndAttach(const std::string& abName, const std::string& assetName);

    static int32_t updateLoopInHighPriority;  // passes over the pools a frame while the UI goes first
    static ScriptRef c2LuaGetSceneName;
};
