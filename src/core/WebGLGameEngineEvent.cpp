/*
 * Stores what the scripts report in static fields, runs the matching list of reactions, and passes
 * some events on to WebGLProfiles. The fields are written first because the reactions are handed
 * no values here and have to look them up.
 */
#include "core/WebGLGameEngineEvent.h"

#include "base/Format.h"
#include "core/WebGLLoginLog.h"
#include "core/WebGLProfiles.h"
#include "engine/Log.h"

namespace QelEngine::WebGL {

void WebGLGameEngineEvent::OnExcute(const std::string& action) {
    static constexpr std::string_view Steps[] = {"LoginStep_OpenLoginView", "LoginStep_StartGame",
                                                 "LoginStep_CloseLoginView", "LoginStep_EnterGameScene"};
    engine::LogInfo(base::Format("[WebGLGameEngineEvent] OnExcute : {0}", action));
    // LoginStepAction::None is 0, so entry i stands for value i + 1: "LoginStep_StartGame" at
    // index 1 gives 2. The order of `Steps` must follow the enum. An unknown action leaves the
    // last step as it was.
    for (size_t i = 0; i < std::size(Steps); ++i)
        if (action == Steps[i]) loginStepAction = LoginStepAction(i + 1);
    if (action != "LoginStep_EnterGameScene") return;
    ServiceOrder::Run(reactions.enterGameScene);
    // Comes after the reactions, so profiling that one of them opens still hears of the scene.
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
    ServiceOrder::Run(reactions.reqRoleLogin);
}
// Takes over the level without running any reaction, unlike OnRoleLevelUp.
void WebGLGameEngineEvent::OnRoleInfoAck(int32_t level) { roleLevel = level; }
void WebGLGameEngineEvent::OnRoleLevelUp(int32_t level) {
    roleLevel = level;
    ServiceOrder::Run(reactions.roleLevelUp);
    WebGLProfiles::OnRoleLevelUp(level);
}

void WebGLGameEngineEvent::OnOpenLoadingSceneView() { ServiceOrder::Run(reactions.openLoadingSceneView); }
void WebGLGameEngineEvent::OnCloseLoadingSceneView() { ServiceOrder::Run(reactions.closeLoadingSceneView); }

void WebGLGameEngineEvent::SetIsInFullScreenView(bool isOpen) {
    isInFullScreenView = isOpen;
    // Runs on opening and on closing alike; a reaction reads `isInFullScreenView` to tell them
    // apart.
    ServiceOrder::Run(reactions.fullScreenView);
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
    ServiceOrder::Run(reactions.gameStop);
}

}  // namespace QelEngine::WebGL
