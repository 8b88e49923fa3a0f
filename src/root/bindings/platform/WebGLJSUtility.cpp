#include "platform/WebGLJSUtility.h"

#include "script/Binding.h"

void BindWebGLJSUtility(script::ClassTree& tree) {
    using Page = WebGLJSUtility;
    tree.Class<Page>()
        .Fn<Page::WebJS_SetDevicePixelRatio>("WebJS_SetDevicePixelRatio")
        .Fn<Page::WebJS_GetDevicePixelRatio>("WebJS_GetDevicePixelRatio")
        .Fn<Page::WebJS_OpenConsole>("WebJS_OpenConsole")
        .Fn<Page::WebJS_StartProfileFrameDebug>("WebJS_StartProfileFrameDebug")
        .Fn<Page::WebJS_StopProfileFrameDebug>("WebJS_StopProfileFrameDebug")
        .Fn<Page::WebJS_AddProfileFrameTag>("WebJS_AddProfileFrameTag");
}
