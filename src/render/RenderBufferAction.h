// What happens to a buffer's content when it is bound, and when the next one is.
#pragma once

#include <string>

#include "engine/CommandBuffer.h"
#include "render/RenderEnums.h"

namespace QelEngine {

// A declaration is enough, as the context is only passed by reference here.
class PipelineContext;

enum class RenderBufferType : int32_t { Color, Depth };
// The first word is about the content before drawing, the second about what is left after it. The
// order is fixed: the names and the cached command names are looked up by these numbers.
enum class RenderBufferActionType : int32_t { Load_Store, Load_NoStore, NoLoad_Store, NoLoad_NoStore };

// A plain value that describes one buffer, colour or depth; binding both takes two of them.
struct RenderBufferAction {
    using ClearFlag = engine::ClearFlag;

    RenderBufferAction() = default;
    // Clears nothing, so the action stays exactly as given.
    RenderBufferAction(RenderBufferType buffer, RenderBufferActionType action)
        : bufferType(buffer), actionType(action) {}
    RenderBufferAction(RenderBufferType buffer, RenderBufferActionType action, ClearFlag clear,
                       engine::Color color)
        : bufferType(buffer), actionType(action), clearFlag(clear), clearColor(color) {
        // Runs once the members are set, so an action built with a clear never starts out loading
        // what that clear wipes.
        AutoOptimizeAction();
    }

    static RenderBufferAction ColorOnlyStore() {
        return {RenderBufferType::Color, RenderBufferActionType::NoLoad_Store};
    }
    static RenderBufferAction ColorOnlyStoreClearAll();
    static RenderBufferAction ColorOnlyStoreClearColor();
    static RenderBufferAction ColorLoadStore() {
        return {RenderBufferType::Color, RenderBufferActionType::Load_Store};
    }
    static RenderBufferAction ColorLoadStoreClearAll();
    static RenderBufferAction DepthNoLoadNoStore() {
        return {RenderBufferType::Depth, RenderBufferActionType::NoLoad_NoStore};
    }
    static RenderBufferAction DepthLoadStore() {
        return {RenderBufferType::Depth, RenderBufferActionType::Load_Store};
    }

    void AutoOptimizeAction();                            // what is cleared isn't loaded
    void OptimizeAction(const PipelineContext& context);  // nor is depth stored that nobody reads any more
    void AddClear(ClearFlag flags, engine::Color color);
    engine::BufferActions Actions() const;  // load and store, as long as optimising is off

    static const char* GetActionName(RenderBufferActionType actionType);
    static const std::string& GetCmdName(const RenderBufferAction& colorAction);
    static const std::string& GetCmdName(const RenderBufferAction& colorAction,
                                         const RenderBufferAction& depthAction);

    RenderBufferType bufferType = RenderBufferType::Color;
    RenderBufferActionType actionType = RenderBufferActionType::Load_Store;
    ClearFlag clearFlag = ClearFlag::None;
    // Opaque black, unlike the clearing factories above, which pass an alpha of 0.
    engine::Color clearColor{0, 0, 0, 1};

    // Shared by all actions. While it is false, Actions returns the engine's defaults whatever
    // actionType says, and command names carry no action.
    static inline bool isEnableOptimize = false;
};

}  // namespace QelEngine
