#include "engine/Tween.h"

#include "script/Binding.h"

using engine::Tween;

void BindTween(script::ClassTree& tree) {
    tree.Class<Tween>()
        .Fn<&Tween::SetEase>("SetEase")
        .Fn<script::Opt<&Tween::Kill, false>>("Kill")
        .Fn<&Tween::IsActive>("IsActive");
}
