// Sprites along the line from a light through the middle of the screen, while the light can be seen.
#pragma once

#include "engine/Component.h"
#include "render/Features.h"

namespace QelEngine {

enum class FlareTexModel : int32_t { Single, _2x2, _4x4, _Mega, _1L4S, _1L2M8S };

class LensFlareAsset final : public engine::DataAsset {
    TYPED(LensFlareAsset, engine::DataAsset, "QelEngine.LensFlareAsset")

    struct SpriteData {
        bool useLightColor = false;
        bool useRotation = false;  // turns with the light's place on the screen
        int32_t index = 0;
        engine::Rect block;  // of the atlas, as fractions
        float scale = 1;
        float offset = 0;  // 0: at the light, -1: in the middle, -2: opposite
        engine::Color color;
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;

    engine::Ref<engine::Texture> flareSprite;
    bool fadeWithScale = false, fadeWithAlpha = false;
    std::vector<SpriteData> spriteBlocks;
    FlareTexModel flareTexModel{};
};

struct FlareLightData {
    engine::Ref<LensFlareAsset> asset;
    engine::Color color;
    float Brightness = 1;
    bool directional = false;
    int32_t ignoreLayers = 0;  // what may hide the light
    void Fields(engine::FieldVisitor& v);
};

class QELLensFlare final : public base::Typed, public IFeature {
    TYPED(QELLensFlare, base::Typed, "QelEngine.QELLensFlare")

    QELLensFlare();
    ~QELLensFlare() override;

    void SetLightData(const engine::Ref<engine::Transform>& light, const FlareLightData& data);
    void Execute(PassEvent passEvent, PipelineContext& context) override;
    void Execute(ProcessStep, PipelineContext&) override {}
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::None; }

private:
    bool CheckIn(const engine::Camera& camera) const;
    void Fade(bool isVisible);
    void DrawMesh(PipelineContext& context);
    void AddSprite(const engine::Camera& camera, const LensFlareAsset::SpriteData& sprite, float angle,
                   engine::Vector3 origin);

    engine::Ref<engine::Transform> lightTransform;
    FlareLightData lightData;
    engine::Vector2 screenHalfSize;
    engine::Vector3 sourceCoordinate;  // on the screen, and the depth
    float fadeoutScale = 0;
    engine::Ref<engine::Mesh> mesh;
};

class LensFareCom final : public engine::Component {
    TYPED(LensFareCom, engine::Component, "QelEngine.LensFareCom")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void OnDisable() override;

    FlareLightData lightData;

private:
    std::shared_ptr<QELLensFlare> flare;
};

}  // namespace QelEngine
