// Makes the particles and meshes of a visual effect behave like a graphic: sorted, faded, cut off and masked.
#pragma once

#include "engine/Particles.h"
#include "ui/graphics/MaskableGraphic.h"
#include "widgets/orders/AssignOrders.h"
#include "widgets/orders/OrderGroupMember.h"

class Mask;

class UIEffect final : public MaskableGraphic, public IOverrideOrder {
    TYPED(UIEffect, MaskableGraphic, "UIEffect")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;
    void OnEnable() override;
    void Update() override;
    void OnDisable() override;
    void OnDestroy() override;
    void OnTransformParentChanged() override;
    void OnCanvasGroupChanged() override;

    engine::Ref<engine::SceneObject> GetTarget() override { return &Owner(); }
    void SetOverrideOrder(int32_t order, int32_t orderInterval, int32_t maxOrder, int32_t& incOrder) override;
    bool SharesOrder() const override { return true; }
    void SetClipRect(const engine::Rect& clipRect, bool validRect) override;
    void SetClippedAway(bool isClippedAway) override;
    void OnPopulateMesh(VertexBuilder&) override {}  // it draws nothing itself

    void SetIsSupportMask(bool value);

protected:
    void UpdateMaterial() override;

private:
    template <class F>
    void ForEachMaterial(F change) const;
    void UpdateAlpha();
    void CountUnderMasks();
    void PutClearMasksLast();
    void ApplyStencil();
    void RestoreStencil();

    bool IsIgnoreTimeScale = false;  // goes on while the game's time stands still
    bool needOffZTest = false;       // drawn whatever stands before it
    int32_t orderOffset = 0;
    bool isSupportMask = false;  // stencil masks hold it, too

    OrderGroupMember group;
    std::vector<OrderedRenderer> renderers;
    std::vector<engine::Ref<engine::Renderer>> culled;  // switched off while it stands outside its mask
    std::vector<engine::Ref<engine::ParticleSystem>> particleSystems;
    std::vector<engine::Ref<Mask>> countedUnder;  // all masks that hold it, the nearest first
    float canvasGroupAlpha = 1;                   // as its materials have it
    bool isCliped = false, isMasked = false;
    bool hasStepped = false;  // since it was enabled
};
