// Stage of the pipeline: a pyramid of the main camera's depth, for whoever tests what lies hidden.
#pragma once

#include "render/RenderTarget.h"

namespace QelEngine {

// Cullings holds this as a private member, so code outside goes through TryGenerateHizMap and has
// no access to the textures.
class HizGenerator {
public:
    static bool IsNeedGenerateHiz(const PipelineContext& context);
    void TryGenHizMipmap(PipelineContext& context);
    void ReleaseHizMipmap();

private:
    struct Size {
        int32_t width, height;
    };
    static Size GetResoultion(HizSetting::HizResolution resolution);
    // The flag is a non-const reference, so the call can hand it back beside the descriptor; pass
    // a variable, not a constant.
    static engine::RenderTextureDescriptor GetRenderTextureDescriptor(const PipelineContext& context,
                                                                      Size size, bool& isUseGpuDriven);
    void GenHizMipmapInGPU(PipelineContext& context);
    void GenHizMipmapInCPU(PipelineContext& context);  // by copies

    engine::Ref<engine::RenderTexture> hizMipmap, hizMipmapPingPong;
};

class Cullings final : public base::Typed, public IExecute {
    TYPED(Cullings, base::Typed, "QelEngine.Cullings")

    static Cullings& Instance();

    static AttributeFlag GetAttributeFlag(const PipelineContext& context);
    void Execute(ProcessStep processStep, PipelineContext& context) override;
    // DrawPass calls this after the transparent queue and before the AfterRenderingTransparents
    // features, so a pyramid made here is ready for them.
    void TryGenerateHizMap(PipelineContext& context) { hizGenerator.TryGenHizMipmap(context); }

private:
    HizGenerator hizGenerator;
};

}  // namespace QelEngine
