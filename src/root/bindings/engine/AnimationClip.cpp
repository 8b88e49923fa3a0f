#include "engine/Animation.h"
#include "root/bindings/Bindings.h"
#include "script/Binding.h"

using engine::AnimationClip;

static void BindOnRequire(script::ClassTree& tree) {
    tree.Class<AnimationClip>().Get<&AnimationClip::length>("length");
}

void BindAnimationClip(script::ClassTree& tree) { tree.PreLoad<AnimationClip, &BindOnRequire>(); }
