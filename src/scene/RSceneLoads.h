// The scripts' loads of streamed scenes, one after another.
#pragma once

#include <string>

#include "script/CallbackTypes.h"

namespace QelEngine::WebGL {

class RSceneLoads {
public:
    static constexpr base::TypeInfo Info{"QelEngine.WebGL.RSceneLoads", &base::Typed::Info};

    static void Initialize();
    static void OnGameStop();  // the waiting callbacks are never told

    // False when the scene couldn't be fetched; it may be asked for again.
    static void LoadScene(const std::string& sceneName, const Callback_bool& loadComplete);
};

}  // namespace QelEngine::WebGL
