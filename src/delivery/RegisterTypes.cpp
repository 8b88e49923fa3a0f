#include "delivery/RegisterTypes.h"

#include "delivery/StringPool.h"
#include "delivery/WebGLBaseRes.h"

void RegisterDeliveryTypes(engine::Types& types) {
    types.Add<QelEngine::WebGL::WebGLBaseResSetting>();
    types.Add<QelEngine::WebGL::WebGLStringPoolSetting>();
}
