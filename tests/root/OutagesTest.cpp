// A player in any weather: the update server fails or falls silent while a scene, a character and the music
// of the place are on their way.
#include <tuple>

#include "actors/ActorRender.h"
#include "assets/SceneObjects.h"
#include "audio/WebGLWebAudio.h"
#include "content/Notes.h"
#include "engine/Renderer.h"
#include "scene/SceneWorld.h"

using namespace QelEngine::WebGL;
using engine::Ref;

namespace {

constexpr int Silent = 0;

class Outages : public test::SceneWorld {
protected:
    Outages() {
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
    ~Outages() override { WebGLWebAudio::SetAudioSetting(nullptr); }

    static void AddHero(content::Release& release) {
        release.AddArchive("bodies",
                           content::ArchiveWriter("bodies")
                               .AddAuthored("body", R"({"type":"Engine.Mesh","vertexCount":8})")
                               .Write(),
                           {{"body", "bodies/body"}});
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
        RSceneLoads::LoadScene("b_main", Callback_bool([this](bool success) {
                                   isEntered = success;
                                   if (!success) Enter();
                               }));
    }
    void Summon() {
        SceneObjects::Create(
            "heroes", "hero", false,
            [this](int32_t, const Ref<engine::SceneObject>& go) {
                if (!go) return isSummoned = false, void();
                hero = go->Get<ActorRender>();
                hero->Init(false, 5, 0, 0, false, 0, false, -1, true, false, 2);
                hero->SetIgnorePlaneTest(true);
            },
            LoadPriority::High);
        isSummoned = true;
    }
    bool IsHeroShown() const {
        const auto body = hero ? hero->Get<engine::SkinnedMeshRenderer>() : nullptr;
        return body && !body->forceRenderingOff && body->DrawnMesh() &&
               body->SharedMaterial()->textures["_Main"];
    }
    bool IsMusicHeard() const {
        for (const auto& root : client.engine.Roots())
            for (const auto& source : root->GetInChildren<engine::AudioSource>())
                if (source->IsPlaying()) return true;
        return false;
    }
    void Pass(float seconds) {
        for (float step = seconds < 1 ? 1.0f / 60 : 0.25f; seconds > 0; seconds -= step) {
            if (!isSummoned) Summon();
            client.Step(step);
        }
    }

    WebGLWXAudioSetting::AudioCliptem sound;
    Ref<ActorRender> hero;
    bool isEntered = false, isSummoned = false;
};

// With a status, and for some seconds.
class OutagesOf : public Outages, public testing::WithParamInterface<std::tuple<int, float>> {};

TEST_P(OutagesOf, EndWithAllThatAPlayerWaitsFor) {
    const auto [status, seconds] = GetParam();
    EXPECT_TRUE(LoadNow("a_main"));
    Break(status);
    Enter();
    Summon();
    WebGLWebAudio::PlayBgm("village");
    Pass(seconds);
    Mend();
    Pass(70);  // a request that got no answer ends after a minute
    EXPECT_TRUE(isEntered);
    EXPECT_TRUE(IsHeroShown());
    EXPECT_TRUE(IsMusicHeard());
    EXPECT_TRUE(LoadNow("a_main"));
}
INSTANTIATE_TEST_SUITE_P(All, OutagesOf,
                         testing::Combine(testing::Values(404, 500, Silent), testing::Values(0.5f, 600.0f)));

// All else goes on, so that only this one keeps the player waiting.
TEST_F(Outages, OneSilentFileKeepsNoSceneBackForLong) {
    client.server.On(PathOf("scenes/env_textures_lod1"), {.withholdAfter = 0});
    Enter();
    float waited = 0;
    for (; !isEntered && waited < 600; ++waited) client.Step(1);
    EXPECT_LT(waited, 130);
}

}  // namespace
