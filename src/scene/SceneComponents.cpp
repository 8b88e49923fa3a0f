/*
 * Lists the fields of the scene components for the engine's visitor, each under a name and after
 * those of the base class, and holds the few actions these components have. Enabling one writes
 * its values to the textures or the renderer it refers to. The light switch writes the graphics
 * environment instead and toggles groups of lights.
 */
#include "scene/SceneComponents.h"

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Graphics.h"

namespace QelEngine::WebGL {

void MipmapControl::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("mipMapBias", mipMapBias);
    v("textures", textures);
}
void MipmapControl::SetBias(float bias) const {
    // The bias is set on the texture itself, so whatever else draws with it changes too. Disabling
    // sets 0, not the value from before.
    for (const auto& texture : textures)
        if (texture) texture->mipMapBias = bias;
}

void SceneBatchRenderer::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("lightmapIndex", lightmapIndex);
    v("centerPosition", centerPosition);
}
void SceneBatchRenderer::OnEnable() {
    const auto renderer = Get<engine::MeshRenderer>();
    // A negative index leaves the renderer's own lightmap alone, while 0, the default, is applied.
    if (renderer && lightmapIndex >= 0) renderer->lightmapIndex = lightmapIndex;
}

void StaticBatchStatistics::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("triangleCount", triangleCount);
    v("oldRendererCount", oldRendererCount);
    v("batchRendererCount", batchRendererCount);
    v("pbrTriangleCount", pbrTriangleCount);
    v("pbrOldRendererCount", pbrOldRendererCount);
    v("pbrBatchRendererCount", pbrBatchRendererCount);
}

void LimitSceneEffects::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("effects", effects);
}

// ---- lights -------------------------------------------------------------------------------------

void SceneLightSwitch::LightData::Fields(engine::FieldVisitor& v) {
    v("ambientMode", ambientMode);
    v("ambientIntensity", ambientIntensity);
    v("ambientLight", ambientLight);
    v("ambientSkyColor", ambientSkyColor);
    v("ambientEquatorColor", ambientEquatorColor);
    v("ambientGroundColor", ambientGroundColor);
    v("customReflection", customReflection);
    v("fog", fog);
    v("lightGroup", lightGroup);
}

void SceneLightSwitch::LightData::SetActive(bool value) const {
    // Only the set being switched on writes the environment. The one being switched off leaves its
    // values for the other to overwrite.
    if (value) {
        engine::Environment& around = engine::Current().graphics->environment;
        around.ambientMode = ambientMode;
        around.ambientIntensity = ambientIntensity;
        around.ambientLight = ambientLight;
        around.ambientSkyColor = ambientSkyColor;
        around.ambientEquatorColor = ambientEquatorColor;
        around.ambientGroundColor = ambientGroundColor;
        around.customReflection = customReflection;
        around.fog = fog;
    }
    if (lightGroup) lightGroup->SetActive(value);
}

void SceneLightSwitch::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("warm", warm);
    v("cool", cool);
}
void SceneLightSwitch::ActiveWarm() const {
    // Off comes before on, so that a light group named by both sets ends up active.
    cool.SetActive(false);
    warm.SetActive(true);
}
void SceneLightSwitch::ActiveCool() const {
    warm.SetActive(false);
    cool.SetActive(true);
}

}  // namespace QelEngine::WebGL
