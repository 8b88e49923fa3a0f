#include "platform/DeviceTool.h"

#include "script/Binding.h"

void BindDeviceTool(script::ClassTree& tree) {
    using Tool = Kestrel::DeviceTool;
    tree.Library("DeviceTool", "Kestrel.DeviceTool")
        .Fn<&Tool::GetDeviceID>("GetDeviceID")
        .Fn<&Tool::GetNetworkAccessibility>("GetNetworkAccessibility")
        .Fn<&Tool::Quit>("Quit")
        .Fn<&Tool::SetScreenBrightness>("SetScreenBrightness")
        .Fn<&Tool::GetScreenBrightness>("GetScreenBrightness")
        .Fn<&Tool::GetScreenSafeArea>("GetScreenSafeArea")
        .Fn<&Tool::GetHomeSafeHeight>("GetHomeSafeHeight")
        .Fn<&Tool::IsEmulator>("IsEmulator")
        .Fn<&Tool::IsEmulator2>("IsEmulator2")
        .Fn<&Tool::UpdateApk>("UpdateApk")
        .Fn<&Tool::OpenWebView>("OpenWebView");
}
