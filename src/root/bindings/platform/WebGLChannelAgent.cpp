#include "platform/WebGLChannelAgent.h"

#include "script/Binding.h"

void BindWebGLChannelAgent(script::ClassTree& tree) {
    using Agent = WebGLChannelAgent;
    tree.Class<Agent>()
        .Fn<&Agent::IsWeixin>("IsWeixin")
        .Fn<&Agent::IsHwQuick>("IsHwQuick")
        .Fn<&Agent::IsVIVO>("IsVIVO")
        .Fn<&Agent::IsXIAOMI>("IsXIAOMI")
        .Fn<&Agent::IsMgc>("IsMgc")
        .Fn<&Agent::IsAlipay>("IsAlipay")
        .Fn<&Agent::IsWeb>("IsWeb")
        .Fn<&Agent::IsApp>("IsApp")
        .Fn<&Agent::NeedSDK>("NeedSDK")
        .Fn<&Agent::GetQueryUrls>("GetQueryUrls")
        .Fn<&Agent::GetChannelID>("GetChannelID")
        .Fn<&Agent::SetTargetFramerate>("SetTargetFramerate")
        .Fn<&Agent::GetDevicePixelRatio>("GetDevicePixelRatio")
        .Fn<&Agent::GetDefaultPixelRatio>("GetDefaultPixelRatio")
        .Fn<&Agent::SetDevicePixelRatio>("SetDevicePixelRatio")
        .Fn<&Agent::Login>("Login")
        .Fn<&Agent::Logout>("Logout")
        .Fn<&Agent::IsOpenProfile>("IsOpenProfile")
        .Var<&Agent::LoginEvent>("LoginEvent")
        .Var<&Agent::LoginEvent2>("LoginEvent2")
        .Var<&Agent::LogoutEvent>("LogoutEvent")
        .Var<&Agent::FromJSCallbackEvent>("FromJSCallbackEvent");
}
