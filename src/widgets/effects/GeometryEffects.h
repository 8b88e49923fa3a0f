// Effects that bend, turn and mirror a graphic.
#pragma once

#include "engine/AnimationCurve.h"
#include "ui/graphics/StreamEffect.h"
#include "ui/layout/ILayoutElement.h"

// Pulls at the four corners.
class UISkew final : public StreamEffect {
    TYPED(UISkew, StreamEffect, "UISkew")

    enum class SkewMode : int32_t { FullRect, TextArea };

    void Fields(engine::FieldVisitor& v) override;
    bool Modify(std::vector<UIVertex>& verts) override;

    engine::Vector2 LowerLeftOffset() const { return lowerLeftOffset; }
    void SetLowerLeftOffset(engine::Vector2 value) { Change(lowerLeftOffset, value); }
    engine::Vector2 LowerRightOffset() const { return lowerRightOffset; }
    void SetLowerRightOffset(engine::Vector2 value) { Change(lowerRightOffset, value); }
    engine::Vector2 UpperLeftOffset() const { return upperLeftOffset; }
    void SetUpperLeftOffset(engine::Vector2 value) { Change(upperLeftOffset, value); }
    engine::Vector2 UpperRightOffset() const { return upperRightOffset; }
    void SetUpperRightOffset(engine::Vector2 value) { Change(upperRightOffset, value); }

private:
    SkewMode skewMode = SkewMode::FullRect;
    engine::Vector2 lowerLeftOffset, lowerRightOffset, upperLeftOffset, upperRightOffset;
};

// Turns the graphic around in its rectangle, also while it is disabled. A change shows at the next rebuild.
class UIFlippable final : public MeshEffect {
    TYPED(UIFlippable, MeshEffect, "UIFlippable")

    void Fields(engine::FieldVisitor& v) override;
    void ModifyMesh(VertexBuilder& builder) override;

    bool Horizontal() const { return horizontal; }
    void SetHorizontal(bool value) { horizontal = value; }
    bool Vertical() const { return veritical; }
    void SetVertical(bool value) { veritical = value; }

private:
    bool horizontal = false, veritical = false;
};

// Lifts the letters along a curve.
class UICurvedText final : public StreamEffect {
    TYPED(UICurvedText, StreamEffect, "UICurvedText")

    enum class CurveModeEnum : int32_t { TextArea, FullRect };

    void Fields(engine::FieldVisitor& v) override;
    bool Modify(std::vector<UIVertex>& verts) override;

    CurveModeEnum CurveMode() const { return curveMode; }
    void SetCurveMode(CurveModeEnum value) { Change(curveMode, value); }
    float Strength() const { return strength; }
    void SetStrength(float value) { Change(strength, value); }
    float Frequency() const { return frequency; }
    void SetFrequency(float value) { Change(frequency, value); }
    float Phase() const { return phase; }
    void SetPhase(float value) { Change(phase, value); }

private:
    CurveModeEnum curveMode = CurveModeEnum::TextArea;
    engine::AnimationCurve curve{{{0, 0, 0, 2}, {1, 0, -2, 0}}};
    float strength = 1, frequency = 1, phase = 0;
};

// Lays the text around an upright cylinder.
class UICylinderText final : public MeshEffect {
    TYPED(UICylinderText, MeshEffect, "UICylinderText")

    void Fields(engine::FieldVisitor& v) override;
    void ModifyMesh(VertexBuilder& builder) override;

private:
    float radius = 220;
};

// Makes one picture of two or four mirrored ones, so that half or a quarter of it has to be stored.
class UIImageMirror final : public StreamEffect, public ILayoutElement {
    TYPED(UIImageMirror, StreamEffect, "UIImageMirror")

    enum class MirrorModeType : int32_t { Horizontal, Vertical, Quad };

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override { SetVerticesDirty(); }
    bool Modify(std::vector<UIVertex>& verts) override;
    LayoutSize GetLayoutSize(int axis) override;

    MirrorModeType MirrorMode() const { return mirrorMode; }
    void SetMirrorMode(MirrorModeType value) { Change(mirrorMode, value); }

private:
    size_t Copies(int axis) const;  // along it

    MirrorModeType mirrorMode = MirrorModeType::Horizontal;
};
