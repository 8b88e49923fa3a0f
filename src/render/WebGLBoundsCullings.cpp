#include "render/WebGLBoundsCullings.h"

namespace QelEngine {

WebGLBoundsCullings& WebGLBoundsCullings::Instance() {
    static WebGLBoundsCullings instance;
    return instance;
}

void WebGLBoundsCullings::Initialize() {
    if (isInitialized) return;
    isInitialized = true;
    Executers::Instance().AddExecuter(this, true);
}

void WebGLBoundsCullings::Dispose() {
    if (!isInitialized) return;
    isInitialized = false;
    Executers::Instance().RemoveExectuter(this);
}

}  // namespace QelEngine
