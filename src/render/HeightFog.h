// Fog by height, screen-space occlusion and the need for depth under water: features that work through what
// all shaders read.
#pragma once

#include <unordered_map>

#include "engine/Component.h"
#include "render/BaseScriptableRender.h"
#include "render/FeaturesSettings.h"
#include "render/RenderTarget.h"

namespace QelEngine {

class QelMatHeightFogSetting final : public QelFeaturesComponent {
    TYPED(QelMatHeightFogSetting, QelFeaturesComponent, "QelEngine.QelMatHeightFogSetting")
};
class WaterToolSetting final : public QelFeaturesComponent {
    TYPED(WaterToolSetting, QelFeaturesComponent, "QelEngine.WaterToolSetting")
};

// The fog's values as the shaders know them.
struct HeightFogValues {
    // Unless this fog was the last one sent: another scene's may have come and gone.
    void TrySend(int32_t& sent) const;
    static void SetKeyword(bool on);

    engine::Color heightColor;
    engine::Vector4 hightFogParam1;  // density, rate, height's rate, depth's rate
    engine::Vector4 hightFogParam2;  // height's start and end, depth's start and end
};

class QelMatHeightFog final : public engine::Component, public IFeature {
    TYPED(QelMatHeightFog, engine::Component, "QelEngine.QelMatHeightFog")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void OnDisable() override;
    void SetDirt() { sent = 0; }

    void Execute(PassEvent, PipelineContext&) override {}
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::SingleInPassEvent; }
    void Execute(ProcessStep processStep, PipelineContext& context) override;

    engine::Color heightColor{0, 0, 0, 0};
    float fogDensity = 1, fogRate = 0.5f;
    float heightStart = 212.5f, heightEnd = 360.9f, heightRate = 1.8f;
    float depthStart = 50, depthEnd = 473.13f, depthRate = 2.36f;

private:
    int32_t sent = 0;  // which sending was its own; 0: it must be sent
};

class SSAO final : public BaseScriptableRender {
    TYPED(SSAO, BaseScriptableRender, "QelEngine.SSAO")

    void Fields(engine::FieldVisitor& v) override;
    void Stop() override;
    void Execute(PassEvent passEvent, PipelineContext& context) override;
    void Execute(ProcessStep processStep, PipelineContext& context) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override {
        return useSSAO ? AttributeFlag::ExpensivePreDepthMap : AttributeFlag::None;
    }

    bool useSSAO = false;
    float intensity = 0, samleRadius = 0;
    int32_t sampleCount = 0;
    RtDimensionSize rtSize = RtDimensionSize::Full;
    engine::Color color{0, 0, 0, 0};

private:
    // Of a camera's last frame: its solid things are drawn before there is a new one.
    struct Result {
        engine::Ref<engine::RenderTexture> texture;
        int64_t frame = 0;
    };
    void Show(const Result& result);
    void Hide();
    template <class F>
    void Release(F isOld);

    std::unordered_map<engine::Ref<engine::Camera>, Result> results;
    bool isKeywordOn = false;
};

class WaterToolFeature final : public engine::Component, public IFeature {
    TYPED(WaterToolFeature, engine::Component, "QelEngine.WaterToolFeature")

    void Execute(PassEvent, PipelineContext&) override {}
    void Execute(ProcessStep, PipelineContext&) override {}
    AttributeFlag GetAttributeFlag(PipelineContext&) override {
        return AttributeFlag::DepthMap | AttributeFlag::SingleInPassEvent;
    }
};

}  // namespace QelEngine
