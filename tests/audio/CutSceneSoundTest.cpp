#include "audio/AudioWorld.h"
#include "audio/WebGLWXAudioSource.h"
#include "core/ICutScene.h"
#include "platform/WebGLChannelAgent.h"

namespace {

struct Controller final : engine::Component, ICutScene {
    TYPED(Controller, engine::Component, "Controller")
    float CurDirectorTime() const override { return 12.5f; }
};

struct CutSceneSound : test::AudioWorld {
    CutSceneSound() {
        world.engine.types.Add<Controller>();
        Add("speech", Tone(60));
        object = engine::SceneObject::Create("cut-scene");
        // Inactive while it is put together, so that nothing plays before the path and the times
        // are set.
        object->SetActive(false);
        object->AddComponent<Controller>();
        source = object->AddComponent<WebGLWXAudioSource>();
        source->path = "speech";
        Frame();
    }
    // Tells that a source is active; its clip may still be on the way.
    bool IsHeard() { return !Sources().empty(); }

    engine::Ref<engine::SceneObject> object;
    engine::Ref<WebGLWXAudioSource> source;
};

TEST_F(CutSceneSound, KeepsToItsTimes) {
    const struct {
        float start, end;
        const char* heard;  // second by second
    } cases[] = {{0, 4.5f, "11111000"},
                 {1.5f, 4.5f, "00111000"},
                 {1.5f, 1, "00000000"},
                 {1.5f, 0, "00111111"},
                 {0, 0, "11111111"}};
    // The first digit is taken at once on enabling, the next after each second. With 1.5 and 4.5
    // the sound is there at 2, 3 and 4: "00111000". An end of 0 means no end, while another end
    // before the start gives silence.
    for (const auto& [start, end, expected] : cases) {
        source->startTime = start;
        source->endTime = end;
        for (int time = 0; time < 2; ++time) {  // and anew with the next enabling
            object->SetActive(true);
            std::string heard(1, IsHeard() ? '1' : '0');
            while (heard.size() < 8) {
                Frame(1);
                heard += IsHeard() ? '1' : '0';
            }
            EXPECT_EQ(heard, expected) << start << " " << end;
            object->SetActive(false);
            EXPECT_FALSE(IsHeard());
        }
    }
}

TEST_F(CutSceneSound, JoinsTheDirector) {
    source->autoSeek = true;
    for (const char* clip : {"still to come", "here"}) {
        object->SetActive(true);
        // Two frames for the clip to arrive, of no length, so that the time stays at exactly 12.5.
        Frames(2, 0);
        ASSERT_EQ(Sources().size(), 1u);
        EXPECT_EQ(Sources()[0]->Time(), 12.5f) << clip;
        object->SetActive(false);
    }
    EXPECT_EQ(world.CountLogged("Seek CG Audio 12.5"), 2);
}

TEST_F(CutSceneSound, SilentHostsPlayNothing) {
    auto platform = engine::CreateAsset<WebGLPlatSetting>();
    WebGLChannelAgent::platSetting = platform;
    for (auto host : {WebGLPlatType::HwQuick, WebGLPlatType::ByteGame}) {
        platform->platType = host;
        object->SetActive(true);
        Frames(2);
        EXPECT_FALSE(IsHeard());
        object->SetActive(false);
    }
    // The setting is static; left in place, it would silence the tests that follow.
    WebGLChannelAgent::platSetting = nullptr;
    EXPECT_FALSE(world.Logged("[error]"));
}

}  // namespace
