#include "ui/graphics/Modifiers.h"

#include "engine/FieldVisitor.h"
#include "engine/SceneObject.h"
#include "ui/UIStartup.h"
#include "ui/graphics/Graphic.h"
#include "ui/graphics/UIData.h"

void MeshEffect::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("uiData", uiData);
    v("m_datareaded", m_datareaded);  // a clone keeps what was set since
}

engine::Ref<Graphic> MeshEffect::GetGraphic() const {
    if (!graphic) graphic = Owner().Get<Graphic>();
    return graphic;
}

void MeshEffect::TryReadData() {
    if (m_datareaded || !uiData || !UIStartup::s_IsAssetBunlde) return;
    m_datareaded = true;
    ReadData(*uiData);
}

void MeshEffect::SetVerticesDirty() {
    if (auto on = GetGraphic()) on->SetVerticesDirty();
}
