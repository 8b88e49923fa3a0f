#include "render/ShadowProjector.h"

#include "engine/SceneObject.h"
#include "script/Binding.h"

using QelEngine::ShadowProjector;

void BindShadowProjector(script::ClassTree& tree) {
    tree.Class<ShadowProjector>()
        .Fn<&ShadowProjector::SetProjectorSize>("SetProjectorSize")
        .Fn<&ShadowProjector::SetTarget>("SetTarget")
        .Fn<&ShadowProjector::UpdateForward>("UpdateForward")
        .Var<&ShadowProjector::shadowCasterMaterialId>("shadowCasterMaterialId")
        .Var<&ShadowProjector::shadowReceiveMatrialId>("shadowReceiveMatrialId");
}
