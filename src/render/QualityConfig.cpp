#include "render/QualityConfig.h"

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"

namespace Kestrel {

void QualityLevel::Fields(engine::FieldVisitor& v) {
    v("name", name);
    v("appRenderPipeline", appRenderPipeline);
}

void QualityLevel::Active() const {
    engine::Graphics& graphics = *engine::Current().graphics;
    graphics.qualityPipelineAsset = appRenderPipeline;
    graphics.SetPipelineAsset(appRenderPipeline);
}

void QualityConfig::ClearInstance() { engine::DestroyImmediate(std::exchange(Instance, nullptr)); }

void QualityConfig::Fields(engine::FieldVisitor& v) {
    DataAsset::Fields(v);
    v("levels", levels);
}

void QualityConfig::OnEnable() {
    Instance = this;
    if (qualityLevel >= 0 && size_t(qualityLevel) < levels.size()) levels[qualityLevel].Active();
}

}  // namespace Kestrel
