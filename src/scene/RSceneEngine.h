// Streams the game's scenes.
#pragma once

#include <functional>

#include "script/CallbackTypes.h"

namespace QelEngine::WebGL {

class RSceneEngine {
public:
    static GetSceneNameDelegate getSceneNameAction;  // maps a server's scene id to a scene name

    // Whether the server's order to change to this scene has to wait for the scene's data. Then `setStop` has
    // been called with true, and is called with false at the download's end.
    static bool TryStopMsgForLoadScene(int32_t msgId, int32_t sceneId, std::function<void(bool)> setStop);
};

}  // namespace QelEngine::WebGL
