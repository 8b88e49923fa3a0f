/*
 * Settles which platform the client runs on and answers questions about it from that one stored
 * name. Initialize fills the name, raises the shared mobile flag and then derives the memory
 * class, so it has to run before the predicates or IsLowMem mean anything. The predicates pair the
 * name with the channel, because several hosts use the same name. The screen, battery and file
 * methods keep no state of their own and branch on the channel at each call.
 */
#include "platform/WebGLDevice.h"

#include "base/Format.h"
#include "base/Paths.h"
#include "core/FilesUtility.h"
#include "core/SystemInfos.h"
#include "engine/Engine.h"
#include "platform/DeviceTool.h"
#include "platform/WebGLChannelAgent.h"
#include "platform/WebGLJSUtility.h"

using QelEngine::SystemInfos;
using QelEngine::WebGL::MemoryCapacity;

void WebGLDevice::Initialize() {
    isInitialized = true;
    engine::Device& device = engine::Current().device;
    if (WebGLChannelAgent::IsWeb()) {
        platform = WebGLJSUtility::GetPlatformName();
        // IsPCWeb compares platform, so the name must be assigned before this line.
        device.runInBackground = IsPCWeb() || WebGLChannelAgent::GetChannelID() == "h74";
    } else if (!WebGLChannelAgent::IsWeixin() && !WebGLChannelAgent::IsByteGame()) {
        // Weixin and ByteGame take neither branch, so for them platform keeps the value it had
        // before the call.
        platform = device.platform;
        deviceModel = device.model;
        deviceSystem = device.operatingSystem;
        engine::LogError(base::Format("[WebGLDevice] Initialize, platform={0}", platform));
    }
    // The flag is raised here but not cleared, so a second Initialize can't turn a mobile device
    // back.
    if (device.isMobile || IsMobileWeb() || IsIosWx() || IsAndroidWx() || IsWindowsWx() ||
        IsAndroidByteGame() || IsIosByteGame())
        SystemInfos::s_IsMobileDevice = true;
    // Comes last because the memory class is chosen by the platform name set above.
    CalcMemoryCapacity();
}

// Drops the script function so that it isn't held past the scripts' end. The platform name and
// memory class stay until the next Initialize.
void WebGLDevice::OnGameStop() {
    isInitialized = false;
    luaFocus = {};
}

void WebGLDevice::CalcMemoryCapacity() {
    // The first match wins. On Weixin "ios" gives Low, "android" gives Big and "windows" falls
    // through to Normal. The developer tools' name is compared without asking for the channel.
    if (IsIosWx() || platform == PlatformName::WxDevTools || IsIosWeb() || IsIosByteGame())
        memoryCapacity = MemoryCapacity::Low;
    else if (IsAndroidWx() || WebGLChannelAgent::IsApp() || IsAndroidWeb())
        memoryCapacity = MemoryCapacity::Big;
    else
        memoryCapacity = MemoryCapacity::Normal;
}

bool WebGLDevice::IsWeb() { return IsMobileWeb() || IsPCWeb(); }
bool WebGLDevice::IsMobileWeb() { return IsIosWeb() || IsAndroidWeb(); }
bool WebGLDevice::IsIosWeb() { return WebGLChannelAgent::IsWeb() && platform == PlatformName::iosWeb; }
bool WebGLDevice::IsAndroidWeb() {
    return WebGLChannelAgent::IsWeb() && platform == PlatformName::androidWeb;
}
bool WebGLDevice::IsPCWeb() { return WebGLChannelAgent::IsWeb() && platform == PlatformName::pcWeb; }
bool WebGLDevice::IsIosWx() { return WebGLChannelAgent::IsWeixin() && platform == PlatformName::WxIOS; }
bool WebGLDevice::IsAndroidWx() {
    return WebGLChannelAgent::IsWeixin() && platform == PlatformName::WxAndroid;
}
bool WebGLDevice::IsWindowsWx() {
    return WebGLChannelAgent::IsWeixin() && platform == PlatformName::WxWindows;
}
// The name is "android" here as on Weixin, so the channel test is what tells the two apart.
bool WebGLDevice::IsAndroidByteGame() {
    return WebGLChannelAgent::IsByteGame() && platform == PlatformName::ByteGameAndroid;
}
bool WebGLDevice::IsIosByteGame() {
    return WebGLChannelAgent::IsByteGame() && platform == PlatformName::ByteGameIOS;
}
bool WebGLDevice::IsLowMem() { return memoryCapacity == MemoryCapacity::Low; }

void WebGLDevice::GetScreenSafeArea(engine::Rect& rect, int32_t& resolution_width,
                                    int32_t& resolution_height) {
    // Both results are cleared first, so that the early return leaves a resolution of 0, the sign
    // for unknown.
    rect = {};
    resolution_width = resolution_height = 0;
    if (WebGLChannelAgent::IsWeixin() || WebGLChannelAgent::IsByteGame()) return;

    bool quickApp = WebGLChannelAgent::IsHwQuick();
    if (quickApp || IsMobileWeb()) {
        const engine::Device& device = engine::Current().device;
        resolution_width = device.screenWidth;
        resolution_height = device.screenHeight;
        auto h = float(resolution_height);
        float bottom = 0.02f * h;
        // Leaves 2% free at the bottom and 7% at the top, or 3% at the top for a quick app. With a
        // height of 2000 on mobile web, bottom is 40 and the height is 2000 - 140 - 40 = 1820, so
        // the area ends at 1860.
        rect = {0, bottom, float(resolution_width), h + h * (quickApp ? -0.03f : -0.07f) - bottom};
        if (quickApp)
            engine::LogError(
                base::Format("safeArea2:(x:{0:0.00}, y:{1:0.00}, width:{2:0.00}, height:{3:0.00})", rect.x,
                             rect.y, rect.width, rect.height));
        return;
    }

    // The device tool measures from the top. 10 pixels at the bottom are given up.
    Kestrel::DeviceTool::GetScreenSafeAreaFix(rect, resolution_width, resolution_height);
    // Must run before the height shrinks, as it uses the tool's height. With a resolution height
    // of 2000, y 100 and height 1800, y becomes 2000 - 1800 - 100 + 10 = 110 and the height 1790,
    // so the upper edge stays at 1900.
    rect.y = float(resolution_height) - rect.height - rect.y + 10;
    rect.height -= 10;
}

void WebGLDevice::GetSystemBatteryAsync(const std::function<void(int32_t)>& callback) {
    // The callback runs before this method returns and gets 0. On Weixin it isn't called at all,
    // so a caller must not wait for it.
    if (!WebGLChannelAgent::IsWeixin()) callback(0);
}

void WebGLDevice::SaveFile(const std::string& fileName, const std::string& content) {
    const auto& folder = engine::Current().folders.persistent;
    // No path comes back for a refused name, so the test below has to precede the first use of
    // path.
    auto path = base::ResolveInside(folder, fileName);
    if (!path) {
        engine::LogError(
            base::Format("[WebGLDevice] SaveFile: {0} is no name below the data folder", fileName));
        return;
    }
    if (!WebGLChannelAgent::IsWeixin()) QelEngine::FilesUtility::WriteAllText(path->string(), content);
    engine::LogError(base::Format("[WebGLChannelAgent] 保存文件成功 {0}/{1}", folder.string(), fileName));
}
