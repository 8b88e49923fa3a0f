#include "widgets/effects/UIMaterialEffect.h"

#include "ui/graphics/Graphic.h"

using engine::Material;
using engine::Ref;

Ref<Material> UIMaterialEffect::GetModifiedMaterial(const Ref<Material>& base) {
    if (!IsActiveAndEnabled()) return base;
    if (!material.InstanceId()) material = UIEffectMaterials::Get(materialKey);
    return material ? material : base;
}

void UIMaterialEffect::SetMaterialKey(const UIEffectMaterialKey& value) {
    if (materialKey == value) return;
    materialKey = value;
    Release();
}
void UIMaterialEffect::Release() {
    if (const Ref<Material> held = std::exchange(material, {}); held.InstanceId())
        UIEffectMaterials::Free(held);
}

void UIMaterialEffect::MarkDirty() {
    if (const auto graphic = Get<Graphic>()) graphic->SetMaterialDirty();
}
