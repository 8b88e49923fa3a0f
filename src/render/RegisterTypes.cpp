#include "render/RegisterTypes.h"

#include "render/MeshParticleRenderer.h"
#include "render/OptimizeShaderKeywordAsset.h"
#include "render/PostVolumes.h"
#include "render/QELEffect.h"
#include "render/QualityConfig.h"
#include "render/TarnRenderPipelineAsset.h"

void RegisterRenderTypes(engine::Types& types) {
    types.Add<QelEngine::TarnRenderPipelineAsset>();
    types.Add<Kestrel::QualityConfig>();
    types.Add<OptimizeShaderKeywordAsset>();
    types.Add<QelEngine::QELEffect>();
    types.Add<QelEngine::MeshParticleRenderer>();

    types.Add<QelEngine::AmbientOcclusion>();
    types.Add<QelEngine::Bloom>();
    types.Add<QelEngine::ColorAdjustments>();
    types.Add<QelEngine::ColorLookup>();
    types.Add<QelEngine::DepthOfField>();
    types.Add<QelEngine::Distortion>();
    types.Add<QelEngine::Tonemapping>();
    types.Add<QelEngine::WhiteBalance>();
}
