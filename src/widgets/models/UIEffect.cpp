/*
 * Carries the sorting, fading, clipping and masking of a graphic over to renderers that are not
 * graphics. Awake gathers them with their orders, and the order group later calls SetOverrideOrder
 * to place them in the screen. Alpha, clip rectangle and stencil values go into each renderer's
 * cloned material, while canvasGroupAlpha, isCliped and isMasked record what was written, so that
 * it can be skipped or undone. Effects below one stencil mask share its effectCount and clearMask,
 * which CountUnderMasks keeps in step with parent, activity and mask support.
 */
#include "widgets/models/UIEffect.h"

#include <cmath>

#include "assets/MaterialMgr.h"
#include "base/Format.h"
#include "core/GameLayers.h"
#include "core/RunNumber.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "render/QELEffect.h"
#include "ui/canvas/CanvasGroup.h"
#include "ui/masks/ClearMaskGraphic.h"
#include "ui/masks/Mask.h"
#include "widgets/models/PixelClip.h"
#include "widgets/orders/UIOverrideOrder.h"

using engine::Ref;
using engine::Renderer;
using engine::SceneObject;
using engine::Shader;
using Own = const Ref<engine::Material>&;  // a material that a renderer has for itself
using QelEngine::WebGL::MaterialMgr;

void UIEffect::Fields(engine::FieldVisitor& v) {
    MaskableGraphic::Fields(v);
    v("IsIgnoreTimeScale", IsIgnoreTimeScale);
    v("needOffZTest", needOffZTest);
    v("orderOffset", orderOffset);
    v("isSupportMask", isSupportMask);
}

// ---- its life -----------------------------------------------------------------------------------

void UIEffect::Awake() {
    particleSystems = Owner().GetInChildren<engine::ParticleSystem>(true);
    std::vector<Ref<Renderer>> found;
    if (const auto effect = Get<QelEngine::QELEffect>()) {
        effect->assetMask = QelEngine::AssetMaskFlag::UI;
        // With a QELEffect, its list alone decides which renderers get the layer and the orders;
        // others below the object are left out here.
        for (const auto& item : effect->cullingRendererList)
            if (item.renderer)
                found.push_back(item.renderer);
            else
                engine::LogInfo(base::Format("QELEffect renderer 丢失 {0}", Name()));
    } else {
        found = Owner().GetInChildren<Renderer>(true);
    }
    for (const auto& renderer : found) {
        renderer->Owner().layer = GameLayers::UIEffect1();
        // The order is remembered because AssignOrders overwrites sortingOrder: the ranking must
        // keep coming from the values found here, not from orders handed out earlier.
        renderers.push_back({renderer, renderer->sortingOrder});
    }
}

void UIEffect::OnEnable() {
    static const int32_t ZTest = Shader::PropertyToID("_ZTest");
    constexpr float Always = 8;
    MaskableGraphic::OnEnable();
    hasStepped = false;
    group.Join(this);
    UpdateAlpha();
    if (needOffZTest) ForEachMaterial([](Own own) { own->SetFloat(ZTest, Always); });
    CountUnderMasks();
}

// A pooled effect is next used elsewhere: nothing of the masks here may stay on it.
void UIEffect::OnDisable() {
    MaskableGraphic::OnDisable();
    SetClipRect({}, false);
    RestoreStencil();
    CountUnderMasks();
}
void UIEffect::OnDestroy() {
    MaskableGraphic::OnDestroy();
    group.Leave();
}

void UIEffect::OnTransformParentChanged() {
    MaskableGraphic::OnTransformParentChanged();
    group.Join(this);
    if (!IsActiveAndEnabled()) return;
    RestoreStencil();
    UpdateAlpha();
    CountUnderMasks();
    // Needed besides CountUnderMasks, which returns early when the masks are still the same.
    PutClearMasksLast();  // it may have moved behind them below the same masks
}
void UIEffect::OnCanvasGroupChanged() {
    MaskableGraphic::OnCanvasGroupChanged();
    if (IsActiveAndEnabled()) UpdateAlpha();
}

void UIEffect::Update() {
    if (!IsIgnoreTimeScale) return;
    const engine::Time& time = engine::Current().time;
    const float step = std::exchange(hasStepped, true) ? time.unscaledDelta : 0;
    // Steps by hand only while the time scale is practically 0; at 0.5, say, it returns here.
    // hasStepped is set before this check, so only the first Update after enabling has a step of
    // 0.
    if (std::abs(time.scale) >= 1e-6f) return;
    for (const auto& particles : particleSystems) {
        if (!particles) continue;
        particles->Simulate(step);
        particles->Play();
    }
}

void UIEffect::SetOverrideOrder(int32_t order, int32_t, int32_t maxOrder, int32_t& incOrder) {
    // If this moves a clear mask, it marks the group dirty during the group's own refresh. The
    // flag was cleared beforehand, so the mark survives and the next frame hands out orders from
    // the new tree.
    PutClearMasksLast();  // scripts bring parts of a screen to its front
    incOrder = AssignOrders(renderers, order, maxOrder, orderOffset);
}

// ---- what its materials show --------------------------------------------------------------------

// The first one of each renderer, as its own.
template <class F>
void UIEffect::ForEachMaterial(F change) const {
    for (const OrderedRenderer& item : renderers)
        if (const auto own = MaterialMgr::GetClonedMaterial(item.renderer)) change(own);
}

void UIEffect::UpdateAlpha() {
    static const int32_t Alpha = Shader::PropertyToID("_AlphaMultiplier");
    const float alpha = CanvasGroup::On(Owner()).alpha;
    if (std::exchange(canvasGroupAlpha, alpha) == alpha) return;
    ForEachMaterial([&](Own own) { own->SetFloat(Alpha, alpha); });
}

void UIEffect::SetClipRect(const engine::Rect& clipRect, bool validRect) {
    const auto pixels = validRect ? PixelClip::ToPixels(Owner(), clipRect) : std::nullopt;
    // A valid rectangle that can't be turned into pixels changes nothing: the former clipping and
    // isCliped stay.
    if (validRect && !pixels) return;
    MaskableGraphic::SetClipRect(clipRect, validRect);
    if (pixels)
        ForEachMaterial([&](Own own) { PixelClip::Apply(own, *pixels); });
    else if (isCliped)
        ForEachMaterial(PixelClip::Remove);
    isCliped = validRect;
}

void UIEffect::SetClippedAway(bool isClippedAway) {
    MaskableGraphic::SetClippedAway(isClippedAway);
    if (!isClippedAway) {
        for (const auto& renderer : std::exchange(culled, {}))
            if (renderer) renderer->SetEnabled(true);
        return;
    }
    const auto hide = [&](const Ref<Renderer>& renderer) {
        // Records only what it switches off itself, so renderers that were off before stay off
        // when the effect comes back, and a repeated call adds nothing twice.
        if (!renderer || !renderer->IsEnabled()) return;
        renderer->SetEnabled(false);
        culled.push_back(renderer);
    };
    for (const OrderedRenderer& item : renderers) hide(item.renderer);
    // Particle renderers may be absent from a QELEffect's list; those in both lists are already
    // off by now and are skipped.
    for (const auto& particles : particleSystems)
        if (particles) hide(particles->Get<Renderer>());
}

// ---- stencil masks ------------------------------------------------------------------------------

void UIEffect::SetIsSupportMask(bool value) {
    if (std::exchange(isSupportMask, value) == value) return;
    // This settles only the counts and the clear masks; the stencil values change in
    // UpdateMaterial, hence the dirty material.
    CountUnderMasks();
    SetMaterialDirty();
}

// The end of the mask for all that draws below it: it comes after the effects, on a canvas of its own order.
static void AddClearMask(Mask& mask) {
    // Clear masks of nested masks turn up here too, so the owner is compared. When the template
    // has its own, mask.clearMask stays null, and that one is neither moved to the end nor
    // destroyed with the last effect.
    for (const auto& clear : mask.Owner().GetInChildren<ClearMaskGraphic>(true))
        if (clear->OwnMask() == &mask) return;  // the template has one
    mask.clearMask = SceneObject::Create("ClearMask");
    const auto place = mask.clearMask->AddComponent<engine::RectTransform>();
    place->SetAnchorMin({0, 0});
    place->SetAnchorMax({1, 1});
    place->SetAnchoredPosition({});
    place->SetSizeDelta({});
    mask.clearMask->AddComponent<Canvas>();
    mask.clearMask->AddComponent<UIOverrideOrder>();
    mask.clearMask->SetParent(&mask.Owner(), false);  // it joins its group now, with the effects
    mask.clearMask->AddComponent<ClearMaskGraphic>();
}

// The first effect below a mask brings the mask's "ClearMask", and the last one takes it along.
void UIEffect::CountUnderMasks() {
    std::vector<Ref<Mask>> now;
    if (isSupportMask && m_Maskable && m_MaskStencilable && IsActiveAndEnabled())
        for (auto mask = Mask::Above(Owner()); mask; mask = Mask::Above(mask->Owner())) now.push_back(mask);
    if (now == countedUnder) return;
    const auto old = std::exchange(countedUnder, now);
    // New masks are counted before old ones are released, so a mask in both lists can't drop to 0
    // and lose its clear mask in between. Moving a lone effect from A, inside B, to B itself takes
    // B from 1 to 2 and back to 1, while A falls to 0.
    for (const Ref<Mask>& mask : now) {
        ++mask->effectCount;
        if (!mask->clearMask) AddClearMask(*mask);
    }
    for (const Ref<Mask>& mask : old)
        if (mask && --mask->effectCount == 0)
            engine::DestroyImmediate(std::exchange(mask->clearMask, nullptr));
    PutClearMasksLast();
}
void UIEffect::PutClearMasksLast() {
    for (const Ref<Mask>& mask : countedUnder) {
        const Ref<SceneObject> clear = mask ? mask->clearMask : nullptr;
        // Orders follow the tree, so the clear mask must be the last child to end the mask after
        // the effects; moving it makes the group's present orders stale.
        if (!clear || clear.Get() == mask->Owner().Children().back()) continue;
        clear->SetSiblingIndex(mask->Owner().Children().size() - 1);
        group.SetDirty();
    }
}

// What ApplyStencil copies from the graphic's material, each with the value that RestoreStencil
// writes once no mask holds the effect.
static constexpr struct {
    const char* name;
    float unmasked;
} StencilProperties[] = {{"_StencilComp", 8},        {"_Stencil", 0},           {"_StencilOp", 0},
                         {"_StencilWriteMask", 255}, {"_StencilReadMask", 255}, {"_ColorMask", 15}};

// After the masks above have changed, too.
void UIEffect::UpdateMaterial() {
    // The base goes first, since ApplyStencil copies from the material that the graphic's own
    // renderer holds.
    MaskableGraphic::UpdateMaterial();
    CountUnderMasks();
    if (countedUnder.empty())
        RestoreStencil();
    else
        ApplyStencil();
}

// As the graphic itself would be drawn.
void UIEffect::ApplyStencil() {
    const Ref<engine::Material> drawn = renderer.Materials().empty() ? nullptr : renderer.Materials().front();
    if (!drawn) return;
    isMasked = true;
    for (const OrderedRenderer& item : renderers) {
        const auto own = MaterialMgr::GetClonedMaterial(item.renderer);
        if (!own) {
            if (!RunNumber::IsBetweenRuns()) engine::LogError("特效丢失材质球" + Name());
            continue;
        }
        for (const auto& property : StencilProperties) {
            const int32_t id = Shader::PropertyToID(property.name);
            if (own->HasProperty(id) && drawn->HasProperty(id)) own->SetFloat(id, drawn->GetFloat(id));
        }
    }
}
void UIEffect::RestoreStencil() {
    if (!std::exchange(isMasked, false)) return;
    ForEachMaterial([](Own own) {
        for (const auto& property : StencilProperties)
            if (const int32_t id = Shader::PropertyToID(property.name); own->HasProperty(id))
                own->SetFloat(id, property.unmasked);
    });
}
