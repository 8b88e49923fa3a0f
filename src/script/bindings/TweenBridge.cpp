/*
 * Exposes TweenBridge to scripts with DisableRecycle as its one member.
 */
#include "script/TweenBridge.h"

#include "script/Binding.h"
#include "script/bindings/Bindings.h"

void BindTweenBridge(script::ClassTree& tree) {
    tree.Class<TweenBridge>().Fn<&TweenBridge::DisableRecycle>("DisableRecycle");
}
