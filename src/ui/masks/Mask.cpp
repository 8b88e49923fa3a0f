/*
 * Cuts by stencil bits: a mask's graphic writes them before what hangs below is drawn, and a
 * second material takes them back afterwards. MaskMaterial sets up both, so PopMaterial has the
 * right one only after that call. Changes of state go through MaskMgr, whose batch calls
 * NotifyStencilStateChanged.
 */
#include "ui/masks/Mask.h"

#include "engine/FieldVisitor.h"
#include "engine/Log.h"
#include "ui/canvas/RectTransformUtility.h"
#include "ui/graphics/MaskableGraphic.h"
#include "ui/masks/ClearMaskGraphic.h"
#include "ui/masks/MaskMgr.h"

using engine::Material;
using engine::Ref;

void Mask::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("showMaskGraphic", m_ShowMaskGraphic);
}

void Mask::OnEnable() { MaskMgr::SetDirty(*this); }
void Mask::OnDisable() { MaskMgr::SetDirty(*this); }
void Mask::OnDestroy() {
    if (Owner().IsActive()) NotifyStencilStateChanged();  // no batch finds it any more
    engine::DestroyImmediate(clearMask);
}

bool Mask::IsMasking() const {
    if (!IsActiveAndEnabled()) return false;
    auto graphic = Get<MaskableGraphic>();
    return graphic && graphic->IsActiveAndEnabled();
}

// By its rectangle: nobody knows the shape that is drawn.
bool Mask::IsRaycastLocationValid(engine::Vector2 screenPoint, const Ref<engine::Camera>& eventCamera) {
    const engine::RectTransform* rect = Transform().AsRect();
    return !IsMasking() || !rect || PixelRay(screenPoint, eventCamera).Hits(*rect);
}

Ref<Mask> Mask::Above(const engine::SceneObject& object) {
    // Starts at the parent, so a mask is never counted as above itself, which Depth relies on.
    for (const engine::SceneObject* at = &object; at->Parent() && !Canvas::IsApart(*at);) {
        at = at->Parent();
        if (auto mask = at->Get<Mask>(); mask && mask->IsMasking()) return mask;
    }
    return nullptr;
}
int32_t Mask::Depth(const engine::SceneObject& object) {
    int32_t depth = 0;
    for (auto mask = Above(object); mask; mask = Above(mask->Owner())) ++depth;
    return depth;
}

// Each depth has a bit of its own; what is drawn at one needs those of all depths above.
const Ref<Material>& Mask::MaskMaterial(const Ref<Material>& base) {
    const int32_t depth = Depth(Owner());
    // The stencil is used as eight bits, for depths 0 to 7. A deeper mask gives its copies back
    // and draws with the plain base, without cutting.
    if (depth >= 8) {
        engine::LogError("more than 8 masks inside each other: " + Name());
        masking.Reset();
        unmasking.Reset();
        return base;
    }
    // At depth 2 own is 4, above is 3 and all is 7: the graphic draws where the two lower bits are
    // set and writes 7, and the second material writes 3 again. At depth 0 there is nothing to
    // test, so it writes 1 and later zero.
    const int32_t own = 1 << depth, above = own - 1, all = own | above;
    const CompareFunction compare = above ? CompareFunction::Equal : CompareFunction::Always;
    // A ClearMaskGraphic of its own does it, after what is drawn below beside the graphics.
    bool isCleared = false;
    // The search reaches into inner masks too, so OwnMask has to confirm that the clearing belongs
    // to this one.
    for (const auto& clear : Owner().GetInChildren<ClearMaskGraphic>())
        isCleared |= clear->IsActiveAndEnabled() && clear->OwnMask() == this;
    if (isCleared)
        unmasking.Reset();
    else
        unmasking.Set(base, {above, above ? StencilOp::Replace : StencilOp::Zero, compare, 0,
                             above ? above : 255, above ? all : 255});
    return masking.Set(base, {all, StencilOp::Replace, compare, m_ShowMaskGraphic ? 15 : 0,
                              above ? above : 255, above ? all : 255});
}

void Mask::NotifyStencilStateChanged() {
    // A mask no longer at work gives its copies back here, since its graphic may not ask for them
    // again.
    if (!IsMasking()) {
        masking.Reset();
        unmasking.Reset();
    }
    for (const auto& graphic : Owner().GetInChildren<Graphic>())
        graphic->SetMaterialDirty(Graphic::GraphicDirtyType::maskStencil);
}
