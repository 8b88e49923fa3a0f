#include "engine/Tween.h"

#include "script/Binding.h"
#include "script/CallbackTypes.h"

using engine::Tween;

void BindTween(script::ClassTree& tree) {
    tree.Class<Tween>()
        .Fn<&Tween::SetEase>("SetEase")
        .Fn<script::Opt<&Tween::Kill, false>>("Kill")
        .Fn<&Tween::IsActive>("IsActive")
        .Var<&Tween::updated>("onUpdate")
        .Var<&Tween::completed>("onComplete");
}
