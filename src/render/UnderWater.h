// Water seen from close by and from below: finer materials, a full-screen pass, rising bubbles.
#pragma once

#include "engine/Component.h"
#include "engine/Renderer.h"
#include "render/Features.h"

// Asks for the camera's depth.
class WaterDepthFeature final : public base::Typed, public QelEngine::IFeature {
    TYPED(WaterDepthFeature, base::Typed, "WaterDepthFeature")

    void Execute(QelEngine::PassEvent, QelEngine::PipelineContext&) override {}
    void Execute(QelEngine::ProcessStep, QelEngine::PipelineContext&) override {}
    // The answer here is all this feature contributes; both Execute overloads are empty, so it
    // matters only while it is registered.
    QelEngine::AttributeFlag GetAttributeFlag(QelEngine::PipelineContext&) override {
        return QelEngine::AttributeFlag::DepthMap;
    }
};

// Draws water with its finer materials while the camera is in one of the boxes.
class SceneWaterDepthCom final : public engine::Component {
    TYPED(SceneWaterDepthCom, engine::Component, "SceneWaterDepthCom")

    struct Area {
        engine::Vector3 center, extens;  // the second: the whole size
        bool Contains(engine::Vector3 point) const;
        void Fields(engine::FieldVisitor& v);
    };
    // A renderer with the two materials SetInside swaps on it: the finer one inside the boxes, the
    // original one outside. A missing renderer is skipped.
    struct WaterItem {
        engine::Ref<engine::Renderer> renderer;
        engine::Ref<engine::Material> originalMaterial, highQualityMaterial;
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void Update() override;
    // Takes the feature out and puts the original materials back; does nothing if the camera was
    // outside already.
    void OnDisable() override { SetInside(false); }

    std::vector<Area> areas;
    std::vector<WaterItem> waterItems;
    // Shared by all instances: while true, each of them counts its camera as outside.
    static inline bool forceNoDepth = false;

private:
    void SetInside(bool inside);

    // The same pointer has to go to AddFeature and RemoveFeature. OnEnable makes a new one, which
    // works because OnDisable has removed the old one by then.
    std::shared_ptr<WaterDepthFeature> depthMapFeature;
    engine::Ref<engine::Camera> camera;
    // The state last applied by SetInside, against which it detects a change.
    bool isAddFeature = false;
};

// Full-screen pass that copies the current colour target into the next one through its material.
// It draws in the pass event only, the process step being empty, and asks for the depth map as
// long as it is registered.
class UnderWater final : public base::Typed, public QelEngine::IFeature {
    TYPED(UnderWater, base::Typed, "UnderWater")

    explicit UnderWater(const engine::Ref<engine::Material>& material) : m_material(material) {}
    void Execute(QelEngine::PassEvent passEvent, QelEngine::PipelineContext& context) override;
    void Execute(QelEngine::ProcessStep, QelEngine::PipelineContext&) override {}
    QelEngine::AttributeFlag GetAttributeFlag(QelEngine::PipelineContext&) override {
        return QelEngine::AttributeFlag::DepthMap;
    }

private:
    // Taken when UnderWaterStartup awakes; a material set there later doesn't reach the pass.
    engine::Ref<engine::Material> m_material;
};

// Rises at the updrift it was given plus an offset of its own, drawn once in Start, so that small
// bubbles drift apart.
class VellSmallBubbleBehaviour final : public engine::Component {
    TYPED(VellSmallBubbleBehaviour, engine::Component, "VellSmallBubbleBehaviour")

    void Fields(engine::FieldVisitor& v) override;
    void Start() override;
    void Update() override;

    // Written into the template by the larger bubble before the copy is made, so Start can already
    // rely on them.
    float averageUpdrift = 0, waterLevel = 0;

private:
    float updriftFactor = 0;
};

// Rises until it passes waterLevel and, on the way, releases small bubbles at half its own
// updrift, one an Update at most.
class VellBubbleBehaviour final : public engine::Component {
    TYPED(VellBubbleBehaviour, engine::Component, "VellBubbleBehaviour")

    void Fields(engine::FieldVisitor& v) override;
    void Start() override { smallBubbleCount = 0; }
    void Update() override;

    float averageUpdrift = 0, waterLevel = 0;
    // Template for the small bubbles; its scale and values are overwritten before each copy. Null
    // means none.
    engine::Ref<engine::SceneObject> smallBubble;

private:
    void SpawnSmallBubble();

    int32_t smallBubbleCount = 0;
};

// Owns the under-water pass and the bubble source. Awake makes the pass, enabling and disabling
// add and remove it, and Update spawns bubbles around this object.
class UnderWaterStartup final : public engine::Component {
    TYPED(UnderWaterStartup, engine::Component, "UnderWaterStartup")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;
    void OnEnable() override;
    void Update() override;
    void OnDisable() override;
    void OnDestroy() override;

    engine::Ref<engine::Material> material;
    // Not used as it stands: Awake draws maxBubbleCount from its upper half.
    int32_t maximumBubbleCount = 10;
    bool spawnBubbles = false;
    // A template that SpawnBubble changes before each copy; without it no bubbles appear.
    engine::Ref<engine::SceneObject> bubble;
    float waterLevel = 0;

private:
    void SpawnBubble();

    std::shared_ptr<UnderWater> underWater;
    int32_t maxBubbleCount = 0, bubbleCount = 0;  // of those that rise far apart
    // t2 adds up the time spent spawning; bubbleSpawnTimer is the value of t2 beyond which the
    // next bubble is due. Neither is set back.
    float t2 = 0, bubbleSpawnTimer = 0;
    engine::Ref<engine::SceneObject> bubbleContainer;
};
