// Where the scripts report the state of the game; keeps it for the resource system and tells who reacts to
// it.
#pragma once

#include <cstdint>
#include <string>

#include "base/Typed.h"
#include "core/ServiceStep.h"

namespace QelEngine::WebGL {

class WebGLGameEngineEvent final : public base::Typed {
    TYPED(WebGLGameEngineEvent, base::Typed, "QelEngine.WebGL.WebGLGameEngineEvent")

    enum class LoginStepAction {
        None,
        LoginStep_OpenLoginView,
        LoginStep_StartGame,
        LoginStep_CloseLoginView,
        LoginStep_EnterGameScene
    };

    static void OnExcute(const std::string& action);
    static void OnSetNowRole(int32_t level, int32_t prof, int32_t sex);
    static void OnReqRoleLogin(int32_t level, int32_t prof, int32_t sex);
    static void OnRoleInfoAck(int32_t level);
    static void OnRoleLevelUp(int32_t level);
    static void OnOpenLoadingSceneView();  // what it hides may load without limits
    static void OnCloseLoadingSceneView();
    static void SetIsInFullScreenView(bool isInFullScreenView);
    static void OnOtherEvent(const std::string& eventName);
    static void LogStep(const std::string& step);
    static void OnRequireGameLuaBegin() {}
    static void OnRequireGameLuaEnd() {}
    static void OnGameStop();

    // -1 until the scripts report a role.
    static inline int32_t roleLevel = -1, roleProf = -1, roleSex = -1;
    static inline bool isInFullScreenView = false;
    static inline LoginStepAction loginStepAction = LoginStepAction::None;

    // What each event sets off, after the state has changed; root/ fills them in.
    struct Reactions {
        std::span<const ServiceStep> enterGameScene, reqRoleLogin, roleLevelUp, openLoadingSceneView,
            closeLoadingSceneView, fullScreenView, gameStop;
    };
    static inline Reactions reactions;
};

}  // namespace QelEngine::WebGL
