#include "render/RegisterTypes.h"

#include "render/MainCameraCullUI.h"
#include "render/MeshParticleRenderer.h"
#include "render/OptimizeShaderKeywordAsset.h"
#include "render/QELEffect.h"
#include "render/QualityConfig.h"
#include "render/TarnRenderPipelineAsset.h"

void render::RegisterTypes(engine::Types& types) {
    types.Add<QelEngine::TarnRenderPipelineAsset>();
    types.Add<Kestrel::QualityConfig>();
    types.Add<OptimizeShaderKeywordAsset>();
    types.Add<QelEngine::WebGL::MainCameraCullUI>();
    types.Add<QelEngine::QELEffect>();
    types.Add<QelEngine::MeshParticleRenderer>();
}
