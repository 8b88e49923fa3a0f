/*
 * Holds one shared material at a time, fetched when the graphic asks for it while the component is
 * active, and given back when the key changes or the component is destroyed.
 */
#include "widgets/effects/UIMaterialEffect.h"

#include "core/RunNumber.h"
#include "engine/Log.h"
#include "ui/graphics/Graphic.h"

using engine::Material;
using engine::Ref;

Ref<Material> UIMaterialEffect::GetModifiedMaterial(const Ref<Material>& base) {
    if (!IsActiveAndEnabled()) return base;
    if (!material.InstanceId()) {
        material = UIEffectMaterials::Get(materialKey);
        if (!material && !materialKey.IsPlain() && !RunNumber::IsBetweenRuns())
            engine::LogError("Can not found shader: 'UI/Effect'");
    }
    return material ? material : base;
}

void UIMaterialEffect::SetMaterialKey(const UIEffectMaterialKey& value) {
    if (materialKey == value) return;
    materialKey = value;
    // This only gives the old material back. The new one is fetched at the next request, so the
    // caller has to mark the graphic dirty afterwards, as ChangeKey does.
    Release();
}
void UIMaterialEffect::Release() {
    if (const Ref<Material> held = std::exchange(material, {}); held.InstanceId())
        UIEffectMaterials::Free(held);
}

void UIMaterialEffect::MarkDirty() {
    if (const auto graphic = Get<Graphic>()) graphic->SetMaterialDirty();
}
