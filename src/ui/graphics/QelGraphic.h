// Draws another graphic on a canvas with an order of its own; that one keeps its place, size and touches.
#pragma once

#include "ui/graphics/MaskableGraphic.h"

class QelGraphic final : public MaskableGraphic {
    TYPED(QelGraphic, MaskableGraphic, "Engine.UI.QelGraphic")

    static engine::Ref<QelGraphic> CreateGraphic();  // an idle one, or a new one
    static void ReleaseGraphic(const engine::Ref<QelGraphic>& graphic);
    static void Clear();  // forgets the idle ones

    const engine::Ref<Graphic>& SourceGraphic() const { return sourceGraphic; }
    void SetSourceGraphic(const engine::Ref<Graphic>& value);
    void SetDity() { isDirty = true; }                    // all is built anew in the next frame
    void CanvasGroupDirty() { canvasGroupDirty = true; }  // so is its alpha
    void UpdateTransform();

    void OnEnable() override;
    void Update() override;
    void LateUpdate() override { UpdateTransform(); }

    void OnPopulateMesh(VertexBuilder& builder) override;
    engine::Ref<engine::Material> DefaultMaterial() const override;
    engine::Ref<engine::Texture> MainTexture() override;

private:
    const engine::SceneObject& ModifiedBy() const override;

    engine::Ref<Graphic> sourceGraphic;  // none while it is idle
    bool isDirty = false, canvasGroupDirty = false;
};
