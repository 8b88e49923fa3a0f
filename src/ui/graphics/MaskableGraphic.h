// A graphic that masks above it can cut off.
#pragma once

#include "script/CallbackTypes.h"
#include "ui/graphics/Graphic.h"
#include "ui/masks/IClippable.h"
#include "ui/masks/StencilMaterial.h"

class MaskableGraphic : public Graphic, public IClippable {
    TYPED(MaskableGraphic, Graphic, "Engine.UI.MaskableGraphic")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void OnDisable() override;
    void OnCanvasHierarchyChanged() override;

    engine::Component& AsComponent() override { return *this; }
    void SetClipRect(const engine::Rect& clipRect, bool validRect) override;
    void SetClippedAway(bool isClippedAway) override;

    base::Event<EventAction_bool> onCullStateChanged;  // true: it stands wholly outside its rectangle mask

protected:
    engine::Ref<RectMask2D> FindMask() override;
    engine::Ref<engine::Material> ApplyMasking(const engine::Ref<engine::Material>& base) override;
    void UpdateMaterial() override;

    bool m_Maskable = true;
    bool m_MaskStencilable = true;  // takes part in stencil masking

private:
    StencilMaterial masked;
};
