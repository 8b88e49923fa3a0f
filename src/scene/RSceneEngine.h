// Streams the game's scenes.
#pragma once

#include "script/CallbackTypes.h"

namespace QelEngine::WebGL {

class RSceneEngine {
public:
    static GetSceneNameDelegate getSceneNameAction;  // maps a server's scene id to a scene name
};

}  // namespace QelEngine::WebGL
