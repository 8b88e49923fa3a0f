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
    // At the end of a camera: behind the last one of its target, the picture goes there.
    void PopCamera(PipelineContext& context);
    // Binds the top again after something else was bound beside the stack.
    void RevertRenderTarget(PipelineContext& context,
                            RenderBufferAction colorAction = RenderBufferAction::ColorLoadStore(),
                            RenderBufferAction depthAction = RenderBufferAction::DepthLoadStore());

    // The other of the two textures that the picture wanders between; it takes the top's place. What the
    // solid things hid stays hidden.
    Texture NextIntermediateColorRT(PipelineContext& context, RenderBufferAction colorAction);
    const engine::TargetId& GetActiveColorRT() const { return Current().active; }
    Texture GetIntermediateColorRT() const { return Current().color; }
    Texture GetIntermediateDepthRT() const { return Current().depth; }

    void SetFinalBlit(IBlit* blit) { Current().blit = blit; }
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
    struct Bound {
        engine::TargetId color, depth;
    };
    // What the cameras of one target draw together, on its way there.
    struct Picture {
        Texture target;                   // none: the screen
        std::array<Texture, 2> textures;  // taken when first needed
        Texture color;                    // the one that holds the picture now
        Texture depth;                    // the one whose depth the solid things filled
        bool isWaiting = false;           // the target lacks it
        IBlit* blit = nullptr;            // the stage that will copy it
        engine::TargetId active;          // bound last
    };

    Picture& Current() { return pictures[current]; }
    const Picture& Current() const { return pictures[current]; }
    void SelectPicture(const Texture& target);
    static void Release(Picture& picture);

    static engine::ClearFlag GetClearFlag(const PipelineContext& context);
    static RenderBufferAction CameraAction(const PipelineContext& context);
    void Bind(PipelineContext& context, const engine::TargetId& colorRT, RenderBufferAction colorAction);
    void Bind(PipelineContext& context, const Bound& bound, RenderBufferAction colorAction,
              RenderBufferAction depthAction);
    void BindPicture(PipelineContext& context, RenderBufferAction colorAction);
    void MoveToNextTexture(PipelineContext& context, int32_t width, int32_t height);

    static inline RenderTarget* impl = nullptr;

    std::vector<Bound> stateStack;
    std::vector<Picture> pictures{1};  // of this frame; the first is the screen's
    size_t current = 0;                // the one that the present camera draws
};

}  // namespace QelEngine
