// Features that copy or blur the picture a camera is drawing, for whoever shows it.
#pragma once

#include <array>

#include "render/Features.h"
#include "render/RenderTarget.h"

namespace QelEngine {

// Base of the four: they work at whatever pass event they are registered for.
class PictureFeature : public base::Typed, public IFeature {
    TYPED(PictureFeature, base::Typed, "QelEngine.PictureFeature")

    void Execute(ProcessStep, PipelineContext&) override {}
    using IFeature::Execute;
    AttributeFlag GetAttributeFlag(PipelineContext&) override {
        return HasOverride() ? AttributeFlag::Intermediate
                             : AttributeFlag::Intermediate | AttributeFlag::SingleInPassEvent;
    }
    void SetOverrideDestRt(const engine::TargetId& destRt) { overrideDestRt = destRt; }

    engine::TargetId overrideDestRt;  // where the result goes; none: the picture itself or a texture by name

protected:
    bool HasOverride() const { return overrideDestRt != engine::TargetId(); }
};

class Blur final : public PictureFeature {
    TYPED(Blur, PictureFeature, "QelEngine.Blur")

    Blur() { rtHandle.Init("_BlurTexture"); }
    void Execute(PassEvent passEvent, PipelineContext& context) override;
    using PictureFeature::Execute;

    float blurFactor = 3;

private:
    RenderTargetHandle rtHandle;
};

class Grab : public PictureFeature {
    TYPED(Grab, PictureFeature, "QelEngine.Grab")

    Grab() : Grab("_GrabTexture", "GrabFeature") {}
    void Execute(PassEvent passEvent, PipelineContext& context) override;
    using PictureFeature::Execute;

    RtDimensionSize rtDimensionSize = RtDimensionSize::Full;
    ColorRtForamt colorRtForamt{};

protected:
    Grab(const std::string& textureName, std::string name) : commandName(std::move(name)) {
        rtHandle.Init(textureName);
    }

    RenderTargetHandle rtHandle;
    const std::string commandName;
    bool usesBlitMaterial = false;
};

// The same under the names of a tag, in 16 bits.
class GrabK2 final : public Grab {
    TYPED(GrabK2, Grab, "GrabK2")

    explicit GrabK2(const std::string& tag) : Grab(tag + "_GrabK2Cache", tag + "GrabK2Feature") {
        colorRtForamt = ColorRtForamt::RGB565;
        usesBlitMaterial = true;
    }
};

// Blurs through ever smaller copies and back.
class BlurNewK2 final : public PictureFeature {
    TYPED(BlurNewK2, PictureFeature, "BlurNewK2")

    explicit BlurNewK2(const std::string& tag);
    void Execute(PassEvent passEvent, PipelineContext& context) override;
    using PictureFeature::Execute;
    AttributeFlag GetAttributeFlag(PipelineContext&) override;

    void SetOverrideDestRt(const engine::TargetId& destRt, RtDimensionSize size) {
        overrideDestRt = destRt;
        overrideRtSize = size;
    }
    void SetIsUseOverrideIntermediate(bool flag) { isUseOverrideIntermediate = flag; }
    void SetValueAll(float radius, int32_t iteration);

    float gaussianMaxRadius = 0;
    int32_t count = 0;
    RtDimensionSize overrideRtSize{};
    bool isUseOverrideIntermediate = false;

private:
    struct Level {
        int32_t ver, hor;
    };
    std::array<Level, 10> m_Pyramid;
    const std::string commandName;
};

}  // namespace QelEngine
