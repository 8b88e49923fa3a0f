/*
 * Answers what the graphics device can do. Each getter copies its value from the engine's current
 * device into a function-local static on the first call and returns that copy from then on. The
 * first call must therefore come when the engine already has its device, since a later change
 * isn't seen.
 */
#include "core/SystemInfos.h"

#include "engine/Engine.h"

namespace QelEngine {

bool SystemInfos::IsSupportComputeShader() {
    static const bool answer = engine::Current().device.supportsComputeShaders;
    return answer;
}
bool SystemInfos::IsSupportsAsyncCompute() {
    static const bool answer = engine::Current().device.supportsAsyncCompute;
    return answer;
}
bool SystemInfos::IsUseLoadSoreActions() {
    static const bool answer = engine::Current().device.usesLoadStoreActions;
    return answer;
}
bool SystemInfos::IsSupportsInstancing() {
    static const bool answer = engine::Current().device.supportsInstancing;
    return answer;
}

const SystemInfos::ComputeGroup& SystemInfos::GetMaxComputeGroup() {
    static const ComputeGroup answer = [](const engine::Device& device) {
        return ComputeGroup{device.maxComputeWorkGroupSizeX, device.maxComputeWorkGroupSizeY,
                            device.maxComputeWorkGroupSizeZ, device.maxComputeWorkGroupSize};
    }(engine::Current().device);
    return answer;
}

bool SystemInfos::IsSupportComputeGroupSize(int32_t groupX, int32_t groupY, int32_t groupZ) {
    const ComputeGroup& max = GetMaxComputeGroup();
    // Widening the first factor keeps the whole product in 64 bits: 2048 * 2048 * 1024 is
    // 4294967296, which no int32_t holds.
    return groupX <= max.x && groupY <= max.y && groupZ <= max.z &&
           int64_t(groupX) * groupY * groupZ <= max.total;
}

}  // namespace QelEngine
