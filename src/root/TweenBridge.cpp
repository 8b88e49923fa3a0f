/*
 * Makes tweens recyclable by default and, when a tween is destroyed, removes its script object
 * from the Lua state's translator.
 */
#include "root/TweenBridge.h"

#include "engine/Engine.h"
#include "root/GameRoot.h"
#include "script/LuaState.h"

static void RemoveScriptTween(const std::shared_ptr<engine::Tween>& tween) {
    // A tween can end while there is no root or script state; then there is nothing to remove.
    LuaState* state = GameRoot::Instance ? GameRoot::Instance->State() : nullptr;
    if (state) state->translator.TryDestroy(ScriptObject{{}, tween});
}

void TweenBridge::Initialize() {
    engine::Tweens& tweens = engine::Current().tweens;
    tweens.defaultRecyclable = true;
    tweens.onDestroy = RemoveScriptTween;
}

void TweenBridge::DisableRecycle() { engine::Current().tweens.defaultRecyclable = false; }
