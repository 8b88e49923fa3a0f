/*
 * Checks the player of downloaded sounds from request to unloading: a clip comes from memory, from
 * the device or from the server, is checked, stored and played, and leaves memory when it has been
 * idle for long enough. The tests change the server's replies or the stored files and count calls,
 * callbacks and sources. OnGameStop followed by Initialize stands for a restart: memory is empty
 * then, while the files on the device stay. Replies set after Add take the place of the good one
 * that Add gives.
 */
#include "audio/WebGLWebAudio.h"

#include "audio/AudioWorld.h"
#include "core/MD5.h"

using testing::ElementsAre;
using testing::IsEmpty;

using namespace QelEngine::WebGL;

namespace {

using WebGLWebAudioTest = test::AudioWorld;

TEST_F(WebGLWebAudioTest, ComesFromTheServerOnceAndFromTheDeviceLater) {
    const std::string file = Tone(2);
    Add("bell", file);
    for (int run = 0; run < 2; ++run) {
        const auto sound = Play("bell");
        ASSERT_TRUE(sound);
        // The clip has yet to come, so the start is told in a later frame; with the clip in memory
        // it is told inside Play.
        EXPECT_THAT(Heard(), IsEmpty());
        Frames(2);
        EXPECT_THAT(Heard(), ElementsAre("bell starts"));
        EXPECT_TRUE(sound->audioSource->IsPlaying());
        EXPECT_EQ(world.folder.Read("persistent/" + FileOf("bell")), file);
        EXPECT_EQ(CountCalls("bell"), 1u);
        Play("bell");  // its clip is here
        EXPECT_THAT(Heard(), ElementsAre("bell starts"));
        Frames(3, 1);
        EXPECT_THAT(Heard(), ElementsAre("bell ends", "bell ends"));
        EXPECT_THAT(Sources(), IsEmpty());
        // The second run finds no clip in memory but the file on the device, so the server still
        // counts one call.
        WebGLWebAudio::OnGameStop();
        WebGLWebAudio::Initialize();
    }
}

TEST_F(WebGLWebAudioTest, FetchesFiveAtOnce) {
    for (int i = 0; i < 12; ++i) Add("s" + std::to_string(i), Tone(1));
    for (const auto& clip : setting->audioList) {
        // No reply gets through until Release, so the calls show how many requests are open at
        // once.
        server.On("/game/" + FileOf(clip.path), {.body = Tone(1), .withholdAfter = 0});
        Play(clip.path);
    }
    Frames(3);
    EXPECT_EQ(server.Calls().size(), 5u);
    server.Release();
    Frame();
    EXPECT_EQ(heard.size(), 5u);
    // The places freed in the last frame are filled in this one: 5 + 5 calls, with two sounds
    // still waiting.
    Frame();
    EXPECT_EQ(server.Calls().size(), 10u);
}

TEST_F(WebGLWebAudioTest, GivesUpAfterNineTries) {
    const std::string tone = Tone(1);
    const struct {
        const char* what;
        test::HttpReply reply;
        int seconds;  // that the last try comes after
        const char* log;
        int logged;
    } cases[] = {
        {"missing", {.status = 404}, 0, "[WebGLWebAudio] 下载音频失败 ", 9},
        {"longer", {.body = tone + "x"}, 31, "尝试次数: 8", 1},
        {"noise", {.body = std::string(tone.size(), 'x')}, 31, "尝试次数: 0", 1},
        {"endless", {.body = tone + std::string(1 << 20, 'x')}, 31, "下载音频失败 http", 9},  // not read on
        {"overloaded", {.status = 503}, 31, "[WebGLWebAudio] 下载音频失败 ", 9},
    };
    // Where the wait is 31 seconds, 9 + 60 * 31 frames pass without an end, which then has to come
    // within 2 seconds more. A 404 is tried again without a wait, so nine tries take little more
    // than nine frames.
    for (const auto& [what, reply, seconds, log, logged] : cases) {
        SCOPED_TRACE(what);
        world.log.clear();
        Add(what, tone);
        server.On("/game/" + FileOf(what), reply);
        Play(what);
        Frames(9 + 60 * seconds);
        EXPECT_THAT(Heard(), IsEmpty());
        Frames(seconds ? 60 * 2 : 3);
        EXPECT_THAT(Heard(), ElementsAre(std::string(what) + " ends"));
        // Nine calls for each kind of failure, and no more after the end was told.
        EXPECT_EQ(CountCalls(what), 9u);
        EXPECT_EQ(world.CountLogged(log), logged);

        server.On("/game/" + FileOf(what), {.body = tone});  // mended: a new request begins anew
        Play(what);
        Frames(2);
        Frames(3, 1);
        EXPECT_THAT(Heard(), ElementsAre(std::string(what) + " starts", std::string(what) + " ends"));
    }
}

TEST_F(WebGLWebAudioTest, BackupServesWhatThePrimaryCant) {
    const std::string tone = Tone(1);
    const struct {
        const char* what;
        test::HttpReply reply;
        const char* next;  // the address in use afterwards
    } cases[] = {{"missing", {.status = 404}, "/game"},
                 {"failing", {.status = 503}, "/backup"},
                 {"silent", {.body = tone, .withholdAfter = 0}, "/backup"}};
    for (const auto& [what, reply, next] : cases) {
        SCOPED_TRACE(what);
        // The address in use is static, so each case begins with the primary again.
        WebGLUpdateUrl::Init(server.Url("/game"), server.Url("/backup"), {});
        Add(what, tone);
        server.On("/game/" + FileOf(what), reply);
        server.On("/backup/" + FileOf(what), {.body = tone});
        Play(what);
        Frames(4, 30);
        EXPECT_THAT(Heard(), testing::Contains(std::string(what) + " starts"));
        // A 404 concerns one file, so the primary stays in use; a server that fails or is silent
        // is left for the backup.
        EXPECT_EQ(WebGLUpdateUrl::GetUpdateUrl(), server.Url(next));
    }
}

TEST_F(WebGLWebAudioTest, IsSoonGivenUpWhereServersAreSilent) {
    WebGLUpdateUrl::Init(server.Url("/game"), server.Url("/backup"), {});
    Add("bell", Tone(1));
    for (const char* address : {"/game/", "/backup/"})
        server.On(address + FileOf("bell"), {.withholdAfter = 0});
    Play("bell");
    // A silent server costs a long wait, so each address gets one call rather than nine tries, and
    // the end comes between 74 and 79 seconds.
    Frames(74, 1);
    EXPECT_THAT(Heard(), IsEmpty());
    Frames(5, 1);
    EXPECT_THAT(Heard(), ElementsAre("bell ends"));
    EXPECT_EQ(server.Calls().size(), 2u);
}

// Neither a short outage nor a long one may cost the music of the place.
TEST_F(WebGLWebAudioTest, MusicOutlastsAnyOutage) {
    Add("village", Tone(1));
    for (const int status : {503, 404}) {
        for (const int seconds : {1, 600}) {
            server.On("/game/" + FileOf("village"), {.status = status});
            server.ForgetCalls();
            WebGLWebAudio::PlayBgm("village");
            Frames(seconds * 10, 0.1f);
            // The tries must thin out: in 600 seconds at most 8 + 600 / 8 = 83 calls.
            EXPECT_LE(CountCalls("village"), size_t(8 + seconds / 8));
            server.On("/game/" + FileOf("village"), {.body = Tone(1)});
            // But the waits must stay short enough for the music to be back within 9 seconds of
            // the server's recovery.
            Frames(9, 1);
            ASSERT_EQ(Sources().size(), 1u);
            EXPECT_TRUE(Sources()[0]->IsPlaying());
            WebGLWebAudio::OnGameStop();
            WebGLWebAudio::Initialize();
            // Otherwise the next round would play the stored file and not need the server.
            std::filesystem::remove(world.folder.path / "persistent" / FileOf("village"));
        }
    }
    // Nobody asks for what isn't wanted any more.
    server.On("/game/" + FileOf("village"), {.status = 503});
    WebGLWebAudio::PlayBgm("village");
    Frames(100, 1);
    WebGLWebAudio::StopBgm();
    // Time for a try that is still under way to run out, before the calls are counted from zero.
    Frames(100, 1);
    server.ForgetCalls();
    Frames(100, 1);
    EXPECT_EQ(CountCalls("village"), 0u);
}

// One wrong bit can still be played, so that only the digest tells.
TEST_F(WebGLWebAudioTest, DamagedDownloadIsFetchedOnceMore) {
    const std::string tone = Tone(1);
    std::string damaged = tone;
    // Flips the lowest bit of the last byte; size and header stay right.
    damaged.back() ^= 1;
    // Entered by hand, since Add gives no true digest.
    Clip clip{.path = "bell", .md5 = MD52::GetMD5(tone), .ext = ".wav", .size = int32_t(tone.size())};
    setting->audioList.push_back(clip);
    WebGLWebAudio::SetAudioSetting(setting);
    const std::string name = "Assets/bell_" + clip.md5 + ".wav";
    server.OnEach("/game/" + name, {{.body = damaged}, {.body = tone}});
    Play("bell");
    Frames(30);
    EXPECT_THAT(Heard(), ElementsAre("bell starts"));
    // The damaged copy must not be what stays on the device.
    EXPECT_EQ(world.folder.Read("persistent/" + name), tone);
}

TEST_F(WebGLWebAudioTest, DamagedFileOnTheDeviceIsReplaced) {
    const std::string file = Tone(1);
    Add("bell", file);
    // One has the right size and the wrong content, the other lacks its first byte.
    for (const std::string& stored : {std::string(file.size(), 'x'), file.substr(1)}) {
        world.folder.Write("persistent/" + FileOf("bell"), stored);
        Play("bell");
        Frames(3);
        EXPECT_THAT(Heard(), ElementsAre("bell starts"));
        EXPECT_EQ(world.folder.Read("persistent/" + FileOf("bell")), file);
        // Drops the clip from memory, so that the next round has to read the file again.
        WebGLWebAudio::OnGameStop();
        WebGLWebAudio::Initialize();
    }
}

TEST_F(WebGLWebAudioTest, NoFileIsWrittenOutsideTheCache) {
    // From "Assets/" two steps up lead out of both the cache folder and the address "/game".
    Add("../../out", Tone(1));
    server.On("/out_m.wav", {.body = Tone(1)});  // what the address comes to
    Play("../../out");
    Frames(2);
    // A file that can't be stored doesn't cost the sound, which plays from memory.
    EXPECT_THAT(Heard(), ElementsAre("../../out starts"));
    EXPECT_TRUE(world.Logged("音频写入本地失败,path:../../out_m.wav error:"));
    EXPECT_EQ(world.folder.Read("out_m.wav"), "");
}

TEST_F(WebGLWebAudioTest, RefusesWhatItCantPlay) {
    Add("song", Tone(1), {.ext = ".ogg"});
    EXPECT_FALSE(Play("unknown"));
    EXPECT_FALSE(Play("song"));
    EXPECT_TRUE(world.Logged("TryGetOrCreateAudioSourceItem Error! 找不到音频配置 unknown"));
    EXPECT_TRUE(world.Logged("只支持wav和mp3格式，否则ios内存爆炸 song .ogg"));
    Add("bell", Tone(1));
    // A sound at volume 0 is refused at once, unlike music, which waits for the volume.
    WebGLWebAudio::SetVolume(0, false);
    EXPECT_FALSE(Play("bell"));
    EXPECT_THAT(heard, IsEmpty());
    EXPECT_THROW(Add("bell", Tone(1)), std::invalid_argument);
}

TEST_F(WebGLWebAudioTest, MutedMusicBeginsWithTheVolume) {
    Add("village", Tone(1));
    WebGLWebAudio::SetVolume(0, true);
    WebGLWebAudio::PlayBgm("village");
    // Another volume than the music's must not start it.
    WebGLWebAudio::SetVolume(0.5f, false);
    Frames(3);
    EXPECT_THAT(Sources(), IsEmpty());
    WebGLWebAudio::StopBgm();  // it isn't wanted any more
    WebGLWebAudio::SetVolume(0.5f, true);
    EXPECT_THAT(Sources(), IsEmpty());
    WebGLWebAudio::SetVolume(0, true);
    WebGLWebAudio::PlayBgm("village");
    WebGLWebAudio::SetVolume(0.5f, true);
    // More than 3 seconds, so a sound of 1 second still plays only if it loops.
    Frames(200);
    ASSERT_EQ(Sources().size(), 1u);
    EXPECT_TRUE(Sources()[0]->IsPlaying());  // over and over
    EXPECT_FLOAT_EQ(Sources()[0]->Volume(), 0.5f);
    Sources()[0]->SetTime(0.9f);
    // The same music again begins from 0 on the source it has, without a second one beside it.
    WebGLWebAudio::PlayBgm("village");
    ASSERT_EQ(Sources().size(), 1u);
    EXPECT_EQ(Sources()[0]->Time(), 0);
}

TEST_F(WebGLWebAudioTest, MixerGroupsShiftTheVolume) {
    AddMixer("quiet", -0.4f);
    AddMixer("loud", 0.4f);
    Add("a", Tone(1), {.mixerGroup = "quiet"});
    Add("b", Tone(1), {.mixerGroup = "loud"});
    Add("c", Tone(1), {.mixerGroup = "unknown"});
    const struct {
        const char* path;
        float base, mixed;
    } cases[] = {{"a", 0.3f, 0},    {"a", 1, 0.6f}, {"b", 0.9f, 1.3f},
                 {"c", 0.9f, 0.9f}, {"c", -1, -1},  {"?", 2, 2}};
    // The group's value is added: 0.3 - 0.4 ends at 0 instead of below it, while 0.9 + 0.4 = 1.3
    // is not cut here. Without a known group the base comes back as it is, even -1 or 2.
    for (const auto& [path, base, mixed] : cases) {
        WebGLWebAudio::SetVolume(base, false);
        EXPECT_FLOAT_EQ(WebGLWebAudio::GetMixVolume(path, false), mixed) << path << " " << base;
    }
    WebGLWebAudio::SetVolume(0.9f, false);
    const auto sound = Play("b");
    // The source takes at most 1 of the 1.3. The next change starts from the base again: 0.1 + 0.4
    // = 0.5.
    EXPECT_EQ(sound->audioSource->Volume(), 1);
    WebGLWebAudio::SetVolume(0.1f, false);
    EXPECT_FLOAT_EQ(sound->audioSource->Volume(), 0.5f);
}

TEST_F(WebGLWebAudioTest, ClipsLeaveTheMemorySomeTimeAfterTheirLastUse) {
    const auto count = [] { return AudioClips::GetTotals().totalAudioClipCount; };
    Add("bell", Tone(1), {.isUnloadNow = true});
    Add("horn", Tone(1));
    const auto first = Play("bell", true), second = Play("bell", true), horn = Play("horn", true);
    Frames(2);
    EXPECT_EQ(count(), 2);
    WebGLWebAudio::StopAudioClip(first);
    WebGLWebAudio::StopAudioClip(horn);
    Frames(3, 1000);
    EXPECT_EQ(count(), 2);  // one is in use, the other small
    WebGLWebAudio::StopAudioClip(second);
    // A clip marked isUnloadNow stays for a short while after its last user: still there after 4
    // seconds, gone after 6.
    Frames(4, 1);
    EXPECT_EQ(count(), 2);
    Frames(2, 1);
    EXPECT_EQ(count(), 1);

    for (const char* path : {"long", "longer"})
        Add(path, std::string(Tone(0.1f)) + std::string(16 << 20, '\0'));
    // Each file is a little over 16 MiB, so the two together pass 32 MiB and idle clips have to
    // go.
    const auto a = Play("long", true), b = Play("longer", true);
    Frames(3);
    EXPECT_EQ(count(), 2);  // the horn had to go for them
    WebGLWebAudio::StopAudioClip(a);
    // An unmarked clip gets far longer even when memory is short: still there after 800 seconds,
    // gone after 1200.
    Frames(8, 100);
    EXPECT_EQ(count(), 2);
    Frames(4, 100);
    EXPECT_EQ(count(), 1);
    WebGLWebAudio::StopAudioClip(b);
    Frames(3, 1000);
    EXPECT_EQ(count(), 1);  // below 32 MiB it stays
}

TEST_F(WebGLWebAudioTest, CallbacksMayStartStopAndRestart) {
    Add("a", Tone(1));
    Add("b", Tone(1));
    std::vector<WebGLWebAudio::Sound> sounds;
    int ended = 0;
    for (int i = 0; i < 3; ++i)
        sounds.push_back(WebGLWebAudio::PlayAudioClip("a", true,
                                                      [&] {
                                                          ++ended;
                                                          // Stops all three from within the end of one, itself
                                                          // included. Each must still end just once, or the
                                                          // count would pass 3 or the calls never return.
                                                          for (const auto& sound : sounds)
                                                              WebGLWebAudio::StopAudioClip(sound);
                                                          Play("b");
                                                      },
                                                      {}));
    Frames(3);
    WebGLWebAudio::StopAudioClip(sounds[1]);
    EXPECT_EQ(ended, 3);
    // Every end started one "b", and the looping sounds are gone: three sources.
    EXPECT_EQ(Sources().size(), 3u);

    // This one comes last, so the other three have told their start when it restarts the game from
    // inside the player's update.
    WebGLWebAudio::PlayAudioClip("b", true, {}, [] {
        WebGLWebAudio::OnGameStop();
        WebGLWebAudio::Initialize();
    });
    Heard();
    Frames(3, 1);
    EXPECT_THAT(Sources(true), IsEmpty());
    EXPECT_THAT(heard, ElementsAre("b starts", "b starts", "b starts"));  // and none of them ends
    EXPECT_EQ(AudioClips::GetTotals().totalAudioClipCount, 0);
    EXPECT_FALSE(world.Logged("[exception]"));
}

TEST_F(WebGLWebAudioTest, OldHandleLeavesTheNextSoundAlone) {
    Add("a", Tone(1));
    const auto old = Play("a");
    Frames(5, 1);
    // The first sound is over and its source free to be used again; a stop or seek through the old
    // handle must not reach whoever has it now.
    const auto next = Play("a", true);
    WebGLWebAudio::StopAudioClip(old);
    old->Seek(0.5f);
    EXPECT_TRUE(next->audioSource->IsPlaying());
    EXPECT_EQ(next->audioSource->Time(), 0);
}

TEST_F(WebGLWebAudioTest, KeepsFiftyIdleSources) {
    Add("a", Tone(1));
    std::vector<WebGLWebAudio::Sound> sounds;
    for (int i = 0; i < 60; ++i) sounds.push_back(Play("a", true));
    for (const auto& sound : sounds) WebGLWebAudio::StopAudioClip(sound);
    // Ten of the sixty are too many and are gone after a frame.
    Frame();
    EXPECT_EQ(Sources(true).size(), 50u);
}

// Old scripts still ask for music in the frame of a restart, under a root that is about to go.
TEST_F(WebGLWebAudioTest, MusicOfAStoppedGameEndsWithItsRoot) {
    Add("village", Tone(1));
    WebGLWebAudio::OnGameStop();
    WebGLWebAudio::PlayBgm("village");
    // The root goes at the end of the frame, and the music's source with it; the player must then
    // drop that sound without touching the source.
    engine::Destroy(world.engine.Find("GameRoot"));
    Frame();
    engine::SceneObject::Create("GameRoot");
    WebGLWebAudio::Initialize();
    Frames(5);
    EXPECT_THAT(Sources(true), IsEmpty());
    EXPECT_FALSE(world.Logged("[exception]"));
}

}  // namespace
