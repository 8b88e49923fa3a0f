/*
 * Lets scripts report the game's progress to the engine's event hub: role login and level-up,
 * loading of the Lua code, loading screens and full-screen views. Stages with a start and a finish
 * have two separate calls, such as OnRequireGameLuaBegin and OnRequireGameLuaEnd, so a script has
 * to make both.
 */
#include "core/WebGLGameEngineEvent.h"

#include "script/Binding.h"

void BindWebGLGameEngineEvent(script::ClassTree& tree) {
    using Hub = QelEngine::WebGL::WebGLGameEngineEvent;
    tree.Class<Hub>()
        .Fn<&Hub::OnGameStop>("OnGameStop")
        .Fn<&Hub::OnExcute>("OnExcute")
        .Fn<&Hub::OnSetNowRole>("OnSetNowRole")
        .Fn<&Hub::OnReqRoleLogin>("OnReqRoleLogin")
        .Fn<&Hub::OnRoleInfoAck>("OnRoleInfoAck")
        .Fn<&Hub::OnRequireGameLuaBegin>("OnRequireGameLuaBegin")
        .Fn<&Hub::OnRequireGameLuaEnd>("OnRequireGameLuaEnd")
        .Fn<&Hub::OnRoleLevelUp>("OnRoleLevelUp")
        .Fn<&Hub::OnOpenLoadingSceneView>("OnOpenLoadingSceneView")
        .Fn<&Hub::OnCloseLoadingSceneView>("OnCloseLoadingSceneView")
        .Fn<&Hub::SetIsInFullScreenView>("SetIsInFullScreenView")
        .Fn<&Hub::OnOtherEvent>("OnOtherEvent")
        .Fn<&Hub::LogStep>("LogStep");
}
