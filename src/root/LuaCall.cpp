/*
 * Connects scripts and client services through static functions that mostly pass their arguments
 * straight on. Initialize has to run with a live script state before a scene name can be asked
 * for: it looks up the script function that C2LuaGetSceneName calls, then gives that bridge to the
 * scene engine. Object names and texts arrive as ids, which the string pool turns into strings.
 */
#include "root/LuaCall.h"

#include "assets/WebGLBaseRes.h"
#include "assets/WebGLStealLoad.h"
#include "core/NameCache.h"
#include "core/WebGLLogs.h"
#include "delivery/StringPool.h"
#include "delivery/WebGLStealDownload.h"
#include "render/MaterialPropertyBlocks.h"
#include "scene/RSceneEngine.h"
#include "script/ScriptCall.h"
#include "ui/text/Text.h"

using namespace QelEngine::WebGL;

int32_t LuaCall::updateLoopInHighPriority = 2;
ScriptRef LuaCall::c2LuaGetSceneName;

// A null state throws before either the script function or the scene engine's hook is touched.
void LuaCall::Initialize(LuaState* state) {
    if (!state) throw script::MissingObject();
    c2LuaGetSceneName = state->GetFunction("RsceneEngine_GetSceneName", true);
    RSceneEngine::getSceneNameAction = C2LuaGetSceneName;
}

std::optional<std::string> LuaCall::C2LuaGetSceneName(int32_t sceneId) {
    return script::Invoke<std::optional<std::string>>(c2LuaGetSceneName, sceneId);
}

void LuaCall::SetGoName(const engine::Ref<engine::SceneObject>& sceneObject, int32_t nameId) {
    const std::string& name = StringPool::GetString(nameId);
    ObjectNames::Instance().SetObjectName(sceneObject, name);
    ObjectNameMgr::Instance().SetObjectName(sceneObject, name);  // what scripts read follows
}

void LuaCall::SetTextStr(const engine::Ref<Text>& text, int32_t strId) {
    text->SetText(StringPool::GetString(strId));
}

void LuaCall::SetIsUseLuaLogLimit(bool value) { WebGLLogs::SetIsUseLuaLogLimit(value); }

void LuaCall::SetIsUseSharedPropertyBlock(bool value) {
    MaterialPropertyBlocks::isUseSharedProperytBlock = value;
}

// Downloading and loading get the same id, so both follow one setting.
void LuaCall::SetSetalDownloadSettingId(int32_t settingId) {
    WebGLStealDownload::SetUseSttingId(settingId);
    WebGLStealLoad::SetUseSttingId(settingId);
}

void LuaCall::SetDonotDestroyGoAndAttach(const std::string& abName, const std::string& assetName) {
    WebGLBaseRes::SetDonotDestroyGoAndAttach(abName, assetName);
}
