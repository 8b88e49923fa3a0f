/*
 * Exposes the download utility to scripts: its life cycle, limits on speed and queue sizes, a
 * check for finished downloads and a plain GET request.
 */
#include "delivery/WebGLLoadUtility.h"

#include "script/Binding.h"

using Utility = QelEngine::WebGL::WebGLLoadUtility;

static void RequestGet(const std::string& url, const Callback_bool_string& complete, int32_t tryCount,
                       int32_t timeout) {
    Utility::RequestGet(url, complete, tryCount, timeout);
}

void BindWebGLLoadUtility(script::ClassTree& tree) {
    // RequestGet(url, done) runs with tryCount 8 and timeout 60, while RequestGet(url, done, 3)
    // keeps the timeout of 60 and changes only the tries.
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
        .Fn<script::Opt<&RequestGet, 8, 60>>("RequestGet");
}
