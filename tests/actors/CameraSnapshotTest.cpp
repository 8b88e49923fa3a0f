// Pictures of the world, taken by whole frames of the pipeline.
#include "actors/CameraSnapshot.h"

#include <nlohmann/json.hpp>

#include "actors/RegisterTypes.h"
#include "engine/AuthoredData.h"
#include "render/Cameras.h"
#include "render/DrawPass.h"
#include "render/RenderWorld.h"
#include "script/LuaState.h"
#include "support/ScriptState.h"
#include "ui/RegisterTypes.h"

using engine::Ref;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;

namespace {

// Fixture for a screen of 1280 by 720 with one main camera. The types and the three feature
// settings are in place before the camera is made and the first step is taken. Its destructor
// fails a test whose log holds a [Graphics] entry, so drawing errors show even where a test checks
// only textures.
class Snapshots : public testing::Test {
protected:
    Snapshots() {
        actors::RegisterTypes(world.engine.types);
        ui::RegisterTypes(world.engine.types);
        world.engine.device.screenWidth = 1280;
        world.engine.device.screenHeight = 720;
        auto features = world.asset->qelFeaturesSetting =
            engine::CreateAsset<QelEngine::QelFeaturesProfile>();
        for (const char* name : {"QelEngine.Blur", "QelEngine.Grab", "GrabK2"}) {
            auto setting = engine::CreateAsset<QelEngine::QelFeaturesComponent>();
            setting->typeFeatureFullName = name;
            features->components.push_back(setting);
        }
        camera = world.Camera("MainCamera", 0);
        world.Step();
    }
    ~Snapshots() override { EXPECT_FALSE(world.Logged("[Graphics]")) << testing::PrintToString(world.log); }

    test::RenderWorld world;
    Ref<engine::Camera> camera;
};

TEST_F(Snapshots, AreBlurredAndThenTheScriptsCloseTheCamera) {
    LuaState scripts;
    // This only compiles the chunk and leaves it on top of the Lua stack, where index -1 finds it
    // below. The global closed counts its runs.
    luaL_loadstring(scripts.L, "closed = (closed or 0) + 1");
    const auto snapshot = camera->Owner().AddComponent<UICameraSnapshotK2>();
    snapshot->SetCloseMainCameraFunc(scripts.Reference(scripts.L, -1));
    const auto image = engine::SceneObject::Create("page")->AddComponent<RawImage>();

    snapshot->SnapShot(image);
    ASSERT_TRUE(image->Texture());
    // 30 % of 1280 by 720 would be 384 by 216, and the picture is one pixel less each way.
    EXPECT_EQ(image->Texture()->width, 383);  // 30 % of the camera, cut down
    EXPECT_EQ(image->Texture()->height, 215);
    // 65536 is bit 16 alone. The mask is static and so shared by all passes, which is why it has
    // to be back at 0 later.
    EXPECT_EQ(QelEngine::DrawPass::overrideLayerMask, 65536u);
    EXPECT_THAT(world.Frame({"MainCameraBlur"}), Not(IsEmpty()));
    // Closed and opened again, it shows what it has got.
    snapshot->DelSnapShotImg();
    // The image keeps its texture after DelSnapShotImg, and the next SnapShot reuses it without a
    // second blur.
    const Ref<engine::Texture> first = image->Texture();
    snapshot->SnapShot(image);
    EXPECT_EQ(image->Texture(), first);
    EXPECT_THAT(world.Frame({"MainCameraBlur"}), IsEmpty());
    EXPECT_EQ(QelEngine::DrawPass::overrideLayerMask, 0u);
    world.Step();
    EXPECT_EQ(test::Eval(scripts.L, "return closed"), "1");

    // Given back while it is being drawn: at the drawing's end, and once.
    snapshot->SnapShot(image);
    // Asked for before the frame is drawn, this must not take the texture from passes that still
    // need it, so the blur below still runs.
    snapshot->DelSnapShotImg();
    EXPECT_THAT(world.Frame({"MainCameraBlur"}), Not(IsEmpty()));
    world.Step();
    snapshot->DelSnapShotImg();
    // One that rests takes none, and hides the world from no other camera.
    camera->Owner().SetActive(false);
    snapshot->SnapShot(image);
    EXPECT_EQ(QelEngine::DrawPass::overrideLayerMask, 0u);
    camera->Owner().SetActive(true);
    // The destruction is carried out when the world steps. The snapshot was given a Lua function,
    // so it goes before the Lua state is disposed.
    engine::Destroy(snapshot);
    world.Step();
    scripts.Dispose();
}

TEST_F(Snapshots, AreGrabbedForAllWhoAskInAFrame) {
    const auto snapshot = camera->Owner().AddComponent<UICameraSnapshotK2>();
    std::vector<Ref<engine::Texture>> got;
    const Callback_Texture take = [&](const Ref<engine::Texture>& texture) { got.push_back(texture); };
    const auto texture = snapshot->GetGrabTex(take, 200, 100);
    // A second request of the same size in the same frame shares the texture, and one blit answers
    // both callers.
    EXPECT_EQ(snapshot->GetGrabTex(take, 200, 100), texture);
    EXPECT_THAT(got, IsEmpty());
    EXPECT_THAT(world.Frame({"MainCameraGrabK2Feature: blit"}), SizeIs(1));
    EXPECT_THAT(got, ElementsAre(texture, texture));
    // Requests are used up by the frame that answers them: the next one grabs nothing, and got
    // stays at two.
    EXPECT_THAT(world.Frame({"MainCameraGrab"}), IsEmpty());
    EXPECT_THAT(got, SizeIs(2));
    snapshot->GetGrabTex(take, 200, 100);
    engine::Destroy(snapshot);
    world.Step();
    EXPECT_THAT(got, SizeIs(3));  // its destruction comes after the frame
}

TEST_F(Snapshots, StandBehindThePageWhileTheCameraRests) {
    const auto ui = engine::ReadTree(nlohmann::json::parse(R"({"name":"GameRoot","children":[
        {"name":"UILayer","children":[{"name":"SnapShotBackground","components":[
            {"type":"Engine.RectTransform","sizeDelta":[640.5,360]}]}]}]})"),
                                     &engine::ResolvePackaged, false);
    const auto snapshot = camera->Owner().AddComponent<CameraSnapshot>();
    // Set once before the loop, this holds for one picture: the first round draws GrabFeature, the
    // second is back to BlurFeature.
    snapshot->needBlur = false;
    for (const char* feature : {"GrabFeature", "BlurFeature"}) {
        snapshot->SnapShot();
        snapshot->SnapShot();
        const auto image = ui->FindChild("UILayer/SnapShotBackground")->Get<RawImage>();
        ASSERT_TRUE(image && image->Texture());
        // The width comes from sizeDelta, 640.5 with its fraction dropped.
        EXPECT_EQ(image->Texture()->width, 640);
        EXPECT_THAT(world.Frame({feature}), Not(IsEmpty())) << feature;
        // The frame that takes the picture still needs the camera. The next step turns it off, and
        // DelSnapShotImg turns it on again at once.
        EXPECT_TRUE(camera->IsEnabled());
        world.Step();
        EXPECT_FALSE(camera->IsEnabled());
        snapshot->DelSnapShotImg();
        EXPECT_TRUE(camera->IsEnabled());
        EXPECT_FALSE(image->Texture() || image->IsEnabled());
        EXPECT_THAT(world.Frame({"GrabFeature", "BlurFeature"}), IsEmpty());
    }
}

TEST_F(Snapshots, ThatCantBeTakenShowNothing) {
    const auto ui = engine::ReadTree(nlohmann::json::parse(R"({"name":"GameRoot","children":[
        {"name":"UILayer","children":[{"name":"SnapShotBackground","components":[
            {"type":"Engine.RectTransform","sizeDelta":[0,0]}]}]}]})"),
                                     &engine::ResolvePackaged, false);
    // A size of zero by zero leaves no pixels for a texture, so the image has to stay disabled.
    camera->Owner().AddComponent<CameraSnapshot>()->SnapShot();
    EXPECT_FALSE(ui->FindChild("UILayer/SnapShotBackground")->Get<RawImage>()->IsEnabled());
}

}  // namespace
