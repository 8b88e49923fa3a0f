/*
 * Gives scripts the length of a clip; the class is described in BindOnRequire, which is handed to
 * PreLoad and not called here.
 */
#include "engine/Animation.h"
#include "script/Binding.h"
#include "script/bindings/Bindings.h"

using engine::AnimationClip;

static void BindOnRequire(script::ClassTree& tree) {
    tree.Class<AnimationClip>().Get<&AnimationClip::length>("length");
}

void BindAnimationClip(script::ClassTree& tree) { tree.PreLoad<AnimationClip, &BindOnRequire>(); }
