// Calls to the page that hosts a web build. This build has no page.
#pragma once

#include <cstdint>
#include <string>

#include "base/Typed.h"
#include "platform/HostCall.h"

// GetPlatformName gives a fixed name equal to WebGLDevice::PlatformName::pcWeb. On a web channel
// WebGLDevice::Initialize therefore ends up with IsPCWeb() true and the mobile web tests false,
// and lets the client run in the background.
class WebGLJSUtility final : public base::Typed {
    TYPED(WebGLJSUtility, base::Typed, "WebGLJSUtility")

    static std::string GetPlatformName() { return "pcWeb"; }
    // The template arguments give the result type first, then the parameters, so callers keep the
    // signatures of the page's functions.
    static constexpr auto WebJS_GetPlatformNameId = &NoHost<int32_t>;
    static constexpr auto WebJS_GetDevicePixelRatio = &NoHost<float>;
    static constexpr auto WebJS_SetDevicePixelRatio = &NoHost<void, float>;
    static constexpr auto WebJS_OpenConsole = &NoHost<>;
    static constexpr auto WebJS_OpenProfileGLRenderInfo = &NoHost<>;
    static constexpr auto WebJS_StopProfileGLRenderInfo = &NoHost<>;
    static constexpr auto WebJS_StartAutoTriggerGC = &NoHost<>;
    static constexpr auto WebJS_GC = &NoHost<void, int32_t>;
    static constexpr auto WebJS_StartProfileFrameDebug = &NoHost<>;
    static constexpr auto WebJS_StopProfileFrameDebug = &NoHost<>;
    static constexpr auto WebJS_AddProfileFrameTag = &NoHost<void, int32_t>;
};
