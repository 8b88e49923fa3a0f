/*
 * Sets up the shadow projector beside it once, on Awake, with the direction of the first light
 * found; targets are passed on later, and without a projector nothing happens.
 */
#include "widgets/models/UI3DShadow.h"

#include "engine/Light.h"
#include "engine/SceneObject.h"

void UI3DShadow::Awake() {
    shadowProjector = Get<QelEngine::ShadowProjector>();
    if (!shadowProjector) return;
    const auto lights = Owner().GetInChildren<engine::Light>(true);
    if (!lights.empty()) shadowProjector->SetLightForward(lights.front()->Transform().Forward());
    shadowProjector->SetIsReplaceShadow(true);
}
void UI3DShadow::SetTarget(const engine::Ref<engine::Transform>& target) {
    if (shadowProjector) shadowProjector->SetTarget(target);
}
