// Root of a visual effect: hides those of its renderers that are too fine, too small or too far to matter.
#pragma once

#include <optional>
#include <vector>

#include "assets/MaterialAttach.h"
#include "engine/Particles.h"
#include "engine/Renderer.h"
#include "render/AssetMaskFlag.h"
#include "render/ModulesSetting.h"
#include "render/WebGLBoundsCullings.h"

namespace QelEngine {

class QELEffect final : public engine::Component, public IBoundsCullingObserver {
    TYPED(QELEffect, engine::Component, "QelEngine.QELEffect")

    // Which optimisations the effect accepts.
    enum class CullingFlag : int32_t {
        None = 0,
        ScreenSize = 1,
        QualityLod = 2,
        ParticleAvageSize = 4,
        All = 7
    };
    // What may hide a renderer.
    enum class CalcRenderingFlag : int32_t {
        None = 0,
        Quality = 1,
        ScreenSize = 2,
        QualityLod = 4,
        ForceRenderingOff = 8,
        ParticleSize = 16
    };

    struct RenderCullingItem {
        engine::Ref<engine::Renderer> renderer;
        float size = 0;
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;
    void OnEnable() override;
    void Update() override;
    void OnDisable() override;
    void OnDestroy() override;

    // ---- for scripts and owners ----
    bool IsActive() const override { return activeState == ActiveState::Enable; }
    int32_t SetQualityLevel(QELQualityLevel level);
    void SetOverrideQualityLevel(int32_t level);       // -1: none
    void SetOverrideCalcRenderingFlag(int32_t flags);  // CalcRenderingFlag bits; -1: none
    void SetForceRendereringOff(bool off);
    void DisableOptimizeInUI();  // shows all of it
    void ResumeOptimizeInUI();
    int32_t GetActParticleSystemCount() const { return actParticleSystemCount; }
    AssetMaskFlag GetAssetMask() const { return assetMask; }
    int32_t GetOverdraw() const { return overdraw; }
    engine::Ref<engine::SceneObject> GetSceneObject() const;
    void ReturnOrders(const QELEffect& authored);  // to its template's, without the module's offset
    int32_t AddOrderOffset();                      // how many renderers got it

    // ---- for the effect module; the answers are costs ----
    int32_t OnCullingInvoke(bool active, int32_t param) override {
        return SetRendererCullingState(param, active);
    }
    int32_t TryCalcBounds(const ModulesSetting::EffectSetting& setting);
    int32_t TryEnableScreenSizeCulling(const ModulesSetting::EffectSetting& setting);
    int32_t TryDisableScreenSizeCulling(bool isResetRender);
    int32_t UpdateQualityLod(const ModulesSetting::EffectSetting& setting, engine::Vector3 cameraPos,
                             QELQualityLevel level);
    void TryDisableQualityLod();
    int32_t UpdateRendererOrder(int32_t startOrder);
    void SetDirtyScreenSizeCulling() { isDirtyScreenSizeCulling = true; }

    AssetMaskFlag assetMask = AssetMaskFlag::Default;
    CullingFlag cullingFlag = CullingFlag::All;
    float cullingNear = 0, screenSizeCulling = 0;  // in place of the setting's, above 0
    int32_t overdraw = 0;
    std::vector<RenderCullingItem> cullingRendererList;  // in the order of its template

    // Renderers of all effects, and those shown now.
    static inline int32_t totalParticleSystemCount = 0, totalActParticleSystemCount = 0;

private:
    enum class ActiveState { None, Enable, Disable };
    enum class MaterialActiveState { None, EnableAndLoading, EnableAndLoaded, Disable };
    struct RendererState {
        int32_t allowed = -1;  // a bit each criterion that lets it show
        bool isShown = true;
        bool isStopped = false;                    // its particles, by us
        float authoredSpeed = 1, givenSpeed = -1;  // of the particles; what differs was set by somebody else
        MaterialActiveState material = MaterialActiveState::None;
    };
    struct CullingBox {
        int32_t slot;
        size_t renderer;
    };
    struct Box {
        engine::Vector3 center, extents;
        float near, size;
    };

    int32_t InForce() const {  // bits of Criterion
        return overrideCalcRenderingFlag >= 0 ? overrideCalcRenderingFlag : usingCalcRenderingFlag;
    }
    bool CalcIsRendererActive(size_t index) const;
    int32_t UpdateRendererActive(size_t index);
    void SetRenderActive(size_t index, bool active, bool forceStop);
    static void SwitchParticles(engine::ParticleSystem& particles, RendererState& state, bool forceStop);
    int32_t CalcRenderersQualityActive(int32_t level, CalcRenderingFlag flag);
    void Allow(size_t index, CalcRenderingFlag flag, bool allowed);
    bool Accepts(CullingFlag flag) const;
    void CalcCullingSetting(const ModulesSetting::EffectSetting& setting);
    Box BoxOf(size_t index) const;
    int32_t SetRendererCullingState(int32_t index, bool active);

    void CalcPartilceAvageSize();
    void UpdateSimulationSpeed();
    void GiveSpeed(size_t index);
    void UpdateMaterialStates();
    void UpdateMaterialState(size_t index, bool isUseLod);
    bool IsShownWith(const engine::Ref<engine::Material>& material) const;  // any of its renderers
    void TrySetAllMaterialRenderingOff();

    std::vector<RendererState> states;  // of cullingRendererList
    std::vector<CullingBox> cullingIds;
    int32_t usingCalcRenderingFlag = 0, overrideCalcRenderingFlag = -1;
    int32_t actParticleSystemCount = 0;
    float defaultCullingNear = 0, defaultCullingSize = 0;
    ActiveState activeState = ActiveState::None;
    bool isDirtyScreenSizeCulling = false;
    engine::Vector3 oldPositionWS, oldScaleWS;
    std::optional<int32_t> orderOffset;  // from the effect module, on top of the authored orders
    int32_t qualityLevel = 0, overrideQualityLevel = -1, qualityLodLevel = 0;
    bool isNeedUpdateMatActState = true;
    engine::Ref<WebGL::MaterialAttach> materialAttach;
    bool isUsingInUI = false;
    float simulationSpeed = 0;  // part of the particles' own; 0: they are left alone
};

}  // namespace QelEngine
