// Loads ready-made engine scenes out of archives: single ones one after another, additive ones at once.
#pragma once

#include <cstdint>
#include <string>

#include "engine/Scenes.h"
#include "script/CallbackTypes.h"

namespace QelEngine::WebGL {

class SceneLoads {
public:
    static constexpr base::TypeInfo Info{"QelEngine.WebGL.SceneLoads", &base::Typed::Info};

    static void Initialize();
    static void OnGameStop();
    static void Update();

    // `bundleName` is the archive that holds the scene. Throws for an additive scene that is there already.
    static void LoadScene(const std::string& bundleName, const std::string& sceneName,
                          engine::SceneMode loadSceneMode, const Callback_bool& loadComplete);
    static void UnloadScene(const std::string& sceneName);  // not supported, only logged

    // Meshes that scenes loaded in this run, and their bytes.
    static inline int32_t totalLoadTimes = 0;
    static inline int64_t totalLoadMeshSize = 0;
};

}  // namespace QelEngine::WebGL
