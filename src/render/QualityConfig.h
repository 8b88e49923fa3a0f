// The graphics quality levels, each with the pipeline asset that draws it.
#pragma once

#include <string>
#include <vector>

#include "engine/Asset.h"
#include "render/TarnRenderPipelineAsset.h"

namespace Kestrel {

struct QualityLevel {
    std::string name;
    engine::Ref<QelEngine::TarnRenderPipelineAsset> appRenderPipeline;

    void Fields(engine::FieldVisitor& v);
    void Active() const;
};

class QualityConfig final : public engine::DataAsset {
    TYPED(QualityConfig, engine::DataAsset, "Kestrel.QualityConfig")

    static inline engine::Ref<QualityConfig> Instance;  // the one loaded last
    static inline int32_t qualityLevel = 0;

    static void ClearInstance();  // unloads it, too

    std::vector<QualityLevel> levels;

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
};

}  // namespace Kestrel
