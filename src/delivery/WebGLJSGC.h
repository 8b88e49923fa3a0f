// Asks a web host to collect its garbage after enough graphics data has gone through it.
#pragma once

#include <cstdint>
#include <functional>

namespace QelEngine::WebGL {

class WebGLJSGC {
public:
    // Without a web host nobody calls this, and there is nothing to ask.
    static void Initialize(std::function<void()> startAction, std::function<void(int32_t)> triggerGCAction);
    static void Update();
    static void OnRecordGLBufferData(int32_t glBufferDataSize);
    static void OnEnterGameScene();
};

}  // namespace QelEngine::WebGL
