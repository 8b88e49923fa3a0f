// Draws the graphic beside it with the material that the effects on its object ask for together.
#pragma once

#include "engine/SceneObject.h"
#include "ui/graphics/Modifiers.h"
#include "widgets/effects/UIEffectMaterials.h"

class UIMaterialEffect final : public engine::Component, public IMaterialModifier {
    TYPED(UIMaterialEffect, engine::Component, "UIMaterialEffect")

    void OnEnable() override { MarkDirty(); }
    void OnDisable() override { MarkDirty(); }
    void OnDestroy() override { Release(); }
    engine::Ref<engine::Material> GetModifiedMaterial(const engine::Ref<engine::Material>& base) override;

    const UIEffectMaterialKey& MaterialKey() const { return materialKey; }
    void SetMaterialKey(const UIEffectMaterialKey& value);
    void MarkDirty();

    // How an effect sets its own part of the key.
    template <class Change>
    static void ChangeKey(engine::SceneObject& object, Change change) {
        const auto effect = object.GetOrAdd<UIMaterialEffect>();
        UIEffectMaterialKey key = effect->MaterialKey();
        change(key);
        effect->SetMaterialKey(key);
        effect->MarkDirty();
    }

private:
    void Release();

    // Not authored: a clone would hold a material that nobody counted.
    UIEffectMaterialKey materialKey;
    engine::Ref<engine::Material> material;
};
