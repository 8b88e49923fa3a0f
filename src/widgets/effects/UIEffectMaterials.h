// The materials of the effects that only a shader can draw. Graphics that need the same ones share a
// material, which goes with the last of them.
#pragma once

#include "engine/Material.h"
#include "engine/Texture.h"

namespace Kestrel {

enum class ColorModeEnum : int32_t { Blend, Additive, Screen };  // numbers that the shader knows

}  // namespace Kestrel

// What a graphic needs of the shader.
struct UIEffectMaterialKey {
    float BlurDistance = 0;
    engine::Ref<engine::Texture> OverlayTexture;
    Kestrel::ColorModeEnum OverlayColorMode = Kestrel::ColorModeEnum::Blend;
    float OverlaySpeed = 0;  // above 0 the overlay moves
    bool EnableInnerBevel = false;
    engine::Color HighlightColor{0, 0, 0, 0};
    Kestrel::ColorModeEnum HighlightColorMode = Kestrel::ColorModeEnum::Blend;
    engine::Color ShadowColor{0, 0, 0, 0};
    Kestrel::ColorModeEnum ShadowColorMode = Kestrel::ColorModeEnum::Blend;
    engine::Vector2 HighlightOffset;
    uint8_t GrayScale = 0;  // 255: no colour is left

    bool operator==(const UIEffectMaterialKey& other) const;  // nearly, for colours and the offset
    bool IsPlain() const;                                     // nothing is needed
    engine::Ref<engine::Material> CreateMaterial() const;     // null then, and without the shader
};

class UIEffectMaterials {
public:
    // Each one that it returns is to be given back.
    static engine::Ref<engine::Material> Get(const UIEffectMaterialKey& key);
    static void Free(const engine::Ref<engine::Material>& material);

    static size_t Count();
};
