/*
 * Follows pictures from the request of an attach component to what an image, raw image or sprite
 * renderer shows, and checks who holds them in the pools. Objects are read from JSON, frames run
 * until the picture is there, and then the object is switched off, destroyed or given another
 * picture. To find references left behind, a test releases one more than it should and expects the
 * pool to complain. Such a probe has to clear the log afterwards, because the fixture fails on
 * complaints it finds at its end.
 */
#include "assets/AttachWorld.h"
#include "assets/SpriteAttach.h"
#include "delivery/StringPool.h"
#include "ui/canvas/Canvas.h"
#include "ui/graphics/Image.h"
#include "ui/graphics/RawImage.h"

using namespace QelEngine::WebGL;
using engine::Ref;
using engine::SceneObject;

namespace {

// Both atlases have a sprite called a. What an image shows therefore does not tell which atlas it
// came from; the tests look at the atlas pool for that.
class Pictures : public test::AttachWorld {
protected:
    Pictures() {
        AddAtlas("icons", {"a", "b"});
        AddAtlas("more", {"a"});
    }
    ~Pictures() override { EXPECT_FALSE(world.Logged("BigBug")); }

    // The fields go unchecked into the JSON of the attach component, so they are written without
    // braces and without a trailing comma. The RectTransform is there for the test of native
    // sizes.
    Ref<SceneObject> MakeImage(const std::string& fields = R"("bundleName":"icons","assetName":"a")") {
        return Make(R"({"type":"Engine.RectTransform"},{"type":"Engine.UI.Image"},)"
                    R"({"type":"QelEngine.WebGL.ImageAttach",)" +
                    fields + "}");
    }
    // Hiding is looked at first: an image that has a sprite but is forced off counts as "hidden".
    // An empty result means visible without a sprite.
    static std::string Shown(const Ref<SceneObject>& object) {
        const auto image = object->Get<Image>();
        if (image->IsForceRenderingOff()) return "hidden";
        return image->Sprite() ? image->Sprite()->Name() : "";
    }
    // Writes down the name at each call, so told shows which callbacks ran, in what order and how
    // often.
    Callback Count(const char* name) {
        return [this, name] { told.push_back(name); };
    }
    // Nobody holds a sprite of it any more.
    void ExpectUnusedAtlas(const std::string& name) {
        // Clearing before the release makes sure that the complaint stems from it; clearing
        // afterwards keeps it from the destructor.
        world.log.clear();
        SpriteAtlasPools::ReleaseSprite(name, "a");
        EXPECT_TRUE(world.Logged("引用小于0")) << name;
        world.log.clear();
    }

    std::vector<std::string> told;
};

TEST_F(Pictures, AreShownWhenTheyCome) {
    Publish();
    const auto object = MakeImage();
    // Until its sprite arrives the image is hidden rather than drawn blank.
    EXPECT_EQ(Shown(object), "hidden");
    ASSERT_TRUE(Soon([&] { return Shown(object) == "a"; }));
    object->SetActive(false);
    // An inactive image gives its sprite back at once.
    ExpectUnusedAtlas("icons");
    // Makes up for the reference that the probe released in excess, before the image takes its own
    // again.
    SpriteAtlasPools::TryGetSprite("icons", "a");
    object->SetActive(true);
    // No frame is needed this time, since the atlas is still loaded.
    EXPECT_EQ(Shown(object), "a");

    const auto attach = object->Get<ImageAttach>();
    // The switch outlasts the next load: the sprite changes to b, but the image stays disabled.
    attach->SetImageEnabled(false);
    attach->LoadNativeSizeSpriteInId(StringPool::LuaStringToId("icons"), StringPool::LuaStringToId("b"), {});
    ASSERT_TRUE(Soon([&] { return Shown(object) == "b"; }));
    EXPECT_FALSE(object->Get<Image>()->IsEnabled());
    // The rectangle takes over the size of the sprite, 32 by 16.
    EXPECT_EQ(dynamic_cast<engine::RectTransform&>(object->Transform()).SizeDelta(),
              (engine::Vector2{32, 16}));
    // An empty asset name is not a request that could finish, so the callback stays silent.
    attach->LoadSprite("icons", "", Count("nothing to load"));
    Frames(3);
    EXPECT_TRUE(told.empty());
    engine::DestroyImmediate(object);
    ExpectUnusedAtlas("icons");
}

TEST_F(Pictures, OfSleepingImagesAreNotHeld) {
    Publish();
    const auto parent = SceneObject::Create("hidden");
    parent->SetActive(false);
    const auto object = MakeImage();
    // The copy is placed below an inactive parent and so never becomes active, in contrast to the
    // original, which is destroyed right away.
    const auto sleeper = engine::Instantiate(object, parent);
    engine::DestroyImmediate(object);
    for (const char* sprite : {"a", "b"}) {
        // With a callback the sprite is loaded and set although nobody can see the image. The
        // reference is given back nevertheless, as the probe shows for both sprites.
        sleeper->Get<ImageAttach>()->LoadSprite("icons", sprite, Count(sprite));
        ASSERT_TRUE(Soon([&] { return !told.empty(); }));
        EXPECT_EQ(std::exchange(told, {}), std::vector<std::string>{sprite});
        EXPECT_EQ(Shown(sleeper), sprite);
        ExpectUnusedAtlas("icons");
        // Restores the count after the probe, for the next round.
        SpriteAtlasPools::TryGetSprite("icons", "a");
    }
    // Without a callback and without being visible there is no reason to load, so the atlas must
    // not even appear in its pool after ten frames.
    sleeper->Get<ImageAttach>()->LoadSprite("more", "a", Callback());  // a script's nil
    Frames(10);
    EXPECT_FALSE(SpriteAtlasPools::IsExistsAtlas("more"));  // neither seen nor waited for
}

TEST_F(Pictures, OnlyTheLastRequestIsAnswered) {
    Publish();
    // Keeps the answers of the server back, so that three requests of one image overlap: its own
    // for a, then b, then a of the other atlas.
    Withhold();
    const auto object = MakeImage();
    const auto attach = object->Get<ImageAttach>();
    Frames(2);
    attach->LoadSprite("icons", "b", Count("first"));
    Frames(2);
    // Replaces the request for b, whose callback is dropped without being told of a failure.
    attach->LoadSprite("more", "a", Count("second"));
    Frames(5);
    object->SetActive(false);  // its load for somebody goes on
    server.Release();
    ASSERT_TRUE(Soon([&] { return !told.empty(); }));
    // Gives a late answer to the first callback the chance to show up.
    Frames(5);
    EXPECT_EQ(told, std::vector<std::string>{"second"});
    engine::DestroyImmediate(object);
    ExpectUnusedAtlas("more");
}

TEST_F(Pictures, LeaveTheBeginnersAtlas) {
    AddAtlas(WebGLAliasAtlas::aliasAtlasAbName_Xinshou0, {"copy"});
    // Maps a of icons to the sprite copy in the alias atlas. Which of the two is shown depends on
    // the login step and role level set below.
    release.configuration.aliasAtlases.push_back(
        {"Xinshou0", WebGLAliasAtlas::aliasAtlasAbName_Xinshou0, {{"icons", "a", "copy"}}});
    Publish();
    WebGLGameEngineEvent::loginStepAction = WebGLGameEngineEvent::LoginStepAction::LoginStep_CloseLoginView;
    WebGLGameEngineEvent::roleLevel = 1;
    // Names no sprite directly: string id 1 is looked up in the table, the first component listed.
    const auto object = Make(R"({"type":"Test.NameTable"},{"type":"Engine.UI.Image"},
        {"type":"QelEngine.WebGL.ImageAttach","uiData":"#1","assetNameStrId":1})");
    ASSERT_TRUE(Soon([&] { return Shown(object) == "copy"; }));
    // At level 1 the copy is used, at level 11 no longer.
    WebGLGameEngineEvent::roleLevel = 11;
    const auto other = MakeImage(R"("bundleName":"more","assetName":"a")");
    // The first image was not asked for anything again, yet it changes from the copy to the sprite
    // itself, and the alias atlas is released.
    ASSERT_TRUE(Soon([&] { return Shown(object) == "a"; }));
    ExpectUnusedAtlas(WebGLAliasAtlas::aliasAtlasAbName_Xinshou0);
}

// ---- raw images ---------------------------------------------------------------------------------

class Screens : public Pictures {
protected:
    Screens() {
        // The texture is 2:1 and the screen 4:3, so the height decides how far it must be enlarged
        // to cover the screen.
        AddArchive("screens", {{"wide", R"({"type":"Engine.Texture","width":1000,"height":500})"}});
        world.engine.device.screenWidth = 2000;
        world.engine.device.screenHeight = 1500;
        Publish();
    }
    // A background below "Root" on a canvas that is the screen.
    Ref<SceneObject> MakeScreen(const std::string& rootPlace, const std::string& fields) {
        // Root is stretched over the whole canvas and shifted by rootPlace. The background starts
        // 5 off in both directions, which centring has to undo. As fields is appended to the last
        // property, it must be empty or begin with a comma.
        const auto canvas = engine::ReadTree(
            nlohmann::json::parse(base::Format(
                R"({"name":"canvas","components":[{"type":"Engine.RectTransform","position":[0,0,0],
                    "anchoredPosition":[1000,750],"sizeDelta":[2000,1500]},
                    {"type":"Engine.UI.Canvas"},{"type":"Engine.UI.CanvasScaler"}],
                 "children":[{"name":"Root","components":[{"type":"Engine.RectTransform","anchorMin":[0,0],
                    "anchorMax":[1,1],"sizeDelta":[0,0],"anchoredPosition":{0}}],
                 "children":[{"name":"background","components":[{"type":"Engine.RectTransform",
                    "anchoredPosition":[5,5]},{"type":"Engine.UI.RawImage"},
                    {"type":"QelEngine.WebGL.RawImageAttach","bundleName":"screens","assetName":"wide",
                     "isResolutionImageAdapter":true{1}}]}]}]})",
                rootPlace, fields)),
            engine::ResolvePackaged, false);
        return canvas->FindChild("Root/background");
    }
};

TEST_F(Screens, AreCoveredByTheirBackground) {
    // The height needs 1500 / 500 = 3, the width just 2000 / 1000 = 2. The larger counts, and 3.05
    // lies slightly above it; isLimitScale changes nothing here. In the last case Root is shifted
    // along x alone, yet the background is expected at -99000 and -99250, shifted along both axes.
    const struct {
        const char *rootPlace, *fields;
        float scale;
        engine::Vector3 middle;
    } cases[] = {{"[0,0]", "", 3.05f, {1000, 750, 0}},
                 {"[0,0]", R"(,"isLimitScale":true)", 3.05f, {1000, 750, 0}},
                 {"[-100000,0]", "", 3.05f, {1000 - 100000, 750 - 100000, 0}}};
    for (const auto& [rootPlace, fields, scale, middle] : cases) {
        const auto background = MakeScreen(rootPlace, fields);
        EXPECT_TRUE(background->Get<RawImage>()->IsForceRenderingOff());
        ASSERT_TRUE(Soon([&] { return bool(background->Get<RawImage>()->Texture()); }));
        EXPECT_FALSE(background->Get<RawImage>()->IsForceRenderingOff());
        EXPECT_FLOAT_EQ(background->Transform().LocalScale().x, scale);
        const engine::Vector3 place = background->Transform().Position();
        EXPECT_NEAR(place.x, middle.x, 0.1f) << rootPlace;
        EXPECT_NEAR(place.y, middle.y, 0.1f) << rootPlace;
        background->SetActive(false);
        background->SetActive(true);
        // Showing the background again must not add to its offset, hence the exact comparison.
        EXPECT_EQ(background->Transform().Position(), place);
    }
}

TEST_F(Screens, AreCentredForTheCameraOfTheirCanvas) {
    const auto camera = SceneObject::Create("camera")->AddComponent<engine::Camera>();
    camera->orthographic = true;
    camera->Transform().SetPlace({300, 200, -10});
    const auto background = MakeScreen("[0,0]", "");
    // The camera is set after the object was made but before its texture has come. Placing happens
    // with the texture, so the camera's 300 and 200 count and not the canvas centre at 1000 and
    // 750.
    background->GetInParents<Canvas>()->SetWorldCamera(camera);
    ASSERT_TRUE(Soon([&] { return bool(background->Get<RawImage>()->Texture()); }));
    EXPECT_NEAR(background->Transform().Position().x, 300, 0.1f);
    EXPECT_NEAR(background->Transform().Position().y, 200, 0.1f);
}

TEST_F(Screens, TellWhoeverDrawsThem) {
    // With the archive held, the synchronous load has its texture by the first frame.
    Hold("screens");
    const auto object = MakeScreen("[0,0]", R"(,"isSyncLoad":true)");
    const auto image = object->Get<RawImage>();
    const auto attach = object->Get<RawImageAttach>();
    // A material of its own has to receive the texture as well, not just the image.
    image->SetMaterial(engine::CreateAsset<engine::Material>("own"));
    // Registered after the load was started and still called once, with the key handed back.
    attach->SetRenderingCallback([&](const std::string& key) { told.push_back(key); }, "key");
    Frame();
    EXPECT_EQ(told, std::vector<std::string>{"key"});
    EXPECT_EQ(image->Material()->textures["_MainTex"], image->Texture());
    attach->LoadTexture("pictures", "0", Count("loaded"));
    // Cancels the request just made: neither its callback nor the rendering callback runs again,
    // and the first texture is given back.
    attach->Clear();
    Frames(5);
    EXPECT_EQ(told.size(), 1u);
    ExpectUnused<TexturePools>("screens", "wide");
    // Unlike the atlas probe, this one leaves its complaint in the log, where the destructor would
    // find it.
    world.log.clear();
}

// ---- sprites by id ------------------------------------------------------------------------------

TEST_F(Pictures, GiveBackOnlyTheMaterialTheyTook) {
    auto make = [&] {
        return Make(base::Format(R"({"type":"Engine.UI.Image"},
                                    {"type":"QelEngine.WebGL.SpriteAttach","materialId":{0}})",
                                 steel));
    };
    const auto early = make();  // before there are materials
    Publish();
    const auto late = make();
    // This one found no material when it was made. If it released one all the same, the count
    // would fall to 0 while the later object still uses its material.
    engine::DestroyImmediate(early);
    EXPECT_EQ(MaterialDatas::GetCounts().usingMaterialCount, 1);
    engine::DestroyImmediate(late);
    EXPECT_EQ(MaterialDatas::GetCounts().usingMaterialCount, 0);
}

TEST_F(Pictures, AreFoundById) {
    release.configuration.assets.push_back({"guid of a", "icons", "a.png"});
    AddArchive("single", {{"s.png", R"({"type":"Engine.Sprite"})"}});
    const int32_t inAtlas = Guid("guid of a"), single = Guid("single/s.png");
    Publish();
    // useAtlas is inserted as a bare JSON word, so it has to be "true" or "false".
    auto make = [&](const char* target, int32_t guid, const char* useAtlas) {
        return Make(base::Format(R"({"type":"{0}"},{"type":"QelEngine.WebGL.SpriteAttach","guidStrId":{1},
                                     "useAtlas":{2},"materialId":{3}})",
                                 target, guid, useAtlas, steel));
    };
    const auto image = make("Engine.UI.Image", inAtlas, "true");
    const auto renderer = make("Engine.SpriteRenderer", single, "false");
    EXPECT_TRUE(renderer->Get<engine::SpriteRenderer>()->forceRenderingOff);
    ASSERT_TRUE(Soon(
        [&] { return Shown(image) == "a" && !renderer->Get<engine::SpriteRenderer>()->forceRenderingOff; }));
    EXPECT_EQ(renderer->Get<engine::SpriteRenderer>()->sprite->Name(), "s.png");
    EXPECT_TRUE(image->Get<Image>()->Material());
    // Both ask for the same material id and share one material, though one is an image and the
    // other a sprite renderer.
    EXPECT_EQ(image->Get<Image>()->Material(), renderer->Get<engine::Renderer>()->SharedMaterial());

    image->Get<SpriteAttach>()->LoadSprite(StringPool::LuaStringToId("more"), StringPool::LuaStringToId("a"),
                                           true);
    // The old atlas is given back inside the call, before the new sprite has arrived.
    ExpectUnusedAtlas("icons");
    ASSERT_TRUE(Soon([&] { return Shown(image) == "a"; }));
    engine::DestroyImmediate(image);
    engine::DestroyImmediate(renderer);
    ExpectUnusedAtlas("more");
    // A sprite with a file of its own is counted in a different pool than those from atlases.
    ExpectUnused<SpritePools>("single", "s.png");
    world.log.clear();
}

}  // namespace
