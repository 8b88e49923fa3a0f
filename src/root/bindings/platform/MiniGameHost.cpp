#include "platform/MiniGameHost.h"

#include "script/Binding.h"

void BindDeviceInfo(script::ClassTree& tree) {
    tree.Class<DeviceInfo>()
        .Var<&DeviceInfo::abi>("abi")
        .Var<&DeviceInfo::model>("model")
        .Var<&DeviceInfo::system>("system")
        .Var<&DeviceInfo::platform>("platform")
        .Var<&DeviceInfo::cpuType>("cpuType")
        .Var<&DeviceInfo::memorySize>("memorySize");
}
void BindClientRect(script::ClassTree& tree) {
    tree.Class<ClientRect>()
        .Var<&ClientRect::bottom>("bottom")
        .Var<&ClientRect::height>("height")
        .Var<&ClientRect::left>("left")
        .Var<&ClientRect::right>("right")
        .Var<&ClientRect::top>("top")
        .Var<&ClientRect::width>("width");
}
void BindWXKeyboardInput(script::ClassTree& tree) {
    tree.Class<WXKeyboardInput>().Get<WXKeyboardInput::Instance>("Instance");
}
void BindWXRewardedVideo(script::ClassTree& tree) {
    tree.Class<WXRewardedVideo>()
        .Fn<&WXRewardedVideo::CreateAd>("CreateAd")
        .Fn<script::Opt<&WXRewardedVideo::ShowAd, script::none>>("ShowAd")
        .Get<WXRewardedVideo::Instance>("Instance");
}
void BindEmbedWebView(script::ClassTree& tree) {
    tree.Library("EmbedWebView")
        .Fn<EmbedWebView::AddListener>("AddListener")
        .Fn<EmbedWebView::Close>("Close")
        .Fn<script::Opt<EmbedWebView::Open, true>>("Open");
}
