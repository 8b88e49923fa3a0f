/*
 * Keeps one reference-counted list of effect materials, so that equal keys share a material. Get
 * searches the list by key and either counts one more user or builds the material through
 * CreateMaterial; Free searches it by material and destroys the entry's material when the last
 * user is gone. A key that needs nothing, or whose shader isn't found, yields null and leaves no
 * entry, so there is nothing to free for it.
 */
#include "widgets/effects/UIEffectMaterials.h"

#include <algorithm>

#include "engine/Log.h"
#include "ui/graphics/Modifiers.h"

using engine::Material;
using engine::Ref;
using engine::Shader;

// Numbers and the texture must match exactly, but colours and the offset go through IsSame, so Get
// may return a material that was built from a slightly different key.
bool UIEffectMaterialKey::operator==(const UIEffectMaterialKey& other) const {
    return BlurDistance == other.BlurDistance && OverlayTexture == other.OverlayTexture &&
           OverlayColorMode == other.OverlayColorMode && OverlaySpeed == other.OverlaySpeed &&
           EnableInnerBevel == other.EnableInnerBevel &&
           MeshEffect::IsSame(HighlightColor, other.HighlightColor) &&
           HighlightColorMode == other.HighlightColorMode &&
           MeshEffect::IsSame(ShadowColor, other.ShadowColor) && ShadowColorMode == other.ShadowColorMode &&
           MeshEffect::IsSame(HighlightOffset, other.HighlightOffset) && GrayScale == other.GrayScale;
}

// Modes, colours, speed and offset don't count here, because CreateMaterial passes them on only
// along with an overlay texture or the bevel.
bool UIEffectMaterialKey::IsPlain() const {
    return BlurDistance == 0 && !OverlayTexture && !EnableInnerBevel && GrayScale == 0;
}

Ref<Material> UIEffectMaterialKey::CreateMaterial() const {
    const Ref<Shader> shader = IsPlain() ? nullptr : Shader::Find("UI/Effect");
    if (!shader) return nullptr;
    const Ref<Material> made = Material::Create(shader);
    const auto set = [&](const char* name, float value) {
        made->SetFloat(Shader::PropertyToID(name), value);
    };
    if (BlurDistance > 0) {
        made->SetKeyword("UIEFFECT_BLUR", true);
        set("_BlurDistance", BlurDistance);
    }
    if (OverlayTexture) {
        // The two keywords exclude each other, and the speed is sent only with the animated one.
        made->SetKeyword(OverlaySpeed > 0 ? "UIEFFECT_OVERLAY_ANIMATION" : "UIEFFECT_OVERLAY", true);
        if (OverlaySpeed > 0) set("_OverlaySpeed", OverlaySpeed);
        made->SetTexture(Shader::PropertyToID("_OverlayTex"), OverlayTexture);
        set("_OverlayColorMode", float(OverlayColorMode));
    }
    if (EnableInnerBevel) {
        made->SetKeyword("UIEFFECT_INNER_BEVEL", true);
        made->SetColor(Shader::PropertyToID("_HighlightColor"), HighlightColor);
        set("_HighlightColorMode", float(HighlightColorMode));
        made->SetColor(Shader::PropertyToID("_ShadowColor"), ShadowColor);
        set("_ShadowColorMode", float(ShadowColorMode));
        made->SetVector(Shader::PropertyToID("_HighlightOffset"),
                        {HighlightOffset.x, HighlightOffset.y, 0, 0});
    }
    // Full grey has a keyword of its own and needs no factor. Below that the factor falls as
    // GrayScale rises: 51 gives 1 - 51 / 255 = 0.8.
    if (GrayScale == 255) {
        made->SetKeyword("UIEFFECT_GRAYSCALE", true);
    } else if (GrayScale > 0) {
        made->SetKeyword("UIEFFECT_GRAYSCALE_LERP", true);
        set("_GrayLerp", 1 - float(GrayScale) / 255);
    }
    return made;
}

// A short list: keys that are only nearly equal have no common hash.
struct MaterialRef {
    UIEffectMaterialKey key;
    Ref<Material> material;
    int32_t refCount;
};
static std::vector<MaterialRef> materials;

Ref<Material> UIEffectMaterials::Get(const UIEffectMaterialKey& key) {
    if (const auto known = std::ranges::find(materials, key, &MaterialRef::key); known != materials.end()) {
        ++known->refCount;
        return known->material;
    }
    const Ref<Material> made = key.CreateMaterial();
    // The count starts at 1 for this caller. Null isn't stored, so the next Get with this key
    // looks for the shader again.
    if (made) materials.emplace_back(key, made, 1);
    return made;
}

void UIEffectMaterials::Free(const Ref<Material>& material) {
    const auto known = std::ranges::find(materials, material, &MaterialRef::material);
    if (known == materials.end()) return engine::LogError("Can not find the material key.");
    if (--known->refCount > 0) return;
    // This has to come before the erase, which ends the entry that holds the reference.
    engine::Destroy(known->material);  // what is drawn in this frame may still use it
    materials.erase(known);
}

size_t UIEffectMaterials::Count() { return materials.size(); }
