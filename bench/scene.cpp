// Scenes: building the objects of one out of those of the last beside the engine's bare work, showing what is
// near, and finding a way across an open grid beside a plain search.
#include <benchmark/benchmark.h>

#include <array>
#include <chrono>

#include "assets/MaterialDatas.h"
#include "content/ArchiveWriter.h"
#include "content/Configuration.h"
#include "content/Packs.h"
#include "content/SceneData.h"
#include "core/SystemInfos.h"
#include "delivery/StringPool.h"
#include "delivery/WebGLInitCfgLzmaBundle.h"
#include "delivery/WebGLSharedBuffers.h"
#include "engine/Archive.h"
#include "engine/Engine.h"
#include "root/Connections.h"
#include "scene/GridFindWay.h"
#include "scene/RSceneCulling.h"
#include "scene/RSceneMaterials.h"
#include "scene/RSceneMeshs.h"
#include "scene/RSceneNodeTree.h"

using namespace QelEngine::WebGL;

// An engine with a scene of `things` renderers, half of them near and half of them far away, and an open
// grid.
class World {
public:
    // The scene is written before tables.Write() makes the pack, as WriteScene is handed
    // tables.strings. Tables and shader archive are then loaded before CreateSceneData reads the
    // description.
    explicit World(int64_t things = 0, int32_t side = 0)
        : folder(std::filesystem::temp_directory_path()), engine({folder, folder}) {
        root::ConnectAreas();
        engine.log.enabled = false;
        QelEngine::SystemInfos::s_isAssetBundle = true;
        engine.Frame();
        content::Configuration tables;
        tables.materials.AddShader("Plain", {});
        content::Scene scene{.name = "scene_main"};
        // Odd ones stand at x = 10000, even ones at i % 20, so from 0 to 18. Number 7 gets x =
        // 10000 and distance 7, number 26 gets x = 6 and distance 6.
        for (int64_t i = 0; i < things; ++i)
            scene.renderers.push_back({.node = {.position = {i % 2 ? 1e4f : float(i % 20), 0, 0}},
                                       .distance = int(i % 10),
                                       .material = 1});
        tables.materials.Add({.shader = "Plain"});
        tables.grids = {{1, side, side, content::Bytes(size_t(side) * size_t(side), 1)}};
        const content::Bytes description = content::WriteScene(scene, tables.strings);
        WebGLSharedBuffers::Initialize();
        WebGLInitCfgLzmaBundle::ReadLzma(
            "", "",
            WebGLSharedBuffers::Wrap(std::make_shared<content::Bytes>(content::WritePack(tables.Write())),
                                     ""),
            "");
        MaterialDatas::Initialize(engine::Archive::Open(
            content::ArchiveWriter("shaders")
                .AddAuthored("plain", R"({"type":"Engine.Shader"})")
                .AddAuthored("plain.mat",
                             R"({"type":"Engine.Material","shader":{"archive":"shaders","asset":"plain"}})")
                .Write()));
        data = RSceneDatas::CreateSceneData("scene_main", base::ByteReader(description));
    }
    // A destructor's body runs before its members are destroyed, so this static state is dropped
    // while the engine still exists.
    ~World() {
        RSceneNodeTree::OnGameStop();
        RSceneDatas::OnGameStop();
        MaterialDatas::OnGameStop();
    }

    // Stays above engine: members are built in the order of their declaration, and engine's
    // initializer reads folder.
    const std::filesystem::path folder;
    engine::Engine engine;
    RSceneDatas::Data data;
};

// ---- building -----------------------------------------------------------------------------------

using Tree = RSceneNodeTree;

static void BuildTree(Tree& tree, const Tree::Nodes<Tree::RendererNode>&, const World& world,
                      const engine::Ref<engine::Transform>& root) {
    tree.Initialize(root, world.data);
}

// What the engine has to do for it in any case.
static void CallEngine(Tree&, const Tree::Nodes<Tree::RendererNode>& nodes, const World& world,
                       const engine::Ref<engine::Transform>&) {
    const RSceneData& data = *world.data;
    for (size_t i = 0; i < nodes.size(); ++i) {
        // With 5000 nodes, renderer 0 gets nodes[4999] and renderer 4999 gets nodes[0]. The loop
        // counts nodes but reads data.renderers with the same index, so there must be at least as
        // many renderers as nodes.
        const Tree::RendererNode& node = *nodes[nodes.size() - 1 - i];  // the last released first
        const RSceneData::RendererItem& item = data.renderers[i];
        node.transform->SetPlace(data.Float3(item.transform.positionId));
        node.transform->SetLocalRotation(data.Rotation(item.transform.rotationId));
        node.transform->SetLocalScale(data.Float3(item.transform.scaleId));
        node.sceneObject->tag = StringPool::GetString(item.transform.tagStrId);
        node.sceneObject->layer = item.transform.layer;
        node.sceneObject->SetActive(true);
        engine::MeshRenderer& renderer = *node.meshRenderer;
        renderer.lightmapIndex = -1;
        renderer.lightmapScaleOffset = data.Float4(item.lightmapScaleOffsetId);
        renderer.SetSharedMaterial(MaterialDatas::GetSharedMaterial(item.materialId));
        renderer.reflectionProbeUsage = item.reflectionProbeUsage;
        renderer.lightProbeUsage = item.lightProbeUsage;
        renderer.renderingLayerMask = int32_t(item.renderingLayerMask);
    }
}

// Times Build alone, on a tree that was just released. The tree is filled once before the loop, so
// each round has nodes to release. CallEngine leaves it empty, so it is filled again off the
// clock; after BuildTree it is full already.
template <auto& Build>
static void BuildAgain(benchmark::State& run) {
    World world(run.range(0));
    const engine::Ref<engine::Transform> root = &engine::SceneObject::Create("Main")->Transform();
    Tree tree;
    tree.Initialize(root, world.data);
    for (auto _ : run) {
        engine::Current().Frame();
        // A copy, since auto drops a reference: the nodes must still be at hand after Release
        // takes them from the tree.
        const auto nodes = tree.GetRendererNodes();
        tree.Release();
        const auto begin = std::chrono::steady_clock::now();
        Build(tree, nodes, world, root);
        run.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count());
        if (!tree.GetRendererNodes().empty()) continue;
        for (const auto& node : nodes) node->sceneObject->SetActive(false);
        tree.Initialize(root, world.data);
    }
}
BENCHMARK(BuildAgain<CallEngine>)->Arg(5000)->UseManualTime()->Unit(benchmark::kMicrosecond);
BENCHMARK(BuildAgain<BuildTree>)->Arg(5000)->UseManualTime()->Unit(benchmark::kMicrosecond);

// ---- showing what is near -----------------------------------------------------------------------

static void Cull(benchmark::State& run, float speed) {
    World world(run.range(0));
    const engine::Ref<engine::Transform> root = &engine::SceneObject::Create("Main")->Transform();
    Tree tree;
    tree.Initialize(root, world.data);
    RSceneMeshs meshs;
    RSceneMaterials materials;
    RSceneCulling culling(meshs, materials);
    culling.Initialize(*world.data, tree);
    culling.StartCullingForLoad();
    // For 20000 renderers this makes 400 calls, all before the timed loop, so that the first
    // showing of what is near isn't measured.
    for (int64_t i = 0; i < run.range(0); i += 50) culling.UpdateCull(200);  // until it rests
    float x = 0;
    for (auto _ : run) {
        // Moving at 0.1, x climbs for about a hundred rounds until it is past 10 and then jumps
        // back to 0. At speed 0 it stays at 0, and the same centre is set each round.
        x = x > 10 ? 0 : x + speed;
        culling.SetCenterPosition({x, 0, 0});
        culling.UpdateCull(200);
    }
    culling.Release();
}
static void CullAtRest(benchmark::State& run) { Cull(run, 0); }
static void CullMoving(benchmark::State& run) { Cull(run, 0.1f); }
BENCHMARK(CullAtRest)->Arg(20000)->Unit(benchmark::kMicrosecond);
BENCHMARK(CullMoving)->Arg(20000)->Unit(benchmark::kMicrosecond);

// ---- ways ---------------------------------------------------------------------------------------

static constexpr int32_t Side = 1000;

// A breadth-first search that takes each cell for open and uses parents as its record of visited
// cells, too. Start and end must differ, as end is only looked for among newly reached neighbours.
static void PlainSearch(benchmark::State& run) {
    constexpr std::array<std::array<int32_t, 2>, 8> steps{
        {{1, 0}, {0, 1}, {-1, 0}, {0, -1}, {-1, 1}, {1, 1}, {1, -1}, {-1, -1}}};
    std::vector<int32_t> parents(size_t(Side) * Side, -1), queue;
    auto search = [&](int32_t start, int32_t end) {
        // Resets just the cells the last search reached, not all 1,000,000 of them. The queue
        // still lists them, since nothing is taken out of it while searching.
        for (const int32_t cell : queue) parents[size_t(cell)] = -1;
        queue.assign(1, start);
        parents[size_t(start)] = start;
        for (size_t next = 0; next < queue.size(); ++next) {
            // Copied out, as push_back below may move the queue's memory. Cell 500000 is x = 0, y
            // = 500.
            const int32_t at = queue[next], atX = at % Side, atY = at / Side;
            for (const auto& [dx, dy] : steps) {
                const int32_t x = atX + dx, y = atY + dy, cell = x + y * Side;
                // The bounds come before the look into parents: from x = 0, y = 500 a step to the
                // left gives cell 499999, a valid index but the far end of row 499.
                if (x < 0 || x >= Side || y < 0 || y >= Side || parents[size_t(cell)] >= 0) continue;
                parents[size_t(cell)] = at;
                // Queued before the return below, so the next search resets the end cell too.
                queue.push_back(cell);
                if (cell == end) return true;
            }
        }
        return false;
    };
    // From cell 500000 to 500999, the middle row from its left edge to its right, the same ends as
    // FindWay is given below.
    for (auto _ : run)
        if (!search(Side / 2 * Side, Side / 2 * Side + Side - 1)) run.SkipWithError("no way");
}
BENCHMARK(PlainSearch)->Unit(benchmark::kMillisecond);

static void FindWay(benchmark::State& run) {
    World world(0, Side);
    GridFindWay grid;
    grid.LoadData(1, Side, Side, "", Side * Side);
    for (auto _ : run)
        if (!grid.FindWay(0, Side / 2, Side - 1, Side / 2, false, false)) run.SkipWithError("no way");
}
BENCHMARK(FindWay)->Unit(benchmark::kMillisecond);
