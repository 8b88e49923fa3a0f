/*
 * Holds the game's own feature settings and the data of its grass and terrain components.
 * VellFeaturesSettings registers each of its members by name in OnEnable, which is what lets
 * IsQualityEnable find them. The Fields methods present members to a visitor under fixed names.
 * VellGrassPos alone works every update, sending its position to the shaders.
 */
#include "render/GameFeatures.h"

#include "engine/CommandBuffer.h"
#include "engine/FieldVisitor.h"
#include "engine/SceneObject.h"

namespace QelEngine {

void VellFeaturesSettings::SizedSetting::Fields(engine::FieldVisitor& v) {
    // The base's Fields isn't virtual and is hidden by this one, so it has to be called by name;
    // without it `enable` would not be visited.
    BaseFeatureSetting::Fields(v);
    v("rtSize", rtSize);
}
void VellFeaturesSettings::ReflectionSetting::Fields(engine::FieldVisitor& v) {
    BaseFeatureSetting::Fields(v);
    v("reflectionSize", reflectionSize);
    v("grabSize", grabSize);
}
void VellFeaturesSettings::Fields(engine::FieldVisitor& v) {
    FeaturesSettings::Fields(v);
    v("hightFog", hightFog);
    v("sceneShadowProjector", sceneShadowProjector);
    v("lensFare", lensFare);
    v("waterReflection", waterReflection);
    v("waterDepth", waterDepth);
    v("volumeLight", volumeLight);
    v("mirrorReflection", mirrorReflection);
}
void VellFeaturesSettings::OnEnable() {
    // A new setting needs a line here as well as in Fields: unregistered, its name counts as
    // switched off. The pointers lead into this asset itself.
    AddFeatureSetting(FeaturesName::HightFog, &hightFog);
    AddFeatureSetting(FeaturesName::SceneShadowProjector, &sceneShadowProjector);
    AddFeatureSetting(FeaturesName::LensFare, &lensFare);
    AddFeatureSetting(FeaturesName::WaterReflection, &waterReflection);
    AddFeatureSetting(FeaturesName::WaterDepth, &waterDepth);
    AddFeatureSetting(FeaturesName::VolumeLight, &volumeLight);
    AddFeatureSetting(FeaturesName::MirrorReflection, &mirrorReflection);
}

void VellPipelineResources::Fields(engine::FieldVisitor& v) {
    v("renderingLayerMaskNames", renderingLayerMaskNames);
}
void VellPipelineResources::GetRenderingLayerMaskNames(std::vector<std::string>& names) const {
    constexpr size_t First = 15;
    // Overwrites names from position 15 and never lengthens the list. With 32 names and 3 of its
    // own, positions 15 to 17 change; with 16 names only position 15 does, and with 15 or fewer
    // none.
    for (size_t i = 0; First + i < names.size() && i < renderingLayerMaskNames.size(); ++i)
        names[First + i] = renderingLayerMaskNames[i];
}

void VellGrassPos::Update() {
    static const int32_t count = engine::Shader::PropertyToID("_PositionArray"),
                         positions = engine::Shader::PropertyToID("_ObstaclePositions");
    const engine::Vector3 at = Transform().Position();
    obstaclePositions[0] = {at.x, at.y, at.z, 0};
    engine::Commands commands("Set Grass Obstacles");
    commands->SetGlobalFloat(count, 1);
    // The whole array is sent though only its first entry is written here; the count of 1 goes
    // with it.
    commands->SetGlobalVectors(positions, obstaclePositions);
}

void VellGrass::Fields(engine::FieldVisitor& v) {
    // The member has a trailing underscore because `template` is a C++ keyword; the visitor gets
    // the name without it.
    v("template", template_);
    v("listStatus", listStatus);
}
void VellTerrainPaint::Fields(engine::FieldVisitor& v) {
    // Visits the base component's fields ahead of its own, as the other components here do.
    Component::Fields(v);
    v("ConvertType", ConvertType);
    v("terrainMaterial", terrainMaterial);
    v("terrainMesh", terrainMesh);
    v("templates", templates);
    v("listGrass", listGrass);
    v("selectedLayer", selectedLayer);
}
void VellTerrainData::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("templates", templates);
}
void VellTerrainTemplate::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("template", template_);
}

}  // namespace QelEngine
