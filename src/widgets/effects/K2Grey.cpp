#include "widgets/effects/K2Grey.h"

#include "engine/SceneObject.h"
#include "ui/graphics/Graphic.h"

void K2Grey::SetPercent(float percent, const engine::Ref<engine::Material>& mt) {
    static const int32_t Angle = engine::Shader::PropertyToID("_Angle");
    if (mt) mt->SetFloat(Angle, percent * 360);
    for (const auto& graphic : Owner().GetInChildren<Graphic>(true)) {
        graphic->SetMaterial(mt);
        graphic->SetMaterialDirty();  // below a mask it draws with a copy, which has the former angle
    }
}
