// Loads assets ahead of their use and holds them for a while.
#pragma once

#include <functional>
#include <string>

#include "core/LoadTypes.h"
#include "engine/SceneObject.h"

namespace QelEngine::WebGL {

class WebGLPreLoad {
public:
    // Held for `keepAliveTime` seconds from its arrival. `loadComplete`, if any, hears of the end, also of a
    // failure; maybe inside the call.
    static void LoadAsset(const std::string& bundleName, const std::string& assetName,
                          const base::TypeInfo& type, const std::function<void()>& loadComplete,
                          LoadPriority loadPriority, float keepAliveTime, bool isIncludeAttachAssets);
    // Loads what the components of a template will ask for; at once done when that is nothing.
    static void LoadAttachAsset(const engine::Ref<engine::SceneObject>& templateObject,
                                const std::function<void()>& loadComplete, LoadPriority loadPriority,
                                float keepAliveTime);
    static void Update();
    static void OnGameStop();
};

}  // namespace QelEngine::WebGL
