#include "ui/masks/ClearMaskGraphic.h"

#include "engine/SceneObject.h"
#include "ui/masks/Mask.h"

void ClearMaskGraphic::OnEnable() {
    Graphic::OnEnable();
    TellMask();
}
void ClearMaskGraphic::OnDisable() {
    Graphic::OnDisable();
    m_UnmaskMaterial.Reset();
    m_MaterialDirtyFlag |= Bit(GraphicDirtyType::maskStencil);  // for when it is enabled again
    TellMask();
}

void ClearMaskGraphic::TellMask() {
    if (auto mask = Owner().GetInParents<Mask>())
        if (auto graphic = mask->Get<Graphic>()) graphic->SetMaterialDirty(GraphicDirtyType::maskStencil);
}

engine::Ref<engine::Material> ClearMaskGraphic::ApplyMasking(const engine::Ref<engine::Material>& base) {
    return m_UnmaskMaterial.Set(base, {1, StencilOp::Zero, CompareFunction::Always, 0});
}
