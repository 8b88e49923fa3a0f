/*
 * Decides whether a render target's old content is loaded when it is bound and its new content
 * stored afterwards, and drops the transfers that nobody needs. A clear makes loading pointless,
 * and depth that no camera attribute asks for needn't be stored. The action type is kept up to
 * date in any case, but Actions and GetCmdName heed it only while optimising is on.
 */
#include "render/RenderBufferAction.h"

#include <array>

#include "base/Format.h"
#include "core/SystemInfos.h"
#include "render/PipelineContext.h"

namespace QelEngine {

using Type = RenderBufferActionType;

RenderBufferAction RenderBufferAction::ColorOnlyStoreClearAll() {
    return {RenderBufferType::Color, Type::NoLoad_Store, ClearFlag::All, {0, 0, 0, 0}};
}
RenderBufferAction RenderBufferAction::ColorOnlyStoreClearColor() {
    return {RenderBufferType::Color, Type::NoLoad_Store, ClearFlag::Color, {0, 0, 0, 0}};
}
// The constructor sees that colour is cleared and turns Load_Store into NoLoad_Store, so the
// result equals ColorOnlyStoreClearAll.
RenderBufferAction RenderBufferAction::ColorLoadStoreClearAll() {
    return {RenderBufferType::Color, Type::Load_Store, ClearFlag::All, {0, 0, 0, 0}};
}

void RenderBufferAction::AutoOptimizeAction() {
    // Only a clear of the buffer's own kind counts: clearing depth doesn't make a colour buffer's
    // old content superfluous.
    const int32_t own = int32_t(bufferType == RenderBufferType::Color ? ClearFlag::Color : ClearFlag::Depth);
    if (!(int32_t(clearFlag) & own)) return;
    if (actionType == Type::Load_Store) actionType = Type::NoLoad_Store;
    if (actionType == Type::Load_NoStore) actionType = Type::NoLoad_NoStore;
}

void RenderBufferAction::OptimizeAction(const PipelineContext& context) {
    AutoOptimizeAction();
    constexpr AttributeFlag readsDepth = AttributeFlag::DepthMap | AttributeFlag::IncludeTransparentDepthMap |
                                         AttributeFlag::ExpensivePreDepthMap;
    // Colour is always left as it is. A depth buffer with Load_Store that is also cleared becomes
    // NoLoad_Store above and, if no depth map is wanted, NoLoad_NoStore here.
    if (bufferType != RenderBufferType::Depth || Has(context.camerasAttributeFlag, readsDepth)) return;
    if (actionType == Type::NoLoad_Store) actionType = Type::NoLoad_NoStore;
    if (actionType == Type::Load_Store) actionType = Type::Load_NoStore;
}

// Flags add up over several calls, while the colour of the last call replaces the earlier one,
// even when only depth is cleared.
void RenderBufferAction::AddClear(ClearFlag flags, engine::Color color) {
    clearColor = color;
    clearFlag = ClearFlag(int32_t(clearFlag) | int32_t(flags));
    AutoOptimizeAction();
}

static bool IsOptimizing() {
    return RenderBufferAction::isEnableOptimize && SystemInfos::IsUseLoadSoreActions();
}

engine::BufferActions RenderBufferAction::Actions() const {
    if (!IsOptimizing()) return {};
    const bool loads = actionType == Type::Load_Store || actionType == Type::Load_NoStore;
    const bool stores = actionType == Type::Load_Store || actionType == Type::NoLoad_Store;
    return {loads ? engine::LoadAction::Load : engine::LoadAction::DontCare,
            stores ? engine::StoreAction::Store : engine::StoreAction::DontCare};
}

// ---- names of command buffers -------------------------------------------------------------------

const char* RenderBufferAction::GetActionName(Type actionType) {
    static constexpr const char* Names[] = {"Load_Store", "Load_NoStore", "NoLoad_Store", "NoLoad_NoStore"};
    // The cast turns negative values into large ones, so a single comparison catches both ends of
    // the range.
    return uint32_t(actionType) < 4 ? Names[int32_t(actionType)] : "None";
}

static const std::string Plain = "SetRenderTarget";

const std::string& RenderBufferAction::GetCmdName(const RenderBufferAction& colorAction) {
    if (!IsOptimizing()) return Plain;
    static std::array<std::string, 4> names;  // each made once
    // The mask keeps the index within the array. Callers get a reference to a static string, so
    // repeated calls don't format again.
    std::string& name = names[size_t(colorAction.actionType) & 3];
    if (name.empty()) name = base::Format("SetRenderTarget({0})", GetActionName(colorAction.actionType));
    return name;
}
const std::string& RenderBufferAction::GetCmdName(const RenderBufferAction& colorAction,
                                                  const RenderBufferAction& depthAction) {
    if (!IsOptimizing()) return Plain;
    static std::array<std::string, 16> names;
    // Colour counts in steps of four: NoLoad_Store (2) with NoLoad_NoStore (3) gives slot 11 and
    // the text "SetRenderTarget(NoLoad_Store, NoLoad_NoStore)".
    std::string& name =
        names[(size_t(colorAction.actionType) & 3) * 4 + (size_t(depthAction.actionType) & 3)];
    if (name.empty())
        name = base::Format("SetRenderTarget({0}, {1})", GetActionName(colorAction.actionType),
                            GetActionName(depthAction.actionType));
    return name;
}

}  // namespace QelEngine
