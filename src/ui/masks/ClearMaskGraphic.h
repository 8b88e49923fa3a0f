// Draws nothing, but clears the stencil where it stands: the end of a mask whose content isn't all graphics.
#pragma once

#include "ui/graphics/Graphic.h"
#include "ui/masks/StencilMaterial.h"

class Mask;

class ClearMaskGraphic final : public Graphic {
    TYPED(ClearMaskGraphic, Graphic, "ClearMaskGraphic")

    void Awake() override { SetRaycastTarget(false); }
    void OnEnable() override;
    void OnDisable() override;
    void OnCanvasHierarchyChanged() override;

    engine::Ref<Mask> OwnMask() const;  // that it ends: the nearest one above, at work or not

protected:
    engine::Ref<engine::Material> ApplyMasking(const engine::Ref<engine::Material>& base) override;

private:
    void TellMask();  // which leaves the clearing to it, or does it itself again

    StencilMaterial m_UnmaskMaterial;
};
