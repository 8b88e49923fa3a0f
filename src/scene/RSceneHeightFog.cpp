/*
 * Registers a render feature that switches the height fog keyword on when the main camera begins
 * rendering and off when it ends. Initialize builds the feature from the scene's values, and
 * Release takes it out again. Release has to come before another Initialize, which overwrites the
 * pointer without removing the feature it held.
 */
#include "scene/RSceneHeightFog.h"

#include <utility>

#include "render/HeightFog.h"

namespace QelEngine::WebGL {

class RSceneHeightFog::Feature final : public base::Typed, public IFeature {
    TYPED(Feature, base::Typed, "QelEngine.WebGL.RSceneHeightFog")

public:
    explicit Feature(const HeightFogValues& itsValues) : values(itsValues) {}

    void Execute(PassEvent, PipelineContext&) override {}
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::SingleInPassEvent; }
    // The work is done here and not in the pass overload, because the keyword has to enclose the
    // camera's whole rendering.
    void Execute(ProcessStep processStep, PipelineContext&) override {
        if (processStep != ProcessStep::CameraRenderBegin && processStep != ProcessStep::CamerRenderEnd)
            return;
        values.TrySend(sent);
        HeightFogValues::SetKeyword(processStep == ProcessStep::CameraRenderBegin);
    }

private:
    const HeightFogValues values;
    // Handed to TrySend at both steps, so it has to outlive a single call.
    int32_t sent = 0;
};

void RSceneHeightFog::Initialize(RSceneDatas::Data sceneData) {
    const RSceneData::HeightFog& fog = sceneData->heightFog;
    if (!fog.isEnable) return;
    feature = std::make_shared<Feature>(
        HeightFogValues{sceneData->Color(fog.heightColorId),
                        {fog.fogDensity, fog.fogRate, fog.heightRate, fog.depthRate},
                        {fog.heightStart, fog.heightEnd, fog.depthStart, fog.depthEnd}});
    Features::Instance().AddFeature(feature, CameraTagFlag::MainCamera, PassEvent::AfterRenderingOpaques,
                                    true, nullptr, true);
}

void RSceneHeightFog::Release() {
    if (!feature) return;
    // The feature may go between a camera's begin and end, and then no end step would switch the
    // keyword off.
    HeightFogValues::SetKeyword(false);
    Features::Instance().RemoveFeature(std::exchange(feature, nullptr));
}

}  // namespace QelEngine::WebGL
