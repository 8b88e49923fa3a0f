/*
 * Checks that loading a template ahead of time also loads what its attachments name, holds it for
 * a set time and reports completion through a callback. The fixture publishes one template with
 * material, mesh and timeline attachments, and the tests count held assets and callbacks.
 */
#include "assets/WebGLPreLoad.h"

#include "assets/AttachWorld.h"

using namespace QelEngine::WebGL;

namespace {

class Preloads : public test::AttachWorld {
protected:
    Preloads() {
        AddMany("meshes", "Engine.Mesh", 1);
        const int32_t mesh = Guid("meshes/0"), picture = Guid("pictures/0");
        AddArchive("things", {{"orb", base::Format(R"({"name":"orb","components":[
            {"type":"QelEngine.WebGL.MaterialAttach","materials":[{"materialId":{0}},{"materialId":{1}}]},
            {"type":"QelEngine.WebGL.MeshAttach","meshs":[{"guidStrId":{2}},{"guidStrId":{3}}]},
            {"type":"QelEngine.WebGL.TimelineAssetAttach","tracks":[{"trackType":5}]}]})",
                                                   steel, glass, mesh, picture)}});
        Publish();
    }
    void Load(bool isIncludeAttachAssets) {
        // The 10 is the holding time in seconds. The callback writes to this fixture, so it must
        // not run after the test has ended.
        WebGLPreLoad::LoadAsset(
            "things", "orb", engine::SceneObject::Info, [this] { ++completed; }, LoadPriority::High, 10,
            isIncludeAttachAssets);
    }
    int completed = 0;
};

TEST_F(Preloads, HoldWhatATemplateNeeds) {
    Load(true);
    ASSERT_TRUE(Soon([&] { return completed > 0; }));
    // The template, its mesh, and each of the three pictures once.
    EXPECT_EQ(AssetLoadPools::GetAssetCount(), 5);
    EXPECT_TRUE(MeshPools::IsExists("meshes", "0"));
    EXPECT_TRUE(TexturePools::IsExists("pictures", "2"));
    EXPECT_FALSE(TexturePools::IsExists("small", "0"));
    EXPECT_TRUE(world.Logged("[WebGLPreload] TryPreloadTimeAssetAttach，暂不支持资源类型！5"));
    Frame(9);
    EXPECT_EQ(AssetLoadPools::GetAssetCount(), 5);
    // Now 11 seconds have passed, more than the 10 asked for, and after one more frame nothing is
    // held.
    Frame(2);
    Frame();
    EXPECT_EQ(AssetLoadPools::GetAssetCount(), 0);
    EXPECT_EQ(completed, 1);
}

TEST_F(Preloads, HoldTheTemplateAloneIfToldSo) {
    Load(false);
    Load(false);
    ASSERT_TRUE(Soon([&] { return completed == 2; }));
    EXPECT_EQ(AssetLoadPools::GetAssetCount(), 1);
    // The template is already loaded, so the callback runs before the call returns.
    Load(false);  // inside the call
    EXPECT_EQ(completed, 3);
}

TEST_F(Preloads, EndWithTheirRun) {
    Withhold();
    Load(true);
    Frames(3);
    // Stopping comes before the withheld answers are released, so they find no callback to run.
    WebGLPreLoad::OnGameStop();
    AssetLoadPools::OnGameStop();
    server.Release();
    Frames(5);
    EXPECT_EQ(completed, 0);
}

}  // namespace
