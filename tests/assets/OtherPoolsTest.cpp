/*
 * Takes baked meshes and skeleton data from their pools, gives them back and lets time pass until
 * the pools drop them. The references that a test keeps turn false once the object behind them is
 * gone, and that is how dropping is observed.
 */
#include "assets/AssetWorld.h"
#include "engine/SceneObject.h"

using namespace QelEngine::WebGL;

namespace {

class OtherPools : public test::AssetWorld {};

TEST_F(OtherPools, BakedMeshesServeAgainForFiguresOfTheirSize) {
    auto renderer = engine::SceneObject::Create("actor")->AddComponent<engine::SkinnedMeshRenderer>();
    engine::Ref<engine::Mesh> mesh;
    // A renderer without a shared mesh gets id 0; the first real bake gets 1.
    EXPECT_EQ(BakeMeshPools::GetBakeMesh(renderer, mesh), 0);
    renderer->SetSharedMesh(engine::CreateAsset<engine::Mesh>("body"));
    renderer->SharedMesh()->vertexCount = 100;
    renderer->SharedMesh()->attributeCount = 1;
    EXPECT_EQ(BakeMeshPools::GetBakeMesh(renderer, mesh), 1);
    EXPECT_EQ(mesh->vertexCount, 100);
    auto first = mesh;
    BakeMeshPools::ReleaseBakeMesh(1);
    renderer->SharedMesh()->attributeCount = 2;  // another figure of as many vertices
    EXPECT_EQ(BakeMeshPools::GetBakeMesh(renderer, mesh), 2);
    // The vertex count decides about reuse, so the same mesh comes back, adjusted to two
    // attributes.
    EXPECT_EQ(mesh, first);
    EXPECT_EQ(mesh->attributeCount, 2);
    // The reused mesh counts once, at its new size: 3200, not 1600 + 3200.
    EXPECT_EQ(BakeMeshPools::GetMeshSize(), 100 * 2 * 16);

    BakeMeshPools::ReleaseBakeMesh(2);
    BakeMeshPools::ReleaseBakeMesh(2);
    EXPECT_TRUE(world.Logged("[BakeMeshPools] ReleaseBakeMesh BigBug!!, 不存在对应的id, 2"));
    // Sixty seconds unused still keep the mesh; one more drops it.
    Frame(60);
    EXPECT_TRUE(first);
    Frame(1);
    EXPECT_FALSE(first);
    EXPECT_EQ(WebGLMemory::graphicMem, 0);
    EXPECT_EQ(BakeMeshPools::GetBakeMesh(renderer, mesh), 3);  // not the one that went
    EXPECT_TRUE(mesh);
}

TEST_F(OtherPools, SkeletonsGoWithTheirParts) {
    // part("text") gives {"archive":"bones","asset":"text"}.
    auto part = [](const char* name) {
        return std::string(R"({"archive":"bones","asset":")") + name + "\"}";
    };
    AddArchive("bones", {{"man", R"({"type":"Engine.SkeletonData","skeletonJson":)" + part("text") +
                                     R"(,"atlasAssets":[)" + part("atlas") + "]}"},
                         {"ghost", R"({"type":"Engine.SkeletonData"})"},
                         {"atlas", R"({"type":"Engine.SkeletonAtlas","materials":[)" + part("skin") + "]}"},
                         {"text", R"({"type":"Engine.TextAsset"})"},
                         {"skin", R"({"type":"Engine.Material"})"}});
    Publish();
    Hold("bones");
    auto man = SkeletonDataPools::TryGetOrLoad("bones", "man", LoadPriority::Sync, false);
    SkeletonDataPools::TryLoad("bones", "ghost", LoadPriority::Sync, false);
    ASSERT_TRUE(man);
    // Parts are referenced separately, to be checked after their owner has gone.
    auto text = man->skeletonJson;
    auto skin = man->atlasAssets.at(0)->materials.at(0);
    SkeletonDataPools::Release("bones", "man");
    memoryMb = 240;
    Frames(61, 1);
    EXPECT_FALSE(man);
    EXPECT_FALSE(text);
    EXPECT_FALSE(skin);
    // The ghost has no parts, and its unloading is reported once.
    EXPECT_EQ(world.CountLogged("[SkeletonDataPools]OnUnloadAsset  Error! ghost  0"), 1);
}

}  // namespace
