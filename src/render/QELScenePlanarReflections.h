// Flat surfaces of a scene that reflect it: each is given a picture drawn through a mirrored view.
#pragma once

#include <memory>
#include <vector>

#include "engine/Component.h"
#include "engine/Volume.h"
#include "render/Features.h"
#include "render/FeaturesSettings.h"
#include "render/PostVolumes.h"
#include "render/RenderTarget.h"

namespace QelEngine {

class QELSceneReflectionSetting final : public QelFeaturesComponent {
    TYPED(QELSceneReflectionSetting, QelFeaturesComponent, "QelEngine.QELSceneReflectionSetting")

    void Fields(engine::FieldVisitor& v) override;

    bool useReflectionTex = false;  // the pictures of the surfaces
    bool useRefractionTex = false;  // a copy of the picture behind them
    bool useDepthTex = false;
    RtDimensionSize skyReflectionRtSize = RtDimensionSize::Percent50;
    RtDimensionSize reflectionRtSize = RtDimensionSize::Percent50;
    RtDimensionSize refractionRtSize = RtDimensionSize::Percent50;
};

// Which surfaces the camera sees.
class PlanarReflectionCullings {
public:
    void AddPlanar(const engine::Ref<engine::Transform>& transform);
    void RemoveAllPlanars() { planarReflectionInfos.clear(); }
    void FrustumCulling(PipelineContext& context);
    bool IsEnableReflection(const engine::Ref<engine::Transform>& transform) const;

private:
    struct PlanarReflectionInfo {
        engine::Ref<engine::Transform> transform;
        engine::Ref<engine::Renderer> renderer;
        bool active = false;
    };
    std::vector<PlanarReflectionInfo> planarReflectionInfos;
};

class QELScenePlanarReflections final : public engine::Component, public IFeature {
    TYPED(QELScenePlanarReflections, engine::Component, "QelEngine.QELScenePlanarReflections")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;
    void OnEnable() override;
    void LateUpdate() override;
    void OnDisable() override;

    void Execute(PassEvent passEvent, PipelineContext& context) override;
    AttributeFlag GetAttributeFlag(PipelineContext& context) override;
    void Execute(ProcessStep processStep, PipelineContext& context) override;

    std::vector<engine::Ref<engine::SceneObject>> planars;
    bool isRealtimeSkyReflection = false;

private:
    using Setting = engine::Ref<QELSceneReflectionSetting>;
    struct PlanarRenderItem {
        engine::Ref<engine::Transform> transform;
        engine::Ref<engine::Renderer> renderer;
        engine::Ref<engine::Material> orignalMaterial, material;  // the second is the surface's own
        std::string reflectionTextureName;
        engine::Ref<engine::RenderTexture> reflectionTexture;
        engine::Ref<engine::Material> shown;  // that has it: others may change the surface's material
    };

    Setting SettingOf(const PipelineContext& context) const;  // none: nothing to do
    void Initialize();
    void Dispose();
    void SkyReflectionPass(PipelineContext& context, const Setting& setting);
    void ReflectionPass(PipelineContext& context, const Setting& setting, PlanarRenderItem& item);
    void DrawReflected(PipelineContext& context);
    void RefractionPass(PipelineContext& context, const Setting& setting);

    std::vector<PlanarRenderItem> renderList;
    std::vector<engine::Ref<engine::Renderer>> waitingForMaterial;  // surfaces of a scene that still loads
    PlanarReflectionCullings cullings;
    bool isDirty = true;
    Setting usedSetting;  // that the surfaces were made for
    engine::Ref<engine::RenderTexture> skyReflectionRt;
    RenderTargetHandle refractionRtHandle;
    bool isMaterialEnaleDepthOn = false;
    bool hadSkyReflectonTexture = false;  // an override sky drew it
};

}  // namespace QelEngine
