/*
 * Forwards device questions and commands to static methods of one Java class through CallTool,
 * which names the class in a single place. Most methods are that call alone; the two for the safe
 * area work out a rectangle from what Java reports.
 */
#include "platform/DeviceTool.h"

#include <charconv>
#include <string_view>
#include <vector>

#include "engine/Engine.h"
#include "engine/JavaBridge.h"

namespace Kestrel {

template <class R = void, class... A>
static R CallTool(const char* method, A... arguments) {
    // R selects the result type asked of Java and is void unless given. The method name and the
    // argument types have to fit the Java side.
    return engine::Current().java->CallStatic<R>("com.kestrel.android.DeviceTool", method, arguments...);
}

std::string DeviceTool::GetDeviceID() { return CallTool<std::string>("getDeviceID"); }
bool DeviceTool::GetNetworkAccessibility() { return CallTool<bool>("getNetworkAccessibility"); }
void DeviceTool::Quit() { CallTool("finish"); }
void DeviceTool::SetScreenBrightness(float brightness) { CallTool("setScreenBrightness", brightness); }
float DeviceTool::GetScreenBrightness() { return CallTool<float>("getScreenBrightness"); }
bool DeviceTool::IsEmulator() { return CallTool<bool>("isEmulator"); }
std::string DeviceTool::IsEmulator2(const std::string& data) {
    return CallTool<std::string>("isEmulator2", data);
}
bool DeviceTool::UpdateApk(const std::string& data) { return CallTool<bool>("UpdateApk", data); }
void DeviceTool::OpenWebView(const std::string& url, int32_t type, const std::string& tileName) {
    CallTool("openWeb", url, type, tileName);
}

void DeviceTool::GetScreenSafeArea(engine::Rect& safe_area, int32_t& resolution_width,
                                   int32_t& resolution_height) {
    const engine::Device& device = engine::Current().device;
    const float notch = CallTool<float>("getNotchScreenHeight");
    // The notch is taken off both sides, so the area stays centred: a notch of 80 on 2400 by 1080
    // gives x 80, width 2240, height 1080.
    safe_area = {notch, 0, float(device.screenWidth) - (notch + notch), float(device.screenHeight)};
    resolution_width = resolution_height = 0;
}

static std::vector<std::string_view> Split(std::string_view text, char separator) {
    std::vector<std::string_view> pieces;
    // Empty pieces are kept and the rest is always added, so "a__b" gives three pieces and an
    // empty text gives one. The pieces point into the text, which has to outlive them.
    for (size_t end; (end = text.find(separator)) != text.npos; text.remove_prefix(end + 1))
        pieces.push_back(text.substr(0, end));
    pieces.push_back(text);
    return pieces;
}

template <class T>
static T Number(std::string_view text) {  // 0 for what is no number
    T value = 0;
    // On failure from_chars leaves the value at 0. It stops at the first character that does not
    // fit, so "12px" gives 12.
    std::from_chars(text.data(), text.data() + text.size(), value);
    return value;
}

void DeviceTool::GetScreenSafeAreaFix(engine::Rect& safe_area, int32_t& resolution_width,
                                      int32_t& resolution_height) {
    // Cleared first, so that an answer with fewer than six pieces leaves zeros everywhere.
    safe_area = {};
    resolution_width = resolution_height = 0;
    const std::string answer = CallTool<std::string>("getNotchScreenInfo");
    const auto pieces = Split(answer, '_');
    if (pieces.size() < 6) return;
    // "80_0_2240_1080_2400_1080" gives x 80, y 0, width 2240, height 1080 and a resolution of 2400
    // by 1080. Further pieces are ignored.
    safe_area = {Number<float>(pieces[0]), Number<float>(pieces[1]), Number<float>(pieces[2]),
                 Number<float>(pieces[3])};
    resolution_width = Number<int32_t>(pieces[4]);
    resolution_height = Number<int32_t>(pieces[5]);
}

}  // namespace Kestrel
