#include "scene/RSceneEngine.h"

namespace QelEngine::WebGL {

GetSceneNameDelegate RSceneEngine::getSceneNameAction;

// No scene is streamed yet.
bool RSceneEngine::TryStopMsgForLoadScene(int32_t, int32_t, std::function<void(bool)>) { return false; }

}  // namespace QelEngine::WebGL
