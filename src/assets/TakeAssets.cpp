/*
 * Wraps a bundle download so that the archive is handed over once and then let go; the lambda
 * copies the name and both callbacks, because it may run after this call has returned.
 */
#include "assets/TakeAssets.h"

#include "delivery/WebGLBundleCache.h"
#include "delivery/WebGLLoadUtility.h"

namespace QelEngine::WebGL {

bool TakeAssets(const std::string& bundleName, LoadPriority loadPriority,
                std::function<void(engine::Archive&)> loaded, std::function<void()> failed) {
    if (!WebGLLoadUtility::IsInitialized()) return false;
    auto complete = [=](const engine::Ref<engine::Archive>& archive, LoadResult) {
        if (!archive) return failed();
        loaded(*archive);
        WebGLBundleCache::TryAssetBundleUnloadFalse(bundleName);
    };
    WebGLLoadUtility::DownloadAssetBundle(bundleName, complete, loadPriority);
    return true;
}

}  // namespace QelEngine::WebGL
