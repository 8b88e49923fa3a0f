#include "app/DeveloperTools.h"

#include "assets/BakeMeshPools.h"
#include "assets/MaterialDatas.h"
#include "assets/SceneObjects.h"
#include "assets/SpriteAtlasPools.h"
#include "assets/TypedPools.h"
#include "base/Format.h"
#include "delivery/WebGLBundleCache.h"
#include "engine/Engine.h"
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

void BindDeveloperTools(script::ClassTree& tree) {
    tree.Library("DeveloperTools").Fn<&DescribePools>("DescribePools").Fn<&PlayDevice>("PlayDevice");
}
