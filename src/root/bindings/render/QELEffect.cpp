#include "render/QELEffect.h"

#include "script/Binding.h"

using QelEngine::QELEffect;

void BindQELEffect(script::ClassTree& tree) {
    tree.Class<QELEffect>()
        .Fn<&QELEffect::IsActive>("IsActive")
        .Fn<&QELEffect::SetOverrideQualityLevel>("SetOverrideQualityLevel")
        .Fn<&QELEffect::SetQualityLevel>("SetQualityLevel")
        .Fn<&QELEffect::GetAssetMask>("GetAssetMask")
        .Fn<&QELEffect::GetOverdraw>("GetOverdraw")
        .Fn<&QELEffect::GetSceneObject>("GetSceneObject")
        .Var<&QELEffect::overdraw>("overdraw");
}
