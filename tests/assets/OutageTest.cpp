// The network goes and comes back while everybody waits for something.
#include "assets/AnimationAttach.h"
#include "assets/AttachWorld.h"
#include "assets/MeshAttach.h"
#include "assets/SpriteAttach.h"
#include "ui/graphics/Image.h"
#include "ui/graphics/RawImage.h"

using namespace QelEngine::WebGL;
using engine::Ref;
using engine::SceneObject;

namespace {

// Publishes one asset for each kind of waiting request, from a server whose files can be made to
// fail and recover. The archive ui depends on shared, so loading a texture needs both files.
class Outage : public test::AttachWorld {
protected:
    static constexpr const char* Texture = R"({"type":"Engine.Texture"})";

    Outage() {
        AddArchive("shared", {{"x", Texture}});
        AddArchive("ui", {{"a", Texture}, {"b", Texture}}, {"shared"});
        AddArchive("effects", {{"orb", R"({"name":"orb"})"}});
        AddArchive("single", {{"s.png", R"({"type":"Engine.Sprite"})"}});
        AddAtlas("icons", {"a"});
        AddMany("meshes", "Engine.Mesh", 1);
        AddMany("clips", "Engine.AnimationClip", 1);
    }
    // Pools log this word when something is released too often, so a failed load that gives back
    // what it never got fails the test here.
    ~Outage() override { EXPECT_FALSE(world.Logged("BigBug")); }

    // Both addresses of a file have to fail, or a load could still succeed through the other one.
    void Break() {
        for (const auto& [file, bytes] : files)
            for (const char* base : {"/main/", "/backup/"}) server.On(base + file, {.status = 500});
    }
    void Mend() {
        for (const auto& [file, bytes] : files)
            for (const char* base : {"/main/", "/backup/"})
                server.On(base + file, {.body = {bytes.begin(), bytes.end()}});
    }
    // Runs frames of step seconds until the time is reached. Long waits take coarser steps: 75
    // seconds are about 1500 frames at 0.05, but 4500 at 1/60.
    void Pass(float seconds, float step = 1.0f / 60) {
        for (float passed = 0; passed < seconds; passed += step) Frame(step);
    }

    // The outcome goes to told: the name of the texture, or "nothing" after a failure. The return
    // value is the id of the request.
    int32_t LoadTexture(const std::string& asset, bool isRetryDownloadAgain = false) {
        return AssetLoadPools::LoadAsset(
            "ui", asset, engine::Texture::Info,
            [this](int32_t, const Ref<engine::Object>& loaded) {
                told.push_back(loaded ? loaded->Name() : "nothing");
            },
            LoadPriority::Normal, isRetryDownloadAgain);
    }
    // Empties the list, so an expectation sees just what came since the previous one.
    std::vector<std::string> Told() { return std::exchange(told, {}); }

    std::vector<std::string> told;
};

using testing::ElementsAre;
using testing::IsEmpty;

TEST_F(Outage, OfHalfASecondIsNotNoticedByWhoeverWaits) {
    Publish();
    Break();
    LoadTexture("a");  // what its archive depends on fails, too
    SceneObjects::Create(
        "effects", "orb", true, [this](int32_t, const auto& go) { told.push_back(go ? "orb" : "nothing"); },
        LoadPriority::Normal);
    Pass(0.5f);
    EXPECT_THAT(Told(), IsEmpty());
    Mend();
    Pass(1.5f);
    // The two loads are independent of each other, so their order is left open.
    EXPECT_THAT(Told(), testing::UnorderedElementsAre("a", "orb"));
}

TEST_F(Outage, ThatLastsIsReportedAndTheNextRequestTriesAnew) {
    Publish();
    Break();
    LoadTexture("a");
    // This outlasts the patience of the request, which is answered once, with nothing.
    Pass(75, 0.05f);
    EXPECT_THAT(Told(), ElementsAre("nothing"));
    LoadTexture("a", true);
    Pass(0.5f);
    // The new request waits again; the earlier failure is not simply repeated to it.
    EXPECT_THAT(Told(), IsEmpty());
    Mend();
    Pass(2.5f);
    EXPECT_THAT(Told(), ElementsAre("a"));
}

// Half a second ends while requests are still waiting, 75 seconds end after they were answered.
class OutageOf : public Outage, public testing::WithParamInterface<float> {};
INSTANTIATE_TEST_SUITE_P(Seconds, OutageOf, testing::Values(0.5f, 75.0f));

TEST_P(OutageOf, AnyLengthOnlyDelaysTheRenewalOfADamagedArchive) {
    Publish();
    const content::Bytes& sound = files[FileOf("ui")];
    std::string stored(sound.begin(), sound.end());
    // Spoils the first entry of the stored copy only. The second, b, can still be loaded from it,
    // and the bytes on the server stay intact because stored is a copy.
    stored[stored.find("Engine.Texture")] = 'X';
    world.folder.Write("persistent/" + FileOf("ui"), stored);
    LoadTexture("b");
    Pass(1);
    EXPECT_THAT(Told(), ElementsAre("b"));
    Break();
    LoadTexture("a");
    Pass(GetParam(), 0.05f);
    const bool isLong = GetParam() > 30;  // then nobody waits any more
    // The bool compares as a number: no answer after the short outage, exactly one after the long
    // one.
    EXPECT_EQ(Told().size(), isLong);
    // The limit is 112 calls for either length, so retries must not go on in proportion to the
    // time.
    EXPECT_LE(CountCalls("ui"), 16u * 7);
    Mend();
    Pass(isLong ? 60 : 1.5f, 0.05f);
    // The first request was used up by its failure, so a has to be asked for again. After the
    // short outage it arrives by itself.
    if (isLong) LoadTexture("a", true);
    Pass(0.5f);
    EXPECT_THAT(Told(), ElementsAre("a"));
}

TEST_P(OutageOf, AnyLengthEndsForComponents) {
    release.configuration.assets.push_back({"guid of a", "icons", "a.png"});
    const int32_t mesh = Guid("meshes/0"), clip = Guid("clips/0"), inAtlas = Guid("guid of a"),
                  single = Guid("single/s.png");
    Publish();
    const float seconds = GetParam();
    Break();
    // Taken before the objects exist, so that earlier calls are not charged to them.
    const size_t before = CountCalls("clips");
    // "#1" and "#2" refer to the first and second component listed, the animation and the mesh
    // renderer.
    const auto thing = Make(base::Format(R"({"type":"Engine.Animation"},{"type":"Engine.MeshRenderer"},
            {"type":"Engine.MeshFilter"},{"type":"Engine.UI.RawImage"},
            {"type":"QelEngine.WebGL.AnimationAttach","animations":[{"animation":"#1","clips":[{"guidStrId":{0}}]}]},
            {"type":"QelEngine.WebGL.MeshAttach","meshs":[{"renderer":"#2","guidStrId":{1}}]},
            {"type":"QelEngine.WebGL.RawImageAttach","bundleName":"ui","assetName":"a"})",
                                         clip, mesh));
    const auto image = Make(base::Format(R"({"type":"Engine.UI.Image"},
            {"type":"QelEngine.WebGL.SpriteAttach","guidStrId":{0},"useAtlas":true})",
                                         inAtlas));
    const auto named = Make(R"({"type":"Engine.UI.Image"},
            {"type":"QelEngine.WebGL.ImageAttach","bundleName":"icons","assetName":"a"})");
    const auto sprite = Make(base::Format(R"({"type":"Engine.SpriteRenderer"},
            {"type":"QelEngine.WebGL.SpriteAttach","guidStrId":{0}})",
                                          single));
    // Lists what has arrived, in a fixed order, so one comparison covers the six pictures, clips
    // and meshes.
    auto shown = [&] {
        std::string all;
        if (thing->Get<engine::Animation>()->clip) all += "clip ";
        if (thing->Get<engine::MeshFilter>()->SharedMesh()) all += "mesh ";
        if (thing->Get<RawImage>()->Texture()) all += "texture ";
        if (image->Get<Image>()->Sprite()) all += "atlas ";
        if (named->Get<Image>()->Sprite()) all += "image ";
        if (sprite->Get<engine::SpriteRenderer>()->sprite) all += "sprite ";
        return all;
    };
    Pass(seconds, seconds < 1 ? 1.0f / 60 : 0.05f);
    EXPECT_EQ(shown(), "");
    // 0.5 seconds allow 24 calls, 75 seconds 1216.
    EXPECT_LE(CountCalls("clips") - before, size_t(16 * (seconds + 1)));  // once a second
    Mend();
    // Nothing is requested anew here: components keep trying by themselves, even after the long
    // outage.
    Pass(2);
    EXPECT_EQ(shown(), "clip mesh texture atlas image sprite ");
}

}  // namespace
