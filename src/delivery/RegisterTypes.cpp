/*
 * Makes the string pool's settings asset known to the engine's types.
 */
#include "delivery/RegisterTypes.h"

#include "delivery/StringPool.h"

void delivery::RegisterTypes(engine::Types& types) { types.Add<QelEngine::WebGL::WebGLStringPoolSetting>(); }
