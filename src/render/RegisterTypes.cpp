/*
 * Announces the render pipeline's types to the engine's type registry, one Add per class.
 * RegisterTypes is the entry point: it first hands the registry to RegisterSettings, which covers
 * settings, features and volume effects, and then adds the remaining classes itself. The lists are
 * written out by hand, so a new class needs both its header above and a line in one of the two
 * functions.
 */
#include "render/RegisterTypes.h"

#include "render/BackgroundDome.h"
#include "render/GPUInstances.h"
#include "render/GameFeatures.h"
#include "render/HeightFog.h"
#include "render/LensFlare.h"
#include "render/MainCameraCullUI.h"
#include "render/MeshParticleRenderer.h"
#include "render/MirrorReflection.h"
#include "render/OptimizeShaderKeywordAsset.h"
#include "render/PostEffectHelperK2.h"
#include "render/PostVolumes.h"
#include "render/QELEffect.h"
#include "render/QELScenePlanarReflections.h"
#include "render/QualityConfig.h"
#include "render/SceneLODsData.h"
#include "render/ShadowProjector.h"
#include "render/Sky.h"
#include "render/UnderWater.h"

namespace render {

using namespace QelEngine;

// Has internal linkage, so it is reached through RegisterTypes alone. The class is given as a
// template argument, with no instance made here.
static void RegisterSettings(engine::Types& types) {
    types.Add<TarnRenderPipelineAsset>();
    types.Add<PipelineResources>();
    types.Add<VellPipelineResources>();
    types.Add<PipelineOptimizeSetting>();
    types.Add<CullingSetting>();
    types.Add<ModulesSetting>();
    types.Add<TerrainSetting>();
    types.Add<LodSetting>();
    types.Add<ClusterSetting>();
    types.Add<FeaturesSettings>();
    types.Add<VellFeaturesSettings>();
    types.Add<QelFeaturesProfile>();
    types.Add<QelFeaturesComponent>();
    types.Add<QELSceneReflectionSetting>();
    types.Add<QelMatHeightFogSetting>();
    types.Add<WaterToolSetting>();
    types.Add<ScriptableRenderFeature>();
    types.Add<ScriptableRenderObjects>();
    types.Add<SSAO>();
    // Kestrel lies beside QelEngine, so the using-directive doesn't reach it and the namespace has
    // to be spelled out. This is a data asset whose levels refer to TarnRenderPipelineAsset, hence
    // its place among the settings.
    types.Add<Kestrel::QualityConfig>();
    types.Add<OptimizeShaderKeywordAsset>();
    types.Add<LensFlareAsset>();
    types.Add<SceneLODsData>();
    types.Add<AmbientOcclusion>();
    types.Add<Bloom>();
    types.Add<ColorAdjustments>();
    types.Add<ColorLookup>();
    types.Add<DepthOfField>();
    types.Add<Distortion>();
    types.Add<Tonemapping>();
    types.Add<WhiteBalance>();
}

// Takes the registry by reference and keeps nothing of it, so the caller decides when and into
// which registry the types go.
void RegisterTypes(engine::Types& types) {
    RegisterSettings(types);
    types.Add<QELEffect>();
    types.Add<Particle::MeshParticleRenderer>();
    types.Add<Particle::GPUParticle>();
    types.Add<Particle::TimelineEffectPlayer>();
    types.Add<WebGL::MainCameraCullUI>();
    types.Add<QELScene>();
    types.Add<BackgroundDome>();
    types.Add<Sky>();
    types.Add<QELScenePlanarReflections>();
    types.Add<ReflectionCom>();
    types.Add<PlaneReflection>();
    types.Add<ProjectorStartup>();
    types.Add<ShadowProjector>();
    types.Add<QelMatHeightFog>();
    types.Add<WaterToolFeature>();
    types.Add<LensFareCom>();
    // Comes from the same header as QualityConfig but is a component, so it is listed here and not
    // with the settings.
    types.Add<Kestrel::QualityControlActive>();
    types.Add<PostEffectHelperK2>();
    types.Add<SceneWaterDepthCom>();
    types.Add<UnderWaterStartup>();
    types.Add<VellBubbleBehaviour>();
    types.Add<VellSmallBubbleBehaviour>();
    types.Add<VellGrassPos>();
    types.Add<VellTerrainPaint>();
    types.Add<VellTerrainDataBase>();
    types.Add<VellTerrainData>();
    types.Add<VellTerrainTemplate>();
    types.Add<WaterDepth>();
    types.Add<WaterReflection>();
}

}  // namespace render
