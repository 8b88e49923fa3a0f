#include "root/TweenBridge.h"

#include "script/Binding.h"

void BindTweenBridge(script::ClassTree& tree) {
    tree.Class<TweenBridge>().Fn<&TweenBridge::DisableRecycle>("DisableRecycle");
}
