// Keywords, passes and parameters that the game's shaders know.
#pragma once

#include <array>

#include "engine/Material.h"

namespace QelEngine {

// Keeps in one place the strings and ids by which the C++ side addresses shaders: keywords,
// passes, tags and compute parameters. The names are compile-time constants, while the tag ids are
// looked up in the engine when the program's static variables are initialized. A name must match
// the shader's text to the letter.
struct ShaderKeywordStrings {
    static constexpr const char* MainLightShadows = "_MAIN_LIGHT_SHADOWS";
    static constexpr const char* MainLightShadowCascades = "_MAIN_LIGHT_SHADOWS_CASCADE";
    static constexpr const char* MainLightShadowScreen = "_MAIN_LIGHT_SHADOWS_SCREEN";
    static constexpr const char* SoftShadows = "_SHADOWS_SOFT";
    static constexpr const char* AdditionalLightsPixel = "_ADDITIONAL_LIGHTS";
    static constexpr const char* MixedLightingSubtractive = "_MIXED_LIGHTING_SUBTRACTIVE";
    static constexpr const char* LinearToSRGBConversion = "_LINEAR_TO_SRGB_CONVERSION";
    static constexpr const char* ScreenSpaceOcclusion = "_SCREEN_SPACE_OCCLUSION";
    static constexpr const char* OffAlphaTest = "_OFF_ALPHA_TEST";
};

struct ShaderPassName {
    static constexpr const char* Forward = "Forward";
    static constexpr const char* Forward_Mid = "Forward_Mid";
    static constexpr const char* Forward_Low = "Forward_Low";
    static constexpr const char* DepthOnly = "DepthOnly";
    static constexpr const char* DepthOnly_Mid = "DepthOnly_Mid";
    static constexpr const char* DepthOnly_Low = "DepthOnly_Low";
};

// These lookups run during static initialization, so PropertyToID and DefaultTag must work before
// main starts. Other static initializers should not count on the ids being ready.
struct ShaderTagIds {
    static inline const int32_t DefaultUnlit = engine::Shader::DefaultTag();
    static inline const int32_t DepthOnly = engine::Shader::PropertyToID("DepthOnly");
    static inline const int32_t DepthOnly_Mid = engine::Shader::PropertyToID("DepthOnly_Mid");
    static inline const int32_t BaseOnly = engine::Shader::PropertyToID("BaseOnly");
    static inline const int32_t Forward = engine::Shader::PropertyToID("Forward");
    static inline const int32_t Forward_Mid = engine::Shader::PropertyToID("Forward_Mid");
    // Copies the values of Forward and DefaultUnlit, so it has to stay below them: static members
    // of a class are initialized in the order of their definition.
    static inline const std::array<int32_t, 2> Lit{Forward, DefaultUnlit};  // how scenes are drawn
};

// Names of textures as a compute shader declares them, kept as text and not as ids.
struct ComputeParamNames {
    static constexpr const char* DestTex = "_DestTex";
    static constexpr const char* SourceTex = "_SourceTex";
};

}  // namespace QelEngine
