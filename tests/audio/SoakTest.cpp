// Sounds under a game that does everything at once: plays, stops, seeks, changes volumes and restarts at
// random, on a server that fails. A short run by default; a long one, or another, with SOAK_FRAMES and
// SOAK_SEED in the environment.
#include <iostream>
#include <random>

#include "audio/AudioWorld.h"
#include "support/Soak.h"

using namespace QelEngine::WebGL;

namespace {

// A multiple of 4, since every fourth clip is one that may stay in memory.
constexpr int ClipCount = 20;

// Run lets Act do random things frame after frame and has LetGo bring all to rest every 1000
// frames, when leaks can be told from sounds in use. The callbacks act too, so plays, stops and
// restarts also happen from within the player's own calls.
class AudioSoak : public test::AudioWorld {
protected:
    AudioSoak() {
        for (int i = 0; i < ClipCount; ++i) {
            files.push_back(Tone(0.1f * float(i + 1)));
            // Clips 0, 4, 8, 12 and 16 may stay when idle; these five are the ClipCount / 4 that
            // LetGo allows.
            Add(Path(i), files.back(), {.isUnloadNow = i % 4 != 0});
        }
    }

    void Run(int frames) {
        size_t heapAtFirst = 0;
        for (int frame = 0; frame < frames && !HasFailure(); ++frame) {
            for (int actions = Any(5); actions > 0; --actions) Act();
            // One frame in fifty on average is a jump of 0 to 19 whole seconds, which lets ends
            // and timeouts fall together.
            Frame(Any(50) ? 1.0f / 60 : float(Any(20)));
            for (const std::string& line : world.log)
                EXPECT_TRUE(line.find("BigBug") == line.npos && !line.starts_with("[exception]")) << line;
            // Each line is checked once, and a growing log would spoil the measure of the heap.
            world.log.clear();
            if (frame % 1000 != 999) continue;
            LetGo();
            server.ForgetCalls();
            const size_t now = test::HeapInUse();
            // The first rest gives the measure, when the pools have filled; the later ones may
            // exceed it by 400 KiB.
            if (!heapAtFirst) heapAtFirst = now;
            // The server's threads hold a little more at times; sounds that stayed would take far more.
            EXPECT_LT(now, heapAtFirst + (400 << 10)) << "frame " << frame;
        }
    }

private:
    static std::string Path(int index) { return "s" + std::to_string(index); }
    // From 0 to count - 1; count must be above 0. The same seed gives the same numbers.
    int Any(int count) { return int(random() % uint32_t(count)); }
    WebGLWebAudio::Sound& AnySound() { return sounds[size_t(Any(int(std::size(sounds))))]; }

    void Act() {
        // While LetGo waits, sounds still end, and their callbacks must not start new ones.
        if (isLeaving) return;
        switch (Any(10)) {
            case 0:
                // The slot may be empty or hold a sound that ended long ago; both must do no harm.
                return WebGLWebAudio::StopAudioClip(AnySound());
            case 1:
                return WebGLWebAudio::PlayBgm(Path(Any(ClipCount)));
            case 2:
                return WebGLWebAudio::StopBgm();
            case 3:
                return WebGLWebAudio::SetVolume(float(Any(4)) / 3, Any(2));
            case 4:
                if (const auto sound = AnySound()) sound->Seek(float(Any(3)));
                return;
            case 5:
                return ChangeServer();
            case 6:
                if (!Any(100)) Restart();
                return;
            default:
                Play();
        }
    }
    void Play() {
        // Counted before the call, as a callback may already run inside it. A refused sound has no
        // end to come, so it is taken off again below.
        ++waiting;
        const auto sound = WebGLWebAudio::PlayAudioClip(
            Path(Any(ClipCount)), !Any(4),
            [this, started = run] {
                // A callback from before a restart would carry an older number.
                EXPECT_EQ(started, run);
                --waiting;
                if (!Any(3)) Act();
            },
            [this, started = run] {
                EXPECT_EQ(started, run);
                if (!Any(10)) Act();
            });
        if (!sound) --waiting;
        // The sound that was in this slot plays on without a handle; if it loops, only LetGo or a
        // restart ends it.
        AnySound() = sound;
    }
    void ChangeServer() {
        // Lets go the replies that are still withheld, before others may be.
        server.Release();
        const int index = Any(ClipCount);
        const std::string &file = files[size_t(index)], name = FileOf(Path(index));
        const test::HttpReply replies[] = {{.body = file},
                                           {.status = 503},
                                           {.body = std::string(file.size(), 'x')},
                                           {.body = file, .withholdAfter = 5},
                                           {.body = file, .cutAfter = 5}};
        server.On("/game/" + name, replies[Any(5)]);
        // Without the stored file the next load has to ask the server again.
        std::filesystem::remove(world.folder.path / "persistent" / name);
    }
    void Restart() {
        // Raised before the stop, so that an end callback which the stop itself called would be
        // noticed.
        ++run;
        waiting = 0;
        WebGLWebAudio::OnGameStop();
        EXPECT_TRUE(Sources(true).empty());
        EXPECT_EQ(AudioClips::GetTotals().totalAudioClipCount, 0);
        WebGLWebAudio::Initialize();
    }

    // Nothing plays any more; whose clip still counted as used would stay.
    void LetGo() {
        isLeaving = true;
        server.Release();
        WebGLWebAudio::SetVolume(1, true);  // no music waits for it any more
        WebGLWebAudio::StopBgm();
        for (const auto& source : Sources()) source->SetLoop(false);
        // 2000 seconds, enough for the last tries to fail, the sounds to end and the idle clips to
        // be unloaded.
        Frames(200, 10);
        EXPECT_EQ(waiting, 0);
        EXPECT_TRUE(Sources().empty());
        EXPECT_LE(Sources(true).size(), 50u);
        EXPECT_LE(AudioClips::GetTotals().totalAudioClipCount, ClipCount / 4);
        isLeaving = false;
    }

    std::mt19937 random{uint32_t(test::FromEnvironment("SOAK_SEED", 1))};
    WebGLWebAudio::Sound sounds[10];
    std::vector<std::string> files;
    bool isLeaving = false;
    int run = 0;
    int waiting = 0;  // end callbacks to come
};

TEST_F(AudioSoak, LeavesNothingBehind) { Run(test::FromEnvironment("SOAK_FRAMES", 4000)); }

}  // namespace
