// Shows a sprite: as it is, stretched between its borders, tiled, or a part of it.
#pragma once

#include "ui/graphics/MaskableGraphic.h"
#include "ui/layout/ILayoutElement.h"

// Holds which sprite to show and how, and answers the layout and the mesh rebuild from that. An
// override sprite wins over the assigned one wherever ActiveSprite is asked, and leaves it stored
// for later. Setters go through a comparison first, so setting the same value again costs no
// rebuild.
class Image : public MaskableGraphic, public ILayoutElement {
    TYPED(Image, MaskableGraphic, "Engine.UI.Image")

    enum class ImageType : int32_t { Simple, Sliced, Tiled, Filled };
    enum class FillMethod : int32_t { Horizontal, Vertical, Radial90, Radial180, Radial360 };

    void Fields(engine::FieldVisitor& v) override;
    engine::Ref<engine::Texture> MainTexture() override;
    void OnPopulateMesh(VertexBuilder& builder) override;
    void SetNativeSize();  // a unit for each pixel

    // The assigned sprite, even while an override is shown.
    const engine::Ref<engine::Sprite>& Sprite() const { return sprite; }
    void SetSprite(const engine::Ref<engine::Sprite>& value);
    void SetOverrideSprite(const engine::Ref<engine::Sprite>& value);  // shown in its place; none ends it
    // A reference to the member itself, so it follows later changes of that member.
    const engine::Ref<engine::Sprite>& ActiveSprite() const {
        return overrideSprite ? overrideSprite : sprite;
    }

    ImageType GetType() const { return type; }
    void SetType(ImageType value) { Change(type, value, GraphicDirtyType::imageType); }
    void SetPreserveAspect(bool value) { Change(preserveAspect, value, GraphicDirtyType::preserveAspect); }
    float FillAmount() const { return fillAmount; }
    void SetFillAmount(float value);  // held between 0 and 1

    // A minimum of 0 lets a layout squeeze the image below its preferred size.
    LayoutSize GetLayoutSize(int axis) override {
        return {.min = 0, .preferred = Along(PreferredSize(), axis)};
    }
    engine::Vector2 PreferredSize() const;

protected:
    bool IsNeedRecalcMesh() const override;

private:
    template <class T>
    void Change(T& field, T value, GraphicDirtyType kind) {
        // Without this, setting a value every frame would build the mesh every frame.
        if (field == value) return;
        field = value;
        SetVerticesDirty(kind);
    }
    engine::Rect DrawnRect() const;  // with the sprite's proportions, if they are kept
    void AddGrid(VertexBuilder& builder, const engine::Rect& in, Color32 tint) const;
    void AddFilled(VertexBuilder& builder, const engine::Rect& in, Color32 tint) const;
    void AddWedge(VertexBuilder& builder, const engine::Rect& in, Color32 tint, float amount) const;

    engine::Ref<engine::Sprite> sprite, overrideSprite;
    ImageType type = ImageType::Simple;
    bool preserveAspect = false, fillCenter = true;
    FillMethod fillMethod = FillMethod::Radial360;
    // Fields can load a value outside 0 to 1; AddFilled copes with that when drawing.
    float fillAmount = 1;
    bool fillClockwise = true;
    // Straight fills start at the right or top for 1, else at the left or bottom; round ones use
    // the lowest two bits.
    int32_t fillOrigin = 0;
};
