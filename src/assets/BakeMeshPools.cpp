/*
 * Bakes the pose of skinned renderers into meshes that are lent out under an id and pooled by
 * vertex count when they come back. GetBakeMesh takes a pooled mesh or makes one, ReleaseBakeMesh
 * puts it back with a time stamp, and Update destroys those that lay unused for too long. Each
 * item is in waitDestroyList for its whole life, and besides that either in activeDic or in
 * bakeMeshPool, as isActive tells.
 */
#include "assets/BakeMeshPools.h"

#include <deque>
#include <memory>
#include <unordered_map>
#include <utility>

#include "base/Format.h"
#include "core/QELTime.h"
#include "core/ScanList.h"
#include "delivery/WebGLMemory.h"
#include "engine/Log.h"

namespace QelEngine::WebGL {

static constexpr float LifeTime = 60;  // seconds without use

namespace {

struct BakeMeshItem {
    engine::Ref<engine::Mesh> mesh;
    int32_t vertCount = 0;
    int32_t mem = 0;  // estimated bytes
    bool isActive = true;
    float releaseTime = 0;
};
using Item = std::shared_ptr<BakeMeshItem>;

struct State {
    bool isInitialized = false;
    std::unordered_map<int32_t, Item> activeDic;                 // by bake id
    std::unordered_map<int32_t, std::deque<Item>> bakeMeshPool;  // the unused ones, by their vertices
    ScanList<Item> waitDestroyList;                              // all
    int32_t bakeIncId = 0;
    int64_t totalMeshSize = 0;
};
State state;

}  // namespace

void BakeMeshPools::Initialize() {
    state = {};
    state.isInitialized = true;
}
// The global state is already empty while the old one is torn down. With isInitialized false
// again, GetBakeMesh gives 0 and ReleaseBakeMesh returns silently until the next Initialize.
void BakeMeshPools::OnGameStop() { auto old = std::exchange(state, {}); }

static Item Reuse(int32_t vertCount) {
    auto unused = state.bakeMeshPool.find(vertCount);
    if (unused == state.bakeMeshPool.end()) return nullptr;
    // A queue in the pool is never empty, since Reuse and Destroy erase it with its last item;
    // front() relies on that.
    Item item = std::move(unused->second.front());
    unused->second.pop_front();
    if (unused->second.empty()) state.bakeMeshPool.erase(unused);
    item->isActive = true;
    return item;
}

static Item Add(int32_t vertCount) {
    auto item = std::make_shared<BakeMeshItem>();
    item->mesh = engine::CreateAsset<engine::Mesh>();
    item->vertCount = vertCount;
    state.waitDestroyList.Add(item);
    return item;
}

// Books the difference to what the item counted before. A mesh that goes from 0 to 1000 bytes adds
// 1000, a new bake at 1200 adds 200, and Destroy with 0 takes off the 1200.
static void CountSize(BakeMeshItem& item, int32_t mem) {
    state.totalMeshSize += mem - item.mem;
    WebGLMemory::graphicMem += mem - item.mem;
    item.mem = mem;
}

int32_t BakeMeshPools::GetBakeMesh(const engine::Ref<engine::SkinnedMeshRenderer>& renderer,
                                   engine::Ref<engine::Mesh>& bakeMesh) {
    bakeMesh = nullptr;
    if (!state.isInitialized || !renderer || !renderer->SharedMesh()) return 0;
    const int32_t vertCount = renderer->SharedMesh()->vertexCount;
    Item item = Reuse(vertCount);
    if (!item) item = Add(vertCount);
    renderer->BakeMesh(*item->mesh);
    // Measured after each bake, as a reused mesh has just been given new content.
    CountSize(*item, WebGLMemory::CalcAssetMemSize(item->mesh));
    bakeMesh = item->mesh;
    // The id is raised before use, so the first one is 1 and 0 stays free to mean no mesh. The
    // item is moved away here, which is why bakeMesh is taken from it before.
    state.activeDic.emplace(++state.bakeIncId, std::move(item));
    return state.bakeIncId;
}

void BakeMeshPools::ReleaseBakeMesh(int32_t bakeId) {
    if (!state.isInitialized) return;
    // Taking the entry out makes a second release of the same id end in the error instead of
    // pooling the mesh twice.
    auto active = state.activeDic.extract(bakeId);
    if (!active)
        return engine::LogError(
            base::Format("[BakeMeshPools] ReleaseBakeMesh BigBug!!, 不存在对应的id, {0}", bakeId));
    Item& item = active.mapped();
    item->isActive = false;
    item->releaseTime = QELTime::GetFrameTime();
    state.bakeMeshPool[item->vertCount].push_back(std::move(item));
}

// For inactive items alone: they are sure to have a queue under their vertCount, so the result of
// find is used unchecked.
static void Destroy(const Item& item) {
    auto unused = state.bakeMeshPool.find(item->vertCount);
    std::erase(unused->second, item);
    if (unused->second.empty()) state.bakeMeshPool.erase(unused);
    CountSize(*item, 0);
    engine::DestroyImmediate(item->mesh);
}

// Two are looked at in a frame, or one of them goes.
void BakeMeshPools::Update() {
    state.waitDestroyList.Scan(19, [](const Item& item) -> Scanned {
        // Released at second 100, a mesh is kept through second 160 and goes at the first look
        // after that.
        if (item->isActive || QELTime::GetFrameTime() - item->releaseTime <= LifeTime) return {.units = 10};
        Destroy(item);
        return {.units = 20, .leaves = true};
    });
}

int32_t BakeMeshPools::GetMeshCount() { return int32_t(state.waitDestroyList.Size()); }
int64_t BakeMeshPools::GetMeshSize() { return state.totalMeshSize; }

}  // namespace QelEngine::WebGL
