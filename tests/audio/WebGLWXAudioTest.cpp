/*
 * Checks a player that keeps a record for each sound and counts it as ended by the length in the
 * setting. The fixture gives it a list of its own, and Frame steps the engine before it updates
 * this player. Idle records wait in a pool that is static and open, so one test fills it by hand.
 */
#include "audio/WebGLWXAudio.h"

#include "audio/AudioWorld.h"
#include "core/WebGLLogs.h"

namespace {

struct WebGLWXAudioTest : test::AudioWorld {
    WebGLWXAudioTest() {
        setting->audioList = {{.path = "short", .length = 1},
                              {.path = "long", .length = 4},
                              {.path = "endless", .length = 0},
                              {.path = "rich", .length = 8, .lowQualityPath = "long"}};
        WebGLWXAudio::SetAudioSetting(setting);
        WebGLWXAudio::Initialize();
    }
    ~WebGLWXAudioTest() override {
        WebGLWXAudio::OnGameStop();
        QelEngine::WebGL::WebGLLogs::OnGameStop();
    }
    // Hides the Frame of AudioWorld, which would update the other player.
    void Frame(float seconds = 0) {
        world.Step(seconds);
        WebGLWXAudio::Update();
    }
    static WebGLWXAudio::Item Play(const std::string& path, bool isLoop = false) {
        return WebGLWXAudio::PlayAudioClip(path, isLoop, {}, {});
    }
};

TEST_F(WebGLWXAudioTest, SoundsEndByTheirLengths) {
    const struct {
        const char* path;
        bool isLoop;
        int seconds;  // until it counts as ended; 99: never
    } cases[] = {{"short", false, 3},
                 {"long", false, 8},
                 {"rich", false, 16},
                 {"endless", false, 99},
                 {"short", true, 99}};
    // A sound counts as ended some time after its length: 4 gives 8 and 8 gives 16, but 1 gives 3.
    // A length of 0 or a loop has no end.
    std::vector<WebGLWXAudio::Item> items;
    for (const auto& expected : cases) items.push_back(Play(expected.path, expected.isLoop));
    // It plays the file of "long" but ends by its own length, at 16 and not at 8.
    EXPECT_EQ(items[2]->path, "long");
    Frame();
    for (int second = 1; second < 20; ++second) {
        Frame(1);
        for (size_t i = 0; i < items.size(); ++i)
            EXPECT_EQ(items[i]->isPlaying, second < cases[i].seconds) << cases[i].path << " " << second;
    }
    EXPECT_FALSE(Play("unknown"));
    EXPECT_FALSE(Play("unknown"));
    // Asked for twice, logged once.
    EXPECT_EQ(world.CountLogged("[TryCreateClipItem] Error! 找不到音频配置 unknown"), 1);
}

TEST_F(WebGLWXAudioTest, IdleRecordsPlayAgainOrGo) {
    const auto idle = Play("short");
    WebGLWXAudio::StopAudioClip(idle);
    EXPECT_TRUE(idle->isEnded);
    // Due in 2 seconds: after one the record must still be there, after two it goes.
    idle->unloadTime = int32_t(world.now) + 2;
    WebGLWXAudio::audioClipPool["short"] = {idle};
    // The record was put into the pool by hand, so the count has to be set along with it.
    WebGLWXAudio::totalAudioClipCount = 1;
    EXPECT_EQ(Play("short"), idle);
    EXPECT_TRUE(idle->isPlaying);
    WebGLWXAudio::StopAudioClip(idle);
    WebGLWXAudio::audioClipPool["short"] = {idle};
    Frame(1);
    EXPECT_EQ(WebGLWXAudio::totalAudioClipCount, 1);
    Frame(1);
    EXPECT_EQ(WebGLWXAudio::totalAudioClipCount, 0);
    // The path's entry goes with its last record; no empty list stays behind.
    EXPECT_TRUE(WebGLWXAudio::audioClipPool.empty());
}

TEST_F(WebGLWXAudioTest, MutedMusicBeginsWithTheVolume) {
    // At volume 0 the music is just noted. The note has to last through the stop, so that the
    // volume alone starts it.
    WebGLWXAudio::SetVolume(0, true);
    WebGLWXAudio::PlayBgm("long");
    WebGLWXAudio::OnGameStop();  // which it outlives
    WebGLWXAudio::SetAudioSetting(setting);
    WebGLWXAudio::SetVolume(1, true);
    WebGLWXAudio::OnGameStop();
    EXPECT_TRUE(world.Logged("[WebGLWxAudio] 音频数量异常，小于0，可能微信又出Bug！-1"));  // it played
}

}  // namespace
