// The small components that come with engine scenes.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/Renderer.h"
#include "engine/SceneObject.h"

namespace QelEngine::WebGL {

// Draws textures sharper while it is enabled.
class MipmapControl final : public engine::Component {
    TYPED(MipmapControl, engine::Component, "QelEngine.WebGL.MipmapControl")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override { SetBias(mipMapBias); }
    void OnDisable() override { SetBias(0); }

    float mipMapBias = -1;
    std::vector<engine::Ref<engine::Texture>> textures;

private:
    void SetBias(float bias) const;
};

// Stands beside what was made out of several renderers.
class SceneBatchRenderer final : public engine::Component {
    TYPED(SceneBatchRenderer, engine::Component, "QelEngine.WebGL.SceneBatchRenderer")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;

    int32_t lightmapIndex = 0;
    engine::Vector3 centerPosition;  // of its parts; what is near is told by it
};

// Marks what the authoring tool batches.
class SceneStaticBatchRenderer final : public engine::Component {
    TYPED(SceneStaticBatchRenderer, engine::Component, "QelEngine.WebGL.SceneStaticBatchRenderer")
};

class StaticBatchStatistics final : public engine::Component {
    TYPED(StaticBatchStatistics, engine::Component, "QelEngine.WebGL.StaticBatchStatistics")

    void Fields(engine::FieldVisitor& v) override;
    void Clear() { triangleCount = oldRendererCount = batchRendererCount = 0; }

    int32_t triangleCount = 0, oldRendererCount = 0, batchRendererCount = 0;
    int32_t pbrTriangleCount = 0, pbrOldRendererCount = 0, pbrBatchRendererCount = 0;
};

// Lists effects for the authoring tool.
class LimitSceneEffects final : public engine::Component {
    TYPED(LimitSceneEffects, engine::Component, "QelEngine.WebGL.LimitSceneEffects")

    void Fields(engine::FieldVisitor& v) override;

    std::vector<engine::Ref<engine::SceneObject>> effects;
};

// Changes a scene between two sets of lights; animations and controls of the scene call it.
class SceneLightSwitch final : public engine::Component {
    TYPED(SceneLightSwitch, engine::Component, "QelEngine.WebGL.SceneLightSwitch")

    struct LightData {
        int32_t ambientMode = 0;
        float ambientIntensity = 0;
        engine::Color ambientLight, ambientSkyColor, ambientEquatorColor, ambientGroundColor;
        engine::Ref<engine::Texture> customReflection;
        bool fog = false;
        engine::Ref<engine::SceneObject> lightGroup;

        void Fields(engine::FieldVisitor& v);
        void SetActive(bool value) const;
    };

    void Fields(engine::FieldVisitor& v) override;
    void ActiveWarm() const;
    void ActiveCool() const;

    LightData warm, cool;
};

}  // namespace QelEngine::WebGL
