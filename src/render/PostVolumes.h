// What a volume profile can say about post-processing. The pipeline draws by Bloom; the others are carried
// along for content that names them.
#pragma once

#include "engine/Volume.h"
#include "render/RtDimensionSize.h"

namespace QelEngine {

// Values count from 0, so Off is 0, Gaussian 1 and Kernels 2. A name put in before the others
// renumbers those after it, and numbers already stored would change their meaning.
enum class DepthOfFieldMode : int32_t { Off, Gaussian, Kernels };
enum class KernelSize : int32_t { Small, Medium, Large, VeryLarge };
enum class DistortionMode : int32_t { Off, Wave };
enum class TonemappingMode : int32_t { None, Neutral };

using RtDimensionSizeParameter = engine::EnumParameter<RtDimensionSize>;
using DepthOfFieldModeParameter = engine::EnumParameter<DepthOfFieldMode>;
using KernelSizeParameter = engine::EnumParameter<KernelSize>;
using DistortionModeParameter = engine::EnumParameter<DistortionMode>;
using TonemappingModeParameter = engine::EnumParameter<TonemappingMode>;

// Numbers are told as {default, lowest, highest}.

class AmbientOcclusion final : public engine::VolumeComponent {
    TYPED(AmbientOcclusion, engine::VolumeComponent, "QelEngine.AmbientOcclusion")
    AmbientOcclusion();
    // The switch alone decides; an intensity of 0 still counts as active.
    bool IsActive() const { return openSSAO.value; }

    engine::BoolParameter openSSAO{false};
    RtDimensionSizeParameter mode{RtDimensionSize::Full};
    engine::FloatParameter radius{0.25f};
    engine::IntParameter quaility{4, 1, 12};
    engine::FloatParameter intensity{0.25f, 0, 1};
    engine::ColorParameter color{{0, 0, 0, 1}};
};

class Bloom final : public engine::VolumeComponent {
    TYPED(Bloom, engine::VolumeComponent, "QelEngine.Bloom")
    Bloom();
    // Since intensity starts at 0, a Bloom just made is inactive until a profile raises it;
    // threshold, scatter and tint have no say.
    bool IsActive() const { return intensity.value > 0; }

    // Two numbers give a default and a floor without a ceiling, so this can go above 1 but not
    // below 0.
    engine::FloatParameter threshold{0.9f, 0};
    engine::FloatParameter intensity{0, 0};
    engine::FloatParameter scatter{0.7f, 0, 1};
    engine::FloatParameter clamp{65472, 0};
    engine::ColorParameter tint{{1, 1, 1, 1}};
    engine::TextureParameter dirtTexture{nullptr};
    engine::FloatParameter dirtIntensity{0, 0};
};

class ColorAdjustments final : public engine::VolumeComponent {
    TYPED(ColorAdjustments, engine::VolumeComponent, "QelEngine.ColorAdjustments")
    ColorAdjustments();
    bool IsActive() const;  // whatever the filter's colour

    engine::FloatParameter postExposure{0};
    engine::ColorParameter colorFilter{{1, 1, 1, 1}};
    engine::FloatParameter hueShift{0, -180, 180};
    engine::FloatParameter saturation{0, -100, 100};
    engine::FloatParameter contrast{0, -100, 100};
};

class ColorLookup final : public engine::VolumeComponent {
    TYPED(ColorLookup, engine::VolumeComponent, "QelEngine.ColorLookup")
    ColorLookup();
    // Contribution starts at 1, so on a fresh component it is the missing texture that keeps this
    // false.
    bool IsActive() const { return contribution.value > 0 && ValidateLUT(); }
    // The null test has to come first, as the height is read through the same pointer. Only the
    // height is checked, and it must be exactly 32: a texture of 1024x32 passes, one of 1024x64
    // doesn't.
    bool ValidateLUT() const { return texture.value && texture.value->height == 32; }
    bool IsTileCompatible() const { return true; }

    engine::TextureParameter texture{nullptr};
    engine::FloatParameter contribution{1, 0, 1};
};

class DepthOfField final : public engine::VolumeComponent {
    TYPED(DepthOfField, engine::VolumeComponent, "QelEngine.DepthOfField")
    DepthOfField();
    // Only the mode counts. The distances and the blur settings keep their values while it is Off
    // and apply again once it is set.
    bool IsActive() const { return mode.value != DepthOfFieldMode::Off; }

    DepthOfFieldModeParameter mode{DepthOfFieldMode::Off};
    engine::FloatParameter gaussianStart{10, 0};
    engine::FloatParameter gaussianEnd{30, 0};
    // Three numbers bound it on both sides: it starts at 1 and stays within 0.5 to 1.5.
    engine::FloatParameter gaussianMaxRadius{1, 0.5f, 1.5f};
    engine::FloatParameter focusDistance{0.1f, 0.1f};
    engine::FloatParameter aperture{1, 0.05f, 32};
    engine::FloatParameter focalLength{1, 1, 300};
    engine::FloatParameter blurFactor{0, 0, 3};
    KernelSizeParameter kernelSize{KernelSize::Medium};
};

class Distortion final : public engine::VolumeComponent {
    TYPED(Distortion, engine::VolumeComponent, "QelEngine.Distortion")
    Distortion();
    // Strength starts at 1, so setting the mode to Wave is enough to turn this on. A strength of 0
    // or less turns it off again whatever the mode.
    bool IsActive() const { return mode.value != DistortionMode::Off && waveStrength.value > 0; }

    DistortionModeParameter mode{DistortionMode::Off};
    // A single number is a default without limits, so negative values get through here and
    // IsActive has to test for more than zero.
    engine::FloatParameter waveStrength{1};
    engine::FloatParameter totalFactor{20};
    engine::FloatParameter waveWith{20};
};

class Tonemapping final : public engine::VolumeComponent {
    TYPED(Tonemapping, engine::VolumeComponent, "QelEngine.Tonemapping")
    Tonemapping();
    // The factors and white values don't matter here; they have usable defaults, so choosing a
    // mode is enough.
    bool IsActive() const { return mode.value != TonemappingMode::None; }

    TonemappingModeParameter mode{TonemappingMode::None};
    engine::FloatParameter factorA{0.2f, 0, 1};
    engine::FloatParameter factorB{0.29f, 0, 1};
    engine::FloatParameter factorC{0.24f, 0, 1};
    engine::FloatParameter factorD{0.272f, 0, 1};
    engine::FloatParameter factorE{0.02f, 0, 1};
    engine::FloatParameter factorF{0.3f, 0, 1};
    engine::FloatParameter whiteLevel{5.3f, 0, 20};
    engine::FloatParameter whiteClip{1, 0, 5};
};

class WhiteBalance final : public engine::VolumeComponent {
    TYPED(WhiteBalance, engine::VolumeComponent, "QelEngine.WhiteBalance")
    WhiteBalance();
    // Both range over -100 to 100 with 0 as neutral, so the test is for difference from zero and
    // not for more than zero: a temperature of -30 is active.
    bool IsActive() const { return temperature.value != 0 || tint.value != 0; }

    engine::FloatParameter temperature{0, -100, 100};
    engine::FloatParameter tint{0, -100, 100};
};

}  // namespace QelEngine
