#include "scene/RSceneEngine.h"

namespace QelEngine::WebGL {

GetSceneNameDelegate RSceneEngine::getSceneNameAction;

}  // namespace QelEngine::WebGL
