// A player in any weather: the update server fails or falls silent while a scene, a character and the music
// of the place are on their way.
#include <algorithm>
#include <filesystem>
#include <optional>
#include <tuple>

#include "actors/ActorRender.h"
#include "assets/PoolSlot.h"
#include "assets/SceneObjects.h"
#include "assets/TypedPools.h"
#include "audio/WebGLWebAudio.h"
#include "content/Notes.h"
#include "delivery/WebGLUpdateUrl.h"
#include "engine/Http.h"
#include "engine/Renderer.h"
#include "scene/SceneWorld.h"

using namespace QelEngine::WebGL;
using engine::Ref;

namespace {

// No HTTP status is 0, so the value can share one int parameter with 404 and 500. Break() turns it
// into a reply that withholds its bytes, not into a reply with status 0.
constexpr int Silent = 0;

// Puts two scenes, a hero and a sound on the test server. A test then breaks the server, asks for
// things and mends it. The callbacks of Enter() and Summon() record in the fields what arrived,
// and the Is... methods look at the result in the engine itself.
class Outages : public test::SceneWorld {
protected:
    Outages() {
        // The init-capture copies the old callback before the assignment replaces it, so the
        // scenery is still added. `sound` gets its path, size and md5 when this runs, which is why
        // the audio setting copies it after Start().
        client.server.addContent = [this, scenery = client.server.addContent](content::Release& release) {
            scenery(release);
            AddHero(release);
            const auto file = content::WriteNotes({440}, 1, 1);
            sound = {.path = "village", .ext = ".wav", .size = int32_t(file.size())};
            sound.md5 = release.AddSound(sound.path, sound.ext, file);
        };
        AddScene("a_main", 3);
        AddScene("b_main", 3);
        Start();
        const auto setting = engine::CreateAsset<WebGLWXAudioSetting>();
        setting->audioList.push_back(sound);
        WebGLWebAudio::SetAudioSetting(setting);
    }
    // The setting is handed over through a static function, so it has to be taken back here or it
    // would outlast this fixture.
    ~Outages() override { WebGLWebAudio::SetAudioSetting(nullptr); }

    // The mesh lies in an archive of its own and the hero refers to it by string id. A hero object
    // that has arrived is therefore not yet one that can be drawn.
    static void AddHero(content::Release& release) {
        release.AddArchive("bodies",
                           content::ArchiveWriter("bodies")
                               .AddAuthored("body", R"({"type":"Engine.Mesh","vertexCount":8})")
                               .Write(),
                           {{"body", "bodies/body"}});
        // "#1" to "#4" follow the order of the components: #1 is the renderer, #3 the
        // MaterialAttach and #4 the MeshAttach. Inserting a component before one of these means
        // renumbering the references.
        const std::string hero =
            base::Format(R"({"name":"hero","components":[{"type":"Engine.SkinnedMeshRenderer"},
                {"type":"ActorRender","materialAttach":"#3","meshAttach":"#4",
                 "renderList":[{"renderer":"#1","highMaterialId":1}]},
                {"type":"QelEngine.WebGL.MaterialAttach","materials":[{"materialId":1,"isAutoEnable":false}]},
                {"type":"QelEngine.WebGL.MeshAttach","meshs":[{"renderer":"#1","guidStrId":{0}}]}]})",
                         release.configuration.strings.Id("bodies/body"));
        release.AddArchive("heroes", content::ArchiveWriter("heroes").AddAuthored("hero", hero).Write(),
                           {{"hero", "heroes/hero"}});
    }

    // Sets a reply for each file published so far, so it has to run after publishing. Mend() walks
    // the same list and thereby replaces each of these replies.
    void Break(int status) {
        for (const auto& [path, bytes] : client.server.files)
            client.server.On("/game/" + path, status == Silent ? test::HttpReply{.withholdAfter = 0}
                                                               : test::HttpReply{.status = status});
    }
    void Mend() {
        for (const auto& [path, bytes] : client.server.files)
            client.server.On("/game/" + path, {.body = {bytes.begin(), bytes.end()}});
    }

    // As scripts do it, who ask again for what they couldn't get.
    void Enter() {
        // A failure asks again from within the callback, without a limit. During an outage this
        // goes on until a load succeeds, and only then does isEntered become true.
        RSceneLoads::LoadScene("b_main", Callback_bool([this](bool success) {
                                   isEntered = success;
                                   if (!success) Enter();
                               }));
    }
    void Summon() {
        SceneObjects::Create(
            "heroes", "hero", false,
            [this](int32_t, const Ref<engine::SceneObject>& go) {
                // A failure just clears the flag, and the next step of Pass() asks again. The
                // comma with void() lets the lambda assign and return nothing in one statement.
                if (!go) return isSummoned = false, void();
                hero = go->Get<ActorRender>();
                hero->Init(false, 5, 0, 0, false, 0, false, -1, true, false, 2);
                hero->SetIgnorePlaneTest(true);
            },
            LoadPriority::High);
        isSummoned = true;
    }
    // Goes through the stages in order: the object, a renderer no longer forced off, a mesh to
    // draw, and a main texture. A hero that lacks the last of these doesn't count as shown.
    bool IsHeroShown() const {
        const auto body = hero ? hero->Get<engine::SkinnedMeshRenderer>() : nullptr;
        return body && !body->forceRenderingOff && body->DrawnMesh() &&
               body->SharedMaterial()->textures["_Main"];
    }
    // Accepts whichever source is playing and doesn't ask for its clip. That is enough as long as
    // a test plays nothing but the one piece of music.
    bool IsMusicHeard() const {
        for (const auto& root : client.engine.Roots())
            for (const auto& source : root->GetInChildren<engine::AudioSource>())
                if (source->IsPlaying()) return true;
        return false;
    }
    void Pass(float seconds) {
        // The step is chosen once, from the full duration: 0.5 seconds pass in about 30 frames of
        // 1/60, 600 seconds in 2400 steps of 0.25. Short outages thus keep a real frame rate and
        // long ones stay quick to run.
        for (float step = seconds < 1 ? 1.0f / 60 : 0.25f; seconds > 0; seconds -= step) {
            if (!isSummoned) Summon();
            client.Step(step);
        }
    }

    WebGLWXAudioSetting::AudioCliptem sound;
    Ref<ActorRender> hero;
    // isSummoned means that a request is under way or was fulfilled, not that the hero is there;
    // for that see `hero`.
    bool isEntered = false, isSummoned = false;
};

// With a status, and for some seconds.
class OutagesOf : public Outages, public testing::WithParamInterface<std::tuple<int, float>> {};

TEST_P(OutagesOf, EndWithAllThatAPlayerWaitsFor) {
    const auto [status, seconds] = GetParam();
    // Loaded while the server still answers, so that the outage meets a running game on its way to
    // another scene.
    EXPECT_TRUE(LoadNow("a_main"));
    Break(status);
    Enter();
    Summon();
    // Asked for once, before the wait. Unlike the scene and the hero, nothing here repeats it, so
    // the music has to come back without another call.
    WebGLWebAudio::PlayBgm("village");
    Pass(seconds);
    Mend();
    Pass(70);  // a request that got no answer ends after a minute
    EXPECT_TRUE(isEntered);
    EXPECT_TRUE(IsHeroShown());
    EXPECT_TRUE(IsMusicHeard());
    // Going back shows that the outage left nothing behind that blocks later scene changes.
    EXPECT_TRUE(LoadNow("a_main"));
}
// Three failures times two durations make six cases. Half a second is over before a silent request
// ends; 600 seconds leave time for requests to end and be repeated many times.
INSTANTIATE_TEST_SUITE_P(All, OutagesOf,
                         testing::Combine(testing::Values(404, 500, Silent), testing::Values(0.5f, 600.0f)));

// All else goes on, so that only this one keeps the player waiting.
TEST_F(Outages, OneSilentFileKeepsNoSceneBackForLong) {
    // No Mend() follows, so the scene has to report success although this address never delivers
    // the file.
    client.server.On(PathOf("scenes/env_textures_lod1"), {.withholdAfter = 0});
    Enter();
    float waited = 0;
    // One turn is one second, so `waited` counts seconds. The bound of 600 makes a scene that
    // never opens fail the test below instead of hanging it.
    for (; !isEntered && waited < 600; ++waited) client.Step(1);
    EXPECT_LT(waited, 130);
}

// ---- servers that take a request and say nothing ------------------------------------------------

class SilentServers : public Outages {
protected:
    using Files = std::vector<std::string>;  // what their paths begin with

    // The base constructor has already run Start(), so the second address and the pack come late
    // and need Publish(). The tests of this fixture call Restart() before they measure, and so
    // begin with them.
    SilentServers() {
        client.server.answer["param_list"]["update_url2"] = client.server.Url("/backup");
        client.server.packs["chest"] = {"gold", "silver"};
        client.server.Publish();
    }
    // Files are chosen by prefix: "" matches every path, "scenes/env_textures" also matches
    // "scenes/env_textures_lod1", and an empty list matches nothing and leaves the replies as they
    // are. Without a status the files fall silent.
    void Answer(const std::string& address, const Files& files, const std::optional<int>& status) {
        for (const auto& [path, bytes] : client.server.files)
            if (std::ranges::any_of(files, [&](const auto& file) { return path.starts_with(file); }))
                client.server.On(address + path, status ? test::HttpReply{.status = *status}
                                                        : test::HttpReply{.withholdAfter = 0});
    }
    // Overwrites what Answer() set at both addresses, so it has to come before the Answer() calls
    // of a case, not after them.
    void Serve() {
        for (const auto& [path, bytes] : client.server.files)
            for (const char* address : {"/game/", "/backup/"})
                client.server.On(address + path, {.body = {bytes.begin(), bytes.end()}});
    }
    // On a device without any of the content.
    void Restart() {
        GameRoot::Instance->Restart();
        // A restart takes hold in the next frame. The stored files are removed after that, so that
        // the run that is ending doesn't meet a half-emptied folder.
        client.Steps(2);
        for (const auto& entry : std::filesystem::directory_iterator(client.folder.path / "persistent"))
            std::filesystem::remove_all(entry.path());
    }
    // Something else loads meanwhile, so that not the whole network is silent.
    double SecondsUntil(const std::function<bool()>& holds) {
        // Measures the client's simulated time in steps of a quarter second. When the condition
        // never holds, the result is about 999, which is above all limits used here, so the
        // caller's check fails.
        const double begin = client.now;
        while (!holds() && client.now < begin + 999) {
            // This path lies under neither address, so Answer() doesn't touch it.
            client.engine.http->Get(client.server.Url("/step"), 5);
            client.Step(0.25f);
        }
        return client.now - begin;
    }
    static bool IsPlaying() { return GameRoot::Instance && GameRoot::Instance->HasStarted(); }
};

TEST_F(SilentServers, CostSeconds) {
    const std::string game = "/game/", backup = "/backup/";
    const Files all{""}, textures{"scenes/env_textures"};
    bool hasScripts = false;
    PoolSlot<AnimationClipPools> clip;
    const auto fetchScripts = [&] {
        GameRoot::Instance->DownloadGameLuaBundles(Callback_float([](float) {}),
                                                   Callback_bool([&](bool ok) { hasScripts = ok; }));
    };
    const auto enter = [this] {
        // An earlier case leaves the flag true. Without the reset, "scene without an archive"
        // would be over after 0 seconds because "scene" had succeeded.
        isEntered = false;
        Enter();
    };
    // With an empty `second` the other address still has everything, and the limit of 20 seconds
    // covers the move to it. Where both lists name the same files nobody delivers them, and the
    // limits of 35 and 65 are for going on without.
    const struct {
        const char* what;
        Files first, second;  // the silent files of both addresses
        std::function<void()> ask;
        std::function<bool()> isOver;
        double seconds;
    } cases[] = {
        {"scripts", all, {}, fetchScripts, [&] { return hasScripts; }, 20},
        {"scene", all, {}, enter, [&] { return isEntered; }, 20},
        {"scene without an archive",
         {"scenes/env_textures_lod1"},
         {"scenes/env_textures_lod1"},
         enter,
         [&] { return isEntered; },
         65},
        {"hero without textures", textures, textures, [&] { Summon(); },
         [&] { return hero && !hero->Get<engine::SkinnedMeshRenderer>()->forceRenderingOff; }, 35},
        {"clip",
         {"bodies"},
         {"bodies"},
         [&] {
             // The condition polls this slot in each step. The case ends when the slot gives its
             // asset up as lost, not when a clip arrives.
             clip = {"bodies", "body"};
         },
         [&] { return !clip.Poll(LoadPriority::WxSync) && clip.IsLost(); },
         35},
    };
    // The start itself is measured apart from the table, since each case there begins with a game
    // that already plays.
    Serve();
    Answer(game, all, {});
    Restart();
    EXPECT_LT(SecondsUntil(IsPlaying), 20);
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        // The silence of the case before has to end first, or the restarted client couldn't fetch
        // what it needs to get playing.
        Serve();
        Restart();
        client.StepUntilPlaying();
        Answer(game, c.first, {});
        Answer(backup, c.second, {});
        c.ask();
        EXPECT_LT(SecondsUntil(c.isOver), c.seconds);
    }
}

TEST_F(SilentServers, DontBreakOffAStart) {
    Answer("/game/", {""}, {});
    Answer("/backup/", {""}, {});
    Restart();
    const double begin = client.now;
    // Used as a clock here: 30 seconds of silence from both addresses pass while other requests go
    // on.
    SecondsUntil([&] { return client.now > begin + 30; });
    // No second Restart(): the start that began in silence has to finish by itself once the files
    // are there.
    Serve();
    EXPECT_LT(SecondsUntil(IsPlaying), 50);
}

// A pack of archives that a component waits for.
TEST_F(SilentServers, AFailingPackDisturbsNobody) {
    Serve();
    Restart();
    client.StepUntilPlaying();
    for (const char* address : {"/game/", "/backup/"}) Answer(address, {"lzmas/chest"}, 500);
    // Calls and log are emptied after the start, so that the counts below cover the polling alone.
    client.server.ForgetCalls();
    client.log.clear();
    PoolSlot<TexturePools> gold("gold", "coin");
    const std::string address = WebGLUpdateUrl::GetUpdateUrl();
    // The slot is polled in each frame for five seconds, as a waiting component would do. If each
    // poll led to a new download, the calls would soon exceed the limit of 12.
    for (const double end = client.now + 5; client.now < end; client.Step()) {
        gold.Poll(LoadPriority::High);
        // A broken pack is no reason to leave the address, since other files there are still
        // served.
        EXPECT_EQ(WebGLUpdateUrl::GetUpdateUrl(), address);
    }
    EXPECT_LE(client.server.Calls().size(), 12u);
    // Exactly one line: the failure has to be reported, but not again with each poll.
    EXPECT_EQ(client.log.size(), 1u);
}

}  // namespace
