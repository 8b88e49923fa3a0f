/*
 * Adds the platform's types to the engine's table; only the scheduler is given a place in the
 * update order, the others go in without one.
 */
#include "platform/RegisterTypes.h"

#include "core/UpdateOrder.h"
#include "platform/JsToGame.h"
#include "platform/SdkScheduler.h"
#include "platform/VellSDKManagerHandler.h"
#include "platform/WebGLPlatSetting.h"
#include "platform/WebGLTouch.h"
#include "platform/WxInputField.h"

void platform::RegisterTypes(engine::Types& types) {
    types.Add<Kestrel::SdkScheduler>(UpdateOrder::SdkScheduler);
    types.Add<JsToGame>();
    types.Add<VellSDKManagerHandler>();
    types.Add<WebGLPlatSetting>();
    types.Add<WebGLTouchInputOverride>();
    types.Add<WxInputField>();
}
