// What the app's Java device tool knows and does about the device.
#pragma once

#include <cstdint>
#include <string>

#include "engine/Math.h"

namespace Kestrel {

class DeviceTool {
public:
    // What the Java side throws reaches the caller.
    static std::string GetDeviceID();
    static bool GetNetworkAccessibility();
    static void Quit();
    static void SetScreenBrightness(float brightness);
    static float GetScreenBrightness();
    static void GetScreenSafeArea(engine::Rect& safe_area, int32_t& resolution_width,
                                  int32_t& resolution_height);
    // The rectangle without the notch, from the screen's top left corner, and the resolution it refers to.
    static void GetScreenSafeAreaFix(engine::Rect& safe_area, int32_t& resolution_width,
                                     int32_t& resolution_height);
    static float GetHomeSafeHeight() { return 0; }
    static bool IsEmulator();
    static std::string IsEmulator2(const std::string& data);
    static bool UpdateApk(const std::string& data);  // true when the Java side took the update over
    static void OpenWebView(const std::string& url, int32_t type, const std::string& tileName);
};

}  // namespace Kestrel
