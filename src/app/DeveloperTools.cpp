#include "app/DeveloperTools.h"

#include "assets/BakeMeshPools.h"
#include "assets/MaterialDatas.h"
#include "assets/SceneObjects.h"
#include "assets/SpriteAtlasPools.h"
#include "assets/TypedPools.h"
#include "base/Format.h"
#include "core/QELScheduler.h"
#include "delivery/WebGLBundleCache.h"
#include "engine/Engine.h"
#include "engine/Input.h"
#include "script/Binding.h"

using namespace QelEngine::WebGL;

static std::string DescribePools() {
    const auto objects = SceneObjects::GetCounts();
    return base::Format(
        "objects {0} (waiting {1}), templates {2}, materials {3}, meshes {4}, pictures {5}, archives {6}",
        objects.goCount - objects.goCountInPool, objects.goCountInPool, TemplatePools::GetCount(),
        MaterialDatas::GetCounts().usingMaterialCount, MeshPools::GetCount(), TexturePools::GetCount(),
        WebGLBundleCache::GetTotals().totalAbCount);
}

// As if the device were of this class, with so much of its memory in use. The life times that the pools took
// from the class at their start stay.
static void PlayDevice(MemoryCapacity memoryClass, int32_t usedMb) {
    WebGLMemory::memoryCapacity = memoryClass;
    WebGLMemory::Initialize();
    engine::Current().device.reservedMemory = [=] { return int64_t(usedMb) << 20; };
}

// A finger that comes down at the first place, goes to the second and leaves; a tap where they are the same.
static engine::Routine MoveFinger(int32_t finger, engine::Vector2 from, engine::Vector2 to, int32_t frames) {
    auto& touches = engine::Current().input->touches;
    const auto drop = [=](std::vector<engine::Touch>& all) {
        std::erase_if(all, [=](const engine::Touch& touch) { return touch.fingerId == finger; });
    };
    for (int32_t i = 0; i <= frames + 1; ++i) {
        engine::Touch touch{.fingerId = finger, .rawPosition = from};
        touch.position = from + (to - from) * (float(std::min(i, frames)) / float(frames));
        touch.phase = i == 0        ? engine::TouchPhase::Began
                      : i <= frames ? engine::TouchPhase::Moved
                                    : engine::TouchPhase::Ended;
        drop(touches);
        touches.push_back(touch);
        co_await engine::NextFrame{};
    }
    drop(touches);
}
static void Touch(int32_t finger, engine::Vector2 from, engine::Vector2 to, int32_t frames) {
    QelEngine::QELScheduler::RunRoutine(MoveFinger(finger, from, to, std::max(frames, 1)));
}

void BindDeveloperTools(script::ClassTree& tree) {
    tree.Library("DeveloperTools")
        .Fn<&DescribePools>("DescribePools")
        .Fn<&PlayDevice>("PlayDevice")
        .Fn<&Touch>("Touch");
}
