#include "core/WebGLGameEngineEvent.h"

#include <string_view>

#include "assets/SceneObjects.h"
#include "assets/ShaderWarmup.h"
#include "assets/TextWarmup.h"
#include "assets/WebGLAssetPools.h"
#include "assets/WebGLStealLoad.h"
#include "base/Format.h"
#include "core/WebGLLoginLog.h"
#include "core/WebGLProfiles.h"
#include "delivery/WebGLBaseRes.h"
#include "delivery/WebGLDiskCache.h"
#include "delivery/WebGLJSGC.h"
#include "delivery/WebGLLoadUtility.h"
#include "delivery/WebGLSharedBuffers.h"
#include "delivery/WebGLStealDownload.h"
#include "engine/Log.h"

namespace QelEngine::WebGL {

void WebGLGameEngineEvent::OnExcute(const std::string& action) {
    static constexpr std::string_view Steps[] = {"LoginStep_OpenLoginView", "LoginStep_StartGame",
                                                 "LoginStep_CloseLoginView", "LoginStep_EnterGameScene"};
    engine::LogInfo(base::Format("[WebGLGameEngineEvent] OnExcute : {0}", action));
    for (size_t i = 0; i < std::size(Steps); ++i)
        if (action == Steps[i]) loginStepAction = LoginStepAction(i + 1);
    if (action == "LoginStep_EnterGameScene") OnEnterGameScene();
}

void WebGLGameEngineEvent::OnEnterGameScene() {
    WebGLDiskCache::OnEnterGameScene();
    WebGLJSGC::OnEnterGameScene();
    WebGLLoadUtility::CalcBackgroundLoadingPriority();
    ShaderWarmup::StopWarmup();
    TextWarmup::StopWarmup();
    WebGLSharedBuffers::DestroyAllUnused();
    WebGLLoginLog::TryCompleteLoginLog();
    WebGLSharedBuffers::TryCompleteLoginLog();
    WebGLProfiles::OnEnterGameScene();
}

void WebGLGameEngineEvent::OnSetNowRole(int32_t level, int32_t prof, int32_t sex) {
    roleLevel = level;
    roleProf = prof;
    roleSex = sex;
}
void WebGLGameEngineEvent::OnReqRoleLogin(int32_t level, int32_t prof, int32_t sex) {
    OnSetNowRole(level, prof, sex);
    engine::LogInfo(base::Format("[WebGLGameEngineEvent], OnReqRoleLogin: level={0}, prof={1}, sex={2}",
                                 level, prof, sex));
    if (level <= 1) WebGLBaseRes::TryAddBornScenePreloadAsset(prof, sex);
    ShaderWarmup::StartWarmup(0.3f, 0.3f);
}
void WebGLGameEngineEvent::OnRoleInfoAck(int32_t level) { roleLevel = level; }
void WebGLGameEngineEvent::OnRoleLevelUp(int32_t level) {
    roleLevel = level;
    WebGLStealDownload::OnRoleLevelChange();
    WebGLStealLoad::OnRoleLevelChange();
    WebGLDiskCache::OnRoleLevelChange();
    WebGLLoadUtility::CalcBackgroundLoadingPriority();
    WebGLProfiles::OnRoleLevelUp(level);
}

void WebGLGameEngineEvent::OnOpenLoadingSceneView() {
    WebGLAssetPools::isUseBudgetLimit = SceneObjects::isUseBudgetLimit = false;
}
void WebGLGameEngineEvent::OnCloseLoadingSceneView() {
    WebGLAssetPools::isUseBudgetLimit = SceneObjects::isUseBudgetLimit = true;
}

void WebGLGameEngineEvent::SetIsInFullScreenView(bool isOpen) {
    isInFullScreenView = isOpen;
    WebGLLoadUtility::SetIsUseUIHighPriority(isOpen);
    WebGLLoadUtility::CalcBackgroundLoadingPriority();
}

void WebGLGameEngineEvent::OnOtherEvent(const std::string& eventName) {
    WebGLProfiles::OnOtherEvent(eventName);
}

void WebGLGameEngineEvent::LogStep(const std::string& step) {
    if (WebGLLoginLog::isOpenLog) WebGLLoginLog::LogStep(base::Format("[LuaLogStep] {0}", step));
}

void WebGLGameEngineEvent::OnGameStop() {
    roleLevel = roleProf = roleSex = -1;
    isInFullScreenView = false;
    loginStepAction = LoginStepAction::None;
}

}  // namespace QelEngine::WebGL
