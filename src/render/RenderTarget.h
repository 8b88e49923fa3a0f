// Stage of the pipeline through which everything binds what it draws into: a stack of targets.
#pragma once

#include <array>
#include <vector>

#include "render/PipelineContext.h"
#include "render/RenderBufferAction.h"

namespace QelEngine {

// Copies a camera's picture to the screen.
class IBlit {
public:
    virtual ~IBlit() = default;
    virtual void BlitToBackBuffer(PipelineContext& context, const engine::TargetId& colorRT) = 0;
};

// Names a texture by a shader property; -1 is the camera's own target.
struct RenderTargetHandle {
    int32_t id = -1;

    void Init(const std::string& shaderProperty) { id = engine::Shader::PropertyToID(shaderProperty); }
    engine::TargetId Identifier() const {
        return id == -1 ? engine::TargetId::CameraTarget() : engine::TargetId::Property(id);
    }
    bool operator==(const RenderTargetHandle&) const = default;
    static const RenderTargetHandle CameraTarget;
};

class RenderTarget final : public IExecute {
public:
    using Texture = engine::Ref<engine::RenderTexture>;

    RenderTarget() { impl = this; }
    ~RenderTarget() override {
        if (impl == this) impl = nullptr;
    }
    static RenderTarget& Instance() { return *impl; }  // while the pipeline lives

    void PushCamera(PipelineContext& context);
    void PushIntermediate(PipelineContext& context);
    void PushColorRt(PipelineContext& context, const engine::TargetId& colorRt,
                     RenderBufferAction colorAction);
    void PushColorRt(PipelineContext& context, const engine::TargetId& colorRt,
                     RenderBufferAction colorAction, RenderBufferAction depthAction);
    void Pop(PipelineContext& context);
    // At the end of a camera: what the frame's last one drew reaches the screen.
    void PopCamera(PipelineContext& context);
    // Binds the top again after something else was bound beside the stack.
    void RevertRenderTarget(PipelineContext& context,
                            RenderBufferAction colorAction = RenderBufferAction::ColorLoadStore(),
                            RenderBufferAction depthAction = RenderBufferAction::DepthLoadStore());

    // The other of the two textures that a picture wanders between; it takes the top's place.
    Texture NextIntermediateColorRT(PipelineContext& context, RenderBufferAction colorAction);
    const engine::TargetId& GetActiveColorRT() const { return activeColorRT; }
    Texture GetIntermediateColorRT() const;

    void SetFinalBlit(IBlit* blit) { finalBlit = blit; }
    void TryFinalBlit(PipelineContext& context);

    // Binds beside the stack, on the caller's buffer.
    static void WrapperTarget(engine::CommandBuffer& commands, const engine::TargetId& colorRT,
                              const RenderBufferAction& colorAction);
    static void WrapperTarget(engine::CommandBuffer& commands, const engine::TargetId& colorRT,
                              const RenderBufferAction& colorAction, const engine::TargetId& depthRT,
                              const RenderBufferAction& depthAction);

    void Execute(ProcessStep processStep, PipelineContext& context) override;
    size_t Depth() const { return stateStack.size(); }

private:
    static engine::ClearFlag GetClearFlag(const PipelineContext& context);
    static RenderBufferAction CameraAction(const PipelineContext& context);
    void Bind(PipelineContext& context, const engine::TargetId& colorRT, RenderBufferAction colorAction);
    void Bind(PipelineContext& context, const engine::TargetId& colorRT, RenderBufferAction colorAction,
              RenderBufferAction depthAction);
    void TryCreateIntermediateColorRT(PipelineContext& context, int32_t index, int32_t width, int32_t height);
    void TryCreateNextIntermediateColorRT(PipelineContext& context, int32_t width, int32_t height,
                                          bool isBlitColor);
    void ReleaseIntermediates();

    static inline RenderTarget* impl = nullptr;

    std::vector<engine::TargetId> stateStack;
    IBlit* finalBlit = nullptr;     // a stage; waits for the screen to be free
    bool isPictureWaiting = false;  // an intermediate texture holds what the screen lacks
    engine::TargetId activeColorRT;
    int32_t intermediateRTIndex = -1;
    std::array<Texture, 2> intermediateColorRTs;
    int32_t curRtWidth = 0, curRtHeight = 0;
};

}  // namespace QelEngine
