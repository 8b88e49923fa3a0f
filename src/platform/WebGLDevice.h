// Knows what device the client runs on: its name, its memory class, the free part of its screen.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Typed.h"
#include "core/LoadTypes.h"
#include "engine/Math.h"
#include "platform/HostCall.h"
#include "platform/MiniGameHost.h"
#include "script/CallbackTypes.h"
#include "script/ScriptRef.h"

// Holds the device's state in static members, shared by the whole client and filled by
// WebGLDevice::Initialize. The queries recompute their answer from platform and the channel at
// each call, so a change of platform shows at once, whereas memoryCapacity keeps its value until
// CalcMemoryCapacity runs again. The services of mini-game hosts are constants bound to NoHost,
// which lets callers compile against them in this build.
class WebGLDevice final : public base::Typed {
    TYPED(WebGLDevice, base::Typed, "WebGLDevice")

    struct PlatformName {
        // These names are no unique keys: "android" stands for four of them and "ios" for three.
        // Compare them together with the channel, as the Is methods do. Case counts as well: "iOS"
        // and "ios" are different names, and so are "Android" and "android".
        static constexpr std::string_view WxWindows = "windows", WxDevTools = "WxDevTools", WxIOS = "ios",
                                          WxAndroid = "android", Android = "android", iOS = "iOS",
                                          WindowsEditor = "WindowsEditor", androidWeb = "androidWeb",
                                          iosWeb = "iosWeb", pcWeb = "pcWeb", WindowsPlayer = "WindowsPlayer",
                                          ByteGameAndroid = "android", ByteGameIOS = "ios",
                                          MgcAndroid = "android", MgcIOS = "ios", AlipayIOS = "iOS",
                                          AlipayAndroid = "Android";
    };

    // Can be called again after OnGameStop; it overwrites what it finds out and doesn't test
    // isInitialized itself.
    static void Initialize();
    static bool IsInitialized() { return isInitialized; }
    static void OnGameStop();
    // Reads platform, so call it again after changing that name by hand.
    static void CalcMemoryCapacity();

    // True for the mobile and PC page names. A web channel whose platform name is none of the
    // three gives false here, although WebGLChannelAgent::IsWeb() is true.
    static bool IsWeb();
    static bool IsMobileWeb();
    static bool IsIosWeb();
    static bool IsAndroidWeb();
    static bool IsPCWeb();
    static bool IsIosWx();
    static bool IsAndroidWx();
    static bool IsWindowsWx();
    static bool IsAndroidByteGame();
    static bool IsIosByteGame();
    // A constant answer, so code that depends on it is never entered in this build.
    static bool IsCloudTest() { return false; }
    static bool IsLowMem();
    // Follows the platform name, so it is false until that name is set.
    static bool IsUseDXT() { return IsWindowsWx(); }

    // Empty on web, Weixin and ByteGame channels, where Initialize doesn't fill it; the same goes
    // for GetDeviceSystem.
    static std::string GetDeviceModel() { return deviceModel; }
    static std::string GetDeviceSystem() { return deviceSystem; }
    // In pixels of the resolution, from the lower left corner. A resolution of 0 tells that it isn't known.
    static void GetScreenSafeArea(engine::Rect& rect, int32_t& resolution_width, int32_t& resolution_height);
    // Holds one function at a time: a second call replaces the first, and OnGameStop drops it.
    static void SetLuaFocusFunction(const ScriptRef& fun) { luaFocus = fun; }
    // The callback must not be empty outside Weixin, because it is invoked without a test.
    static void GetSystemBatteryAsync(const std::function<void(int32_t)>& callback);
    // Below the persistent folder; a name that leads out of it is refused.
    static void SaveFile(const std::string& fileName, const std::string& content);

    // ---- services of mini-game hosts ----
    static constexpr auto DelFile = &NoHost<void, const std::string&>;
    // In this group the first template argument of NoHost is the result type and the rest are the
    // parameters. A constant holds the address of that instance, so a call reads like that of a
    // static method, but default arguments can't be used through it.
    static constexpr auto SetDataCDN = &NoHost<void, const std::string&>;
    static constexpr auto WriteTextInWxCache = &NoHost<void, const std::string&, const std::string&>;

    // The optional lets a caller tell "no answer" from an empty text, so test it before reading
    // the value.
    static constexpr auto GetMenuButtonBoundingClientRect = &NoHost<std::optional<std::string>>;
    // The result is a shared pointer, so test it for null before use.
    static constexpr auto GetWxDeviceInfo = &NoHost<std::shared_ptr<DeviceInfo>>;
    // Takes a script callback with a double, unlike GetSystemBatteryAsync, which hands an integer
    // to a C++ function. The two can't be swapped without converting.
    static constexpr auto GetWxSystemBatteryAsync = &NoHost<void, const Callback_double&>;
    static constexpr auto GetWxSystem = &NoHost<std::string>;
    static constexpr auto GetWxPlatform = &NoHost<std::string>;
    static constexpr auto GetWxAppId = &NoHost<std::string>;
    static constexpr auto WX_SetClipboardData = &NoHost<void, const std::string&, const ScriptRef&>;
    static constexpr auto MGC_SetClipboardData = &NoHost<void, const std::string&, const ScriptRef&>;
    static constexpr auto GetBenchmarkLevel = &NoHost<int32_t>;
    static constexpr auto GetWxSysScreenWidth = &NoHost<int32_t>;
    static constexpr auto GetWxSysScreenHeight = &NoHost<int32_t>;
    static constexpr auto GetSysWindowWidth = &NoHost<int32_t>;
    static constexpr auto GetSysWindowHeight = &NoHost<int32_t>;
    static constexpr auto OpenWXPrivacyContract = &NoHost<>;
    static constexpr auto OpenSetting = &NoHost<>;
    static constexpr auto ByteGameCheckScene = &NoHost<void, const ScriptRef&>;
    static constexpr auto ByteGameNavigateToScene = &NoHost<void, const ScriptRef&>;
    static constexpr auto ByteGameCreateShortcut = &NoHost<void, const ScriptRef&>;
    static constexpr auto ByteGameIsShortcutExist = &NoHost<void, const ScriptRef&>;
    static constexpr auto ByteGameIsFromSidebar = &NoHost<bool>;
    static constexpr auto ByteGameOpenCustomerServicePage = &NoHost<>;
    static constexpr auto ByteGameGetLaunchOptionsSync = &NoHost<std::optional<std::string>>;
    // (left, top, width, height, imageUrl), and with the button's name
    static constexpr auto CreateGameClubBtn =
        &NoHost<void, int32_t, int32_t, int32_t, int32_t, const std::string&>;
    static constexpr auto CreateGameClubBtnByName =
        &NoHost<void, int32_t, int32_t, int32_t, int32_t, const std::string&, const std::string&>;
    static constexpr auto DestoryGameClubBtn = &NoHost<>;
    static constexpr auto ShowGameClubBtn = &NoHost<>;
    static constexpr auto HideGameClubBtn = &NoHost<>;
    // The variants by name take the button's name, so they can address one of several buttons;
    // those without it take no argument.
    static constexpr auto DestoryGameClubBtnByName = &NoHost<void, const std::string&>;
    static constexpr auto ShowGameClubBtnByName = &NoHost<void, const std::string&>;
    static constexpr auto HideGameClubBtnByName = &NoHost<void, const std::string&>;
    // (array of integers, success, fail, complete)
    static constexpr auto GetGameClubData = &NoHost<void, const std::vector<int32_t>&, const Callback_string&,
                                                    const Callback_string&, const Callback_string&>;

    // Starts as Low, so IsLowMem() answers true until CalcMemoryCapacity has run.
    static inline auto memoryCapacity = QelEngine::WebGL::MemoryCapacity::Low;
    // Empty until it is set, which makes the predicates that compare it false. Changing it doesn't
    // update memoryCapacity.
    static inline std::string platform;
    static inline std::string deviceModel, deviceSystem;  // of app builds
    // Set as the first step of Initialize, so code called from within that method already reads
    // true while platform and memoryCapacity may still be old.
    static inline bool isInitialized = false;             // since the last restart
    static inline ScriptRef luaFocus;                     // for hosts that report focus changes
};
