/*
 * Checks how scene meshes are kept for reuse and when they are unloaded. Meshes are registered and
 * released under an archive and a name, and their sizes are added up under a memory tag. Released
 * ones go only after a while and when the budget is exceeded.
 */
#include "scene/SceneMeshPools.h"

#include "assets/AssetWorld.h"

using namespace QelEngine::WebGL;

namespace {

class SceneMeshPoolsTest : public test::AssetWorld {
protected:
    SceneMeshPoolsTest() : AssetWorld(MemoryCapacity::Normal) { SceneMeshPools::Initialize(); }
    ~SceneMeshPoolsTest() override { SceneMeshPools::OnGameStop(); }

    static engine::Ref<engine::Mesh> Mesh(int32_t mebibytes) {
        auto mesh = engine::CreateAsset<engine::Mesh>();
        mesh->attributeCount = 1;
        // For 30 mebibytes that is 30 * 65536 = 1966080 vertices, and times 16 that is 30 << 20
        // bytes.
        mesh->vertexCount = mebibytes << 16;  // 16 bytes each
        return mesh;
    }
    static int32_t Counted() { return WebGLMemory::GetMemoryTagSize(MemoryTag::SceneMesh) >> 20; }
    // A frame of the pool alone, so that the memory's state stays as it is.
    void Pass(float seconds) {
        // Time moves on first, so the update already sees these seconds as passed.
        world.Step(seconds);
        SceneMeshPools::Update();
    }
};

TEST_F(SceneMeshPoolsTest, GivesMeshesBackUntilMemoryIsShort) {
    auto mesh = Mesh(30);
    SceneMeshPools::OnLoadMesh("ab", "rock", mesh);
    SceneMeshPools::OnLoadMesh("ab", "rock", mesh);  // counted once
    EXPECT_EQ(Counted(), 30);
    EXPECT_FALSE(SceneMeshPools::GetMesh("ab", "rock"));  // in use by who loaded it
    SceneMeshPools::ReleaseMesh("ab", "rock", mesh);
    Pass(60);
    EXPECT_EQ(SceneMeshPools::GetMesh("ab", "rock"), mesh);

    SceneMeshPools::OnLoadMesh("ab", "hill", Mesh(20));  // beyond the budget of 40
    Pass(60);
    EXPECT_EQ(Counted(), 50);  // in use
    SceneMeshPools::ReleaseMesh("ab", "rock", mesh);
    Pass(60);
    EXPECT_TRUE(mesh);  // still, by another scene that had loaded it, too
    SceneMeshPools::ReleaseMesh("ab", "rock", std::exchange(mesh, nullptr));
    Pass(4);
    EXPECT_TRUE(SceneMeshPools::GetMesh("ab", "rock"));
    // Taking the mesh and releasing it starts the wait anew: 4 more seconds aren't enough, but 5.5
    // are.
    SceneMeshPools::ReleaseMesh("ab", "rock", SceneMeshPools::GetMesh("ab", "rock"));
    Pass(4);
    EXPECT_EQ(Counted(), 50);
    Pass(1.5f);
    EXPECT_FALSE(SceneMeshPools::GetMesh("ab", "rock"));
    EXPECT_EQ(Counted(), 20);
    EXPECT_EQ(WebGLMemory::graphicMem, 20 << 20);
}

TEST_F(SceneMeshPoolsTest, UnloadsFewInAFrame) {
    for (int i = 0; i < 10; ++i) {
        auto mesh = Mesh(100);
        SceneMeshPools::OnLoadMesh("ab", std::to_string(i), mesh);
        SceneMeshPools::ReleaseMesh("ab", std::to_string(i), mesh);
    }
    Pass(6);
    // Four of 100 go in each update, although all ten are due and the budget is only 40.
    EXPECT_EQ(Counted(), 600);
    Pass(0.1f);
    EXPECT_EQ(Counted(), 200);
}

}  // namespace
