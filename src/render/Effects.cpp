#include "render/Effects.h"

namespace QelEngine {

Effects& Effects::Instance() {
    static Effects instance;
    return instance;
}

void Effects::Initialize() {
    if (isInitialized) return;
    isInitialized = true;
    Executers::Instance().AddExecuter(this, true);
}

void Effects::Dispose() {
    if (!isInitialized) return;
    isInitialized = false;
    Executers::Instance().RemoveExectuter(this);
}

}  // namespace QelEngine
