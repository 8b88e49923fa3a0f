#include "ui/graphics/MaskableGraphic.h"

#include <algorithm>

#include "engine/FieldVisitor.h"
#include "engine/SceneObject.h"
#include "ui/masks/Mask.h"
#include "ui/masks/MaskMgr.h"
#include "ui/masks/RectMask2D.h"
#include "ui/masks/RectMask2DMgr.h"

using engine::Ref;

void MaskableGraphic::Fields(engine::FieldVisitor& v) {
    Graphic::Fields(v);
    v("maskable", m_Maskable);
    v("maskStencilable", m_MaskStencilable);
}

void MaskableGraphic::OnEnable() {
    Graphic::OnEnable();
    if (m_MaskStencilable) MaskMgr::SetDirty(*this);
}
void MaskableGraphic::OnDisable() {
    Graphic::OnDisable();
    LeaveMask();
    masked.Reset();
    m_MaterialDirtyFlag |= Bit(GraphicDirtyType::maskStencil);  // for when it is enabled again
    if (m_MaskStencilable) MaskMgr::SetDirty(*this);
}
// Also when it is enabled or hangs elsewhere.
void MaskableGraphic::OnCanvasHierarchyChanged() {
    Graphic::OnCanvasHierarchyChanged();
    if (!IsActiveAndEnabled()) return;
    RectMask2DMgr::SetDirty(*this);
    if (m_MaskStencilable) SetMaterialDirty(GraphicDirtyType::maskStencil);
}

// ---- rectangle masks ------------------------------------------------------------------------------

Ref<RectMask2D> MaskableGraphic::FindMask() { return m_Maskable ? IClippable::FindMask() : nullptr; }

void MaskableGraphic::SetClipRect(const engine::Rect& clipRect, bool validRect) {
    validRect ? renderer.EnableRectClipping(clipRect) : renderer.DisableRectClipping();
}
void MaskableGraphic::SetClippedAway(bool isClippedAway) {
    if (renderer.Has(CanvasRenderer::RenderingReason::Maskable) == isClippedAway) return;
    renderer.SetCull(isClippedAway, CanvasRenderer::RenderingReason::Maskable);
    onCullStateChanged.Raise(isClippedAway);
}

// ---- stencil masks --------------------------------------------------------------------------------

Ref<engine::Material> MaskableGraphic::ApplyMasking(const Ref<engine::Material>& base) {
    if (auto mask = Get<Mask>(); mask && mask->IsMasking()) return mask->MaskMaterial(base);
    const int32_t depth = m_Maskable && m_MaskStencilable ? std::min(Mask::Depth(Owner()), 8) : 0;
    if (!depth) {
        masked.Reset();
        return base;
    }
    const int32_t all = (1 << depth) - 1;
    return masked.Set(base, {all, StencilOp::Keep, CompareFunction::Equal, 15, all, 0});
}

void MaskableGraphic::UpdateMaterial() {
    Graphic::UpdateMaterial();
    auto mask = Get<Mask>();
    renderer.SetPopMaterial(mask && mask->IsMasking() ? mask->PopMaterial() : nullptr);
}
