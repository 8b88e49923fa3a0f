#include "platform/VellSDKManagerHandler.h"

#include "script/Binding.h"

void BindVellSDKManagerHandler(script::ClassTree& tree) {
    using Handler = VellSDKManagerHandler;
    using script::none;
    using script::Opt;
    tree.Class<Handler>()
        .Fn<&Handler::SetQueryData>("SetQueryData")
        .Fn<Opt<&Handler::PostFunMessage, none>>("PostFunMessage")
        .Fn<&Handler::GetSdkConfigJsonStr>("GetSdkConfigJsonStr")
        .Fn<Opt<&Handler::copyToClipboard, none>>("copyToClipboard")
        .Fn<&Handler::OpenWebView>("OpenWebView")
        .Get<&Handler::Instance>("Instance");
}
