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

// How many masks hold its own decides what it may clear.
void ClearMaskGraphic::OnCanvasHierarchyChanged() {
    Graphic::OnCanvasHierarchyChanged();
    if (IsActiveAndEnabled()) SetMaterialDirty(GraphicDirtyType::maskStencil);
}

engine::Ref<Mask> ClearMaskGraphic::OwnMask() const { return Owner().GetInParents<Mask>(true); }

void ClearMaskGraphic::TellMask() {
    if (auto mask = OwnMask())
        if (auto graphic = mask->Get<Graphic>()) graphic->SetMaterialDirty(GraphicDirtyType::maskStencil);
}

engine::Ref<engine::Material> ClearMaskGraphic::ApplyMasking(const engine::Ref<engine::Material>& base) {
    const auto mask = OwnMask();
    const int32_t depth = mask ? Mask::Depth(mask->Owner()) : 0;
    const int32_t cleared = depth ? (1 << depth) & 255 : 255;  // the masks around its own still hold others
    return m_UnmaskMaterial.Set(base, {1, StencilOp::Zero, CompareFunction::Always, 0, 255, cleared});
}
