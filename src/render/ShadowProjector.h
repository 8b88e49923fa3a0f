// The shadow that a character throws, drawn from a projector behind it along the light.
#pragma once

#include "render/Projection.h"

namespace QelEngine {

class VellShadowProject final : public Projection {
    TYPED(VellShadowProject, Projection, "VellShadowProject")

    VellShadowProject() { ++shadowRtRef; }
    ~VellShadowProject() override;

    void SetProjector(const engine::Ref<engine::Projector>& value,
                      const engine::Ref<engine::Material>& casterMaterial, RtDimensionSize size);
    void SetIsInUI(bool value) { isInUI = value; }
    void Execute(PassEvent passEvent, PipelineContext& context) override;
    using Projection::Execute;

protected:
    void RenderInCullingResults(PipelineContext& context, const engine::CullingHandle& results) override;

private:
    engine::Matrix4x4 LensMatrix() const;
    engine::Matrix4x4 ViewMatrix() const;
    void RenderCasterShadow(PipelineContext& context, const engine::CullingHandle& results);
    void TryCreateShadowRt(PipelineContext& context);
    void DrawCasters(PipelineContext& context, const engine::CullingHandle& results);

    // One texture for all, as large as the largest needs it.
    static inline engine::Ref<engine::RenderTexture> shadowRt;
    static inline int32_t shadowRtRef = 0;

    engine::Ref<engine::Material> overrideMaterial;  // of the casters
    RtDimensionSize rtDimensionSize = RtDimensionSize::Full;
    engine::CullingHandle cullingResults;  // of a character in the UI, until its shadow is drawn
    bool isInUI = false;
};

// What the scene knows of its light; the scene engine fills it.
struct HeroLight {
    static inline engine::Ref<engine::Light> (*GetHeroLight)() = nullptr;
    static inline engine::Vector3 (*GetShadowLightRotation)() =
        nullptr;  // degrees, about the light's own axes
};

class ShadowProjector final : public engine::Component {
    TYPED(ShadowProjector, engine::Component, "ShadowProjector")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;
    void OnEnable() override;
    void LateUpdate() override;
    void OnDisable() override;
    void OnDestroy() override;

    void SetProjectorSize(float size);
    void SetTarget(const engine::Ref<engine::Transform>& value) { target = value; }
    void SetIsReplaceShadow(bool value) { isReplaceShadow = value; }
    void SetLightForward(engine::Vector3 forward);
    void UpdateForward();
    void UpdateCullingMask();

    engine::Ref<engine::Transform> target;
    float offset = 0;  // from the target, toward the light
    engine::Ref<engine::Material> shadowCaster, shadowReceive;
    int32_t shadowCasterMaterialId = 0, shadowReceiveMatrialId = 0;
    bool isUIProjector = false;
    RtDimensionSize rtDimensionSize = RtDimensionSize::Full;
    engine::Vector3 overrideLightForward;  // zero: the scene's
    bool isReplaceShadow = true;

private:
    std::array<int32_t, 2> takenIds{};  // scripts may write the fields in the meantime
    engine::Vector3 lightForward;
    std::shared_ptr<VellShadowProject> projection;
};

}  // namespace QelEngine
