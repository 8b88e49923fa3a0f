// The game's own settings of named features and rendering layers, and what scenes carry for grass and water.
#pragma once

#include <array>

#include "engine/Component.h"
#include "engine/Renderer.h"
#include "render/FeaturesSettings.h"
#include "render/PipelineSettings.h"

namespace QelEngine {

// LensFareCom passes its own literal "LensFare" to AddFeature, so a spelling changed here doesn't
// reach it; the odd spellings are part of the strings and must stay alike wherever they are
// compared.
struct FeaturesName {
    static constexpr const char* HightFog = "HightFog";
    static constexpr const char* SceneShadowProjector = "SceneShadowProjector";
    static constexpr const char* LensFare = "LensFare";
    static constexpr const char* WaterReflection = "WaterReflection";
    static constexpr const char* WaterDepth = "WaterDepth";
    static constexpr const char* VolumeLight = "VolumeLight";
    static constexpr const char* MirrorReflection = "MirrorReflection";
};

class VellFeaturesSettings final : public FeaturesSettings {
    TYPED(VellFeaturesSettings, FeaturesSettings, "VellFeaturesSettings")

    struct SizedSetting : BaseFeatureSetting {
        // SSAO turns its own size of this type into a factor by dividing the enumerator's number
        // by 100, so the numbers behind the names matter as percentages.
        RtDimensionSize rtSize = RtDimensionSize::Percent50;
        void Fields(engine::FieldVisitor& v);
    };
    struct ReflectionSetting : BaseFeatureSetting {
        // Two sizes that can be set apart from each other; both start at half.
        RtDimensionSize reflectionSize = RtDimensionSize::Percent50, grabSize = RtDimensionSize::Percent50;
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;

    // Fog, flare and water depth carry the base settings alone, while the other four add sizes of
    // their own.
    BaseFeatureSetting hightFog;
    SizedSetting sceneShadowProjector;
    BaseFeatureSetting lensFare;
    ReflectionSetting waterReflection;
    BaseFeatureSetting waterDepth;
    SizedSetting volumeLight;
    ReflectionSetting mirrorReflection;
};

// Names the rendering layers from 15 on.
class VellPipelineResources final : public BasePipelineResources {
    TYPED(VellPipelineResources, BasePipelineResources, "VellPipelineResources")

    void Fields(engine::FieldVisitor& v) override;
    void GetRenderingLayerMaskNames(std::vector<std::string>& names) const override;

    std::vector<std::string> renderingLayerMaskNames;
};

// Where the grass bends.
class VellGrassPos final : public engine::Component {
    TYPED(VellGrassPos, engine::Component, "VellGrassPos")

    void Update() override;

private:
    // Ten slots fixed at compile time and zero at first. As a member it keeps its contents from
    // one Update to the next, so a slot that is not rewritten still holds its old value.
    std::array<engine::Vector4, 10> obstaclePositions{};
};

// ---- values for the terrain's tools -------------------------------------------------------------

struct VellGrass {
    // The trailing underscore is needed because the bare word is reserved in C++.
    engine::Ref<engine::SceneObject> template_;
    std::vector<engine::Vector3> listStatus;
    void Fields(engine::FieldVisitor& v);
};

class VellTerrainPaint final : public engine::Component {
    TYPED(VellTerrainPaint, engine::Component, "VellTerrainPaint")

    void Fields(engine::FieldVisitor& v) override;

    std::string ConvertType;
    engine::Ref<engine::Material> terrainMaterial;
    engine::Ref<engine::MeshFilter> terrainMesh;
    std::vector<engine::Ref<engine::SceneObject>> templates;
    std::vector<VellGrass> listGrass;
    int32_t selectedLayer = 0;
};

// Adds nothing to Component but a type that can be derived from, so code can refer to terrain data
// without knowing VellTerrainData.
class VellTerrainDataBase : public engine::Component {
    TYPED(VellTerrainDataBase, engine::Component, "VellTerrainDataBase")
};
class VellTerrainData final : public VellTerrainDataBase {
    TYPED(VellTerrainData, VellTerrainDataBase, "VellTerrainData")

    void Fields(engine::FieldVisitor& v) override;

    std::vector<engine::Ref<engine::SceneObject>> templates;
};
class VellTerrainTemplate final : public engine::Component {
    TYPED(VellTerrainTemplate, engine::Component, "VellTerrainTemplate")

    void Fields(engine::FieldVisitor& v) override;

    // A single object, where VellTerrainData and VellTerrainPaint hold lists of them.
    engine::Ref<engine::SceneObject> template_;
};

// Mark scene objects.
class WaterDepth final : public engine::Component {
    // Has no data and overrides nothing: its presence on an object is all that it tells.
    TYPED(WaterDepth, engine::Component, "WaterDepth")
};
class WaterReflection final : public engine::Component {
    TYPED(WaterReflection, engine::Component, "WaterReflection")
};

}  // namespace QelEngine
