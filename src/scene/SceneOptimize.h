// Root component of an engine scene out of an archive: has what the scene needs loaded, and shows what is
// near.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "engine/Volume.h"
#include "scene/SceneCullingEffects.h"
#include "scene/SceneCullingModels.h"
#include "scene/SceneLightmap.h"
#include "scene/SceneSkybox.h"

namespace QelEngine::WebGL {

// For those who drive a scene from outside; found above its object "Main/Models".
class ISceneOptimize {
public:
    using Callback = std::function<void(bool)>;

    virtual ~ISceneOptimize() = default;
    virtual engine::Vector3 GetSceneDriverPos() const = 0;  // zero: none
    virtual const std::string& GetEngineSceneBundleName() const = 0;
    virtual void SetCenterPoint(const engine::Ref<engine::Transform>& transform) = 0;
    // Loads once, however often it is asked. Tells when the scene can be shown, or is gone, and whether all
    // of it is there.
    virtual void StartLoadEngineAssets(const std::string& bundleName,
                                       const Callback& loadAllAssetsComplete) = 0;
};

class SceneOptimize final : public engine::Component, public ISceneOptimize {
    TYPED(SceneOptimize, engine::Component, "QelEngine.WebGL.SceneOptimize")

    using CameraCullingDisType = CullingDisType;
    struct SkyboxData : SceneSkybox::Data {
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;
    void Update() override;
    void OnDestroy() override;

    engine::Vector3 GetSceneDriverPos() const override { return sceneDriverPos; }
    const std::string& GetEngineSceneBundleName() const override { return engineSceneBundleName; }
    void SetCenterPoint(const engine::Ref<engine::Transform>& transform) override;
    void StartLoadEngineAssets(const std::string& bundleName, const Callback& loadAllAssetsComplete) override;
    void SetCullingDistanceFactor(float factor);
    void SetCullEnable(bool enable, bool immediately) { cullingModels.SetCullEnable(enable, immediately); }
    void OnPipelineMonitorRenderBegin() { cullingModels.UpdateAssetLoader(); }
    void DestroySceneData();  // all that the scene shows, but not the scene

    // For the authoring tool.
    SceneCullingEffects::Effects GetAllEffects() const {
        return SceneCullingEffects::GetAllEffects(&Owner());
    }
    static CullingDisType CalcCullEffectInEditor(const engine::SceneObject& object, float size) {
        return CalcCullingDisType(size * size, object.layer);
    }

    engine::Vector3 shadowLightRotation;  // more, in degrees, for the light that casts the hero's shadow

private:
    void TrySetVolumeProfile();
    void OnLoadEngineAssetsComlete(bool isSucc);
    void TellWaiting(bool isSucc);

    std::vector<int32_t> cullingDisTypes, meshSizeTypes, meshIds, materialIds;
    SkyboxData skyboxData;
    std::vector<int32_t> lightmapGuidStrIds, lightmapGuidStrIdsLod;
    std::vector<int32_t> effectCullingDisTypes;
    std::vector<engine::Ref<engine::Transform>> linkTransforms;
    engine::Ref<engine::VolumeProfile> volumeProfile;
    engine::Vector3 sceneDriverPos;

    engine::Ref<MaterialAttach> materialAttach;  // whose materials it created
    SceneCullingModels cullingModels;
    SceneCullingEffects cullingEffects;
    SceneSkybox sceneSkybox;
    SceneLightmap sceneLightmap;
    bool isInitialized = false;
    enum class Content { None, Loading, Shown } content = Content::None;  // in small textures at first
    int32_t waitLoadAssetsCount = 4;
    bool isLoadAssetsError = false;
    std::vector<Callback> waitingForAssets;
    std::string engineSceneBundleName;
    bool isNeedSetVolumeProfile = true;
};

}  // namespace QelEngine::WebGL
