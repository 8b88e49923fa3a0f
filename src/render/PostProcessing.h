// Last stage of the pipeline: effects over the finished picture, and the pass that puts them into its copy.
#pragma once

#include <array>
#include <memory>

#include "engine/Volume.h"
#include "render/PostVolumes.h"
#include "render/RenderTarget.h"

namespace QelEngine {

// An effect with needs of its own, which isn't always on.
class IPost : public IExecute {
public:
    virtual bool IsOpening(PipelineContext& context) = 0;
    virtual AttributeFlag GetAttributeFlag(PipelineContext& context) = 0;
};

// What the effects hand to the last pass.
struct UberData {
    void Clear() { bloomIsActed = colorLutIsActed = distortionIsActed = false; }
    bool IsActive() const { return bloomIsActed || colorLutIsActed || distortionIsActed; }

    bool bloomIsActed = false;
    engine::Vector4 bloomParams;  // intensity, tint
    engine::Ref<engine::Texture> bloomTexture;
    engine::Vector4 bloomDirtScaleOffset;
    float bloomDirtIntensity = 0;
    engine::Ref<engine::Texture> bloomDirtTexture;
    bool colorLutIsActed = false, isUserColorLut = false;
    engine::Vector4 lutParams;
    bool distortionIsActed = false;
    DistortionMode distortionMode = DistortionMode::Off;
    engine::Vector4 distortionParams;
};

class BloomPost final : public IPost {
public:
    explicit BloomPost(UberData& data) : uberData(data) {}

    bool IsOpening(PipelineContext& context) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override {
        return AttributeFlag::HDR | AttributeFlag::Intermediate;
    }
    void Execute(ProcessStep processStep, PipelineContext& context) override;

private:
    bool IsDue(const PipelineContext& context);
    void Render(PipelineContext& context);
    void RenderPyramid(PipelineContext& context, int32_t width, int32_t height, int32_t mipCount);
    void ApplyToUber();

    struct Result {
        void Release();
        engine::Ref<engine::RenderTexture> postRT;
        float passTime = 0.1f;  // toward the next render
    };

    UberData& uberData;
    engine::Ref<Bloom> bloom;                            // blended for the current camera
    std::array<Result, size_t(CameraTag::Max)> results;  // one a class of camera
    Result* result = nullptr;                            // the current camera's
};

class UberPost final : public IExecute, public IBlit {
public:
    explicit UberPost(UberData& data) : uberData(data) {}

    void Execute(ProcessStep processStep, PipelineContext& context) override;
    void BlitToBackBuffer(PipelineContext& context, const engine::TargetId& colorRT) override;

private:
    engine::Ref<engine::Material> SetupRender(PipelineContext& context, engine::CommandBuffer& commands);
    void BlitToNextImtermediate(PipelineContext& context);

    UberData& uberData;
};

class PostProcessing final : public IExecute {
public:
    AttributeFlag GetAttributeFlag(PipelineContext& context);
    void Execute(ProcessStep processStep, PipelineContext& context) override;

    // Of the profile that the camera's volume has.
    template <class T>
    static engine::Ref<T> GetProfileComponent(const engine::Ref<engine::Camera>& camera) {
        auto volume = camera ? camera->Get<engine::Volume>() : nullptr;
        return volume && volume->profile ? volume->profile->Get<T>() : nullptr;
    }

private:
    static bool IsOpen(const PipelineContext& context);
    static void UpdateStack(const engine::Camera& camera);

    UberData uberData;
    BloomPost bloomPost{uberData};
    UberPost uberPost{uberData};
};

}  // namespace QelEngine
