/*
 * Binds the components that show models, model shadows and effects within the UI. Their settings
 * are changed through Set functions, not properties, so scripts call them as methods;
 * OnDisableCall is the one field offered.
 */
#include "script/Binding.h"
#include "widgets/models/UI3DModel.h"
#include "widgets/models/UI3DShadow.h"
#include "widgets/models/UIEffect.h"

void BindUI3DModel(script::ClassTree& tree) {
    using M = UI3DModel;
    tree.Class<M>()
        .Fn<&M::GetTarget>("GetTarget")
        .Fn<&M::SetIsGrey>("SetIsGrey")
        .Fn<&M::SetIsSupportClip>("SetIsSupportClip")
        .Fn<&M::OnAddSceneObject>("OnAddSceneObject")
        .Fn<&M::OnRemoveSceneObject>("OnRemoveSceneObject")
        .Var<&M::OnDisableCall>("OnDisableCall");
}
void BindUI3DShadow(script::ClassTree& tree) {
    tree.Class<UI3DShadow>().Fn<&UI3DShadow::SetTarget>("SetTarget");
}
void BindUIEffect(script::ClassTree& tree) {
    tree.Class<UIEffect>()
        .Fn<&UIEffect::GetTarget>("GetTarget")
        .Fn<&UIEffect::SetClipRect>("SetClipRect")
        .Fn<&UIEffect::SetIsSupportMask>("SetIsSupportMask");
}
