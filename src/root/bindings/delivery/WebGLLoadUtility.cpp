#include "delivery/WebGLLoadUtility.h"

#include "root/bindings/Bindings.h"
#include "script/Binding.h"

void BindWebGLLoadUtility(script::ClassTree& tree) {
    using Utility = QelEngine::WebGL::WebGLLoadUtility;
    tree.Class<Utility>()
        .Fn<&Utility::Initialize>("Initialize")
        .Fn<&Utility::Clear>("Clear")
        .Fn<&Utility::Update>("Update")
        .Fn<&Utility::SetDoloadSpeedRatio>("SetDoloadSpeedRatio")
        .Fn<&Utility::SetMaxDownloadKbSize>("SetMaxDownloadKbSize")
        .Fn<&Utility::SetBusyQueueDownloadingCount>("SetBusyQueueDownloadingCount")
        .Fn<&Utility::SetMaxSynLoadCountOnce>("SetMaxSynLoadCountOnce")
        .Fn<&Utility::SetIsUseSyncLoadFromWxCache>("SetIsUseSyncLoadFromWxCache")
        .Fn<&Utility::IsDownloaded>("IsDownloaded")
        .Fn<script::Opt<&Utility::RequestGet, 8, 60>>("RequestGet");
}
