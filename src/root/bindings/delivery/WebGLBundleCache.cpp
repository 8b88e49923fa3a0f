/*
 * Binds only the life cycle of the bundle cache, its start, stop and update, and no call that
 * fetches a bundle.
 */
#include "delivery/WebGLBundleCache.h"

#include "script/Binding.h"

using QelEngine::WebGL::WebGLBundleCache;

void BindWebGLBundleCache(script::ClassTree& tree) {
    tree.Class<WebGLBundleCache>()
        .Fn<&WebGLBundleCache::Initialize>("Initialize")
        .Fn<&WebGLBundleCache::OnGameStop>("OnGameStop")
        .Fn<&WebGLBundleCache::Update>("Update");
}
