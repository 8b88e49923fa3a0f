/*
 * Keeps account of the scene meshes by archive and asset name, and holds on to those that scenes
 * gave back. OnLoadMesh registers a mesh and its size, ReleaseMesh stores it as idle, and GetMesh
 * hands it out again. Update unloads idle meshes when memory is short, and keeps trying to drop
 * archives that UnloadArchive couldn't.
 */
#include "scene/SceneMeshPools.h"

#include <map>
#include <memory>
#include <set>
#include <utility>

#include "core/QELTime.h"
#include "core/ScanList.h"
#include "delivery/WebGLBundleCache.h"
#include "delivery/WebGLMemory.h"
#include "scene/SceneLoads.h"

namespace QelEngine::WebGL {

namespace {

constexpr int32_t UnitsInFrame = 19;  // the scan ends once more are used
// Looking costs 1 and an unload 6 in all. Four unloads in a row make 24 and pass the limit of 19,
// as do twenty mere looks.
constexpr int32_t LookUnits = 1, UnloadUnits = 5;
constexpr float IdleSeconds = 5;

using MeshName = std::pair<std::string, std::string>;  // archive, asset

struct MeshItem {
    enum class State : int32_t { None, Active, Disable };

    MeshName name;
    State state = State::None;
    engine::Ref<engine::Mesh> mesh;  // since a scene gave it back
    int32_t memSize = 0;
    float lastReleaseTime = 0;
};
using Item = std::shared_ptr<MeshItem>;

struct State {
    bool isInitialized = false;
    std::map<MeshName, Item> meshAbDic;
    ScanList<Item> waitDestroyList;
    std::set<std::string> spentArchives;  // one reference each
};
State state;

Item Find(const std::string& abName, const std::string& assetName) {
    auto found = state.meshAbDic.find({abName, assetName});
    return found == state.meshAbDic.end() ? nullptr : found->second;
}

// Replaces the item's old size in both totals. From 300 to 200, graphicMem changes by -100, while
// the tag loses 300 and gains 200. A size of 0 takes the item out of the account, as CheckUnload
// does.
void Count(MeshItem& item, int32_t memSize) {
    WebGLMemory::graphicMem += memSize - item.memSize;
    WebGLMemory::DecMemoryTagSize(MemoryTag::SceneMesh, item.memSize, item.name.second);
    WebGLMemory::IncMemoryTagSize(MemoryTag::SceneMesh, memSize, item.name.second);
    item.memSize = memSize;
}

Scanned CheckUnload(const Item& item) {
    // Another scene may have loaded it before the first one gave it back.
    const bool isInUse = item->mesh && item->mesh.Untyped().Uses() > 1;
    if (item->state != MeshItem::State::Disable || isInUse ||
        QELTime::GetFrameTime() - item->lastReleaseTime < IdleSeconds)
        return {LookUnits, false};
    // The idle time is over and the pool's own reference is the only one left. The size is taken
    // off while the item still knows it, and the name goes before the mesh is destroyed, so
    // GetMesh can't find a dead one.
    Count(*item, 0);
    state.meshAbDic.erase(item->name);
    engine::DestroyImmediate(item->mesh);
    return {LookUnits + UnloadUnits, true};
}

}  // namespace

void SceneMeshPools::Initialize() {
    state = {};
    state.isInitialized = true;
}

// The engine's sweep takes the meshes.
void SceneMeshPools::OnGameStop() { auto old = std::exchange(state, {}); }

void SceneMeshPools::Update() {
    if (!state.isInitialized) return;
    // Runs in every update, whatever the memory state; a name leaves the set as soon as its
    // archive could be dropped.
    std::erase_if(state.spentArchives, WebGLBundleCache::TryAssetBundleUnloadFalse);
    if (WebGLMemory::IsMemoryTagWarming(MemoryTag::SceneMesh) ||
        WebGLMemory::memoryState == MemoryState::Crash)
        state.waitDestroyList.Scan(UnitsInFrame, CheckUnload);
}

void SceneMeshPools::OnLoadMesh(const std::string& abName, const std::string& assetName,
                                const engine::Ref<engine::Mesh>& mesh) {
    if (!state.isInitialized || !mesh) return;
    Item& item = state.meshAbDic[{abName, assetName}];
    if (!item) {
        item = std::make_shared<MeshItem>(MeshItem{.name = {abName, assetName}});
        // Added only with a new entry, so a mesh that is reported twice is still scanned once.
        state.waitDestroyList.Add(item);
    }
    const int32_t memSize = WebGLMemory::CalcAssetMemSize(mesh);
    Count(*item, memSize);  // a second report takes the place of the first
    ++SceneLoads::totalLoadTimes;
    SceneLoads::totalLoadMeshSize += memSize;
}

engine::Ref<engine::Mesh> SceneMeshPools::GetMesh(const std::string& abName, const std::string& assetName) {
    const Item item = Find(abName, assetName);
    if (!item) return nullptr;
    // Active keeps the scan away until ReleaseMesh. The pool doesn't give up its own reference
    // here.
    item->state = MeshItem::State::Active;
    return item->mesh;
}

void SceneMeshPools::ReleaseMesh(const std::string& abName, const std::string& assetName,
                                 const engine::Ref<engine::Mesh>& mesh) {
    const Item item = Find(abName, assetName);
    if (!item) return;
    // The idle time starts anew with each return. A mesh that was never reported by OnLoadMesh has
    // no item and isn't kept.
    item->mesh = mesh;
    item->state = MeshItem::State::Disable;
    item->lastReleaseTime = QELTime::GetFrameTime();
}

void SceneMeshPools::UnloadArchive(const std::string& abName) {
    // The set already holds one reference for this archive, so a further one is simply given back.
    // Otherwise the caller's reference moves into the set if the archive can't be dropped yet.
    const bool isKept = WebGLBundleCache::IsBundleDontDestory(abName) || state.spentArchives.contains(abName);
    if (isKept) return WebGLBundleCache::ReleaseAssetBundle(abName);
    if (state.isInitialized && !WebGLBundleCache::TryAssetBundleUnloadFalse(abName))
        state.spentArchives.insert(abName);
}

}  // namespace QelEngine::WebGL
