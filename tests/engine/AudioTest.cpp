/*
 * Checks how ReadSound tells the length and channels of sound files, and how an AudioSource keeps
 * its position. The sounds are generated here, so the expected lengths follow from simple sums.
 * The source tests only move the test engine's clock and never step a frame, because playing state
 * and position are worked out from the time when asked.
 */
#include <gtest/gtest.h>

#include "content/Notes.h"
#include "engine/AudioSource.h"
#include "support/TestEngine.h"

using namespace engine;

namespace {

// Silent frames of an MPEG layer III stream, one channel of 44,100 samples a second.
content::Bytes SilentMp3(int frames) {
    content::Bytes file;
    for (int i = 0; i < frames; ++i) {
        file.insert(file.end(), {0xff, 0xfb, 0x90, 0xc0});
        // Each frame takes 417 bytes, the four above included; resize fills the rest with zeros.
        file.resize(file.size() + 417 - 4);
    }
    return file;
}

// Three notes of half a second make 1.5 s, and 50 frames of 1152 samples at 44,100 a second make
// about 1.31 s. Data that holds no sound, or isn't of the format asked for, gives no result.
TEST(ReadSound, TellsLengthAndChannels) {
    const auto mono = content::WriteNotes({440, 0, 220}, 0.5f), stereo = content::WriteNotes({440}, 1, 2),
               mp3 = SilentMp3(50);
    const struct {
        const char* what;
        content::Bytes file;
        SoundFormat format;
        float length;
        int channels;  // 0: refused
    } cases[] = {
        {"mono", mono, SoundFormat::Wav, 1.5f, 1},
        {"stereo", stereo, SoundFormat::Any, 1, 2},
        {"mp3", mp3, SoundFormat::Any, 50 * 1152 / 44100.0f, 1},
        {"mp3 as wav", mp3, SoundFormat::Wav, 0, 0},
        {"empty", {}, SoundFormat::Any, 0, 0},
        {"only a head", {mono.begin(), mono.begin() + 44}, SoundFormat::Wav, 0, 0},
        {"noise", content::Bytes(5000, 'x'), SoundFormat::Any, 0, 0},
    };
    for (const auto& [what, file, format, length, channels] : cases) {
        const auto sound = ReadSound(file, format);
        ASSERT_EQ(sound.has_value(), channels > 0) << what;
        if (!sound) continue;
        EXPECT_EQ(sound->channels, channels) << what;
        // The tolerance covers two MP3 frames, 2 * 1152 / 44100 = 0.052 s.
        EXPECT_NEAR(sound->length, length, 0.06f) << what;  // decoders differ in what they cut off
    }
}

struct AudioSourceTest : testing::Test {
    AudioSourceTest() {
        clip = CreateAsset<AudioClip>();
        // The clip has a length but no sound data, which is enough for the clock arithmetic.
        clip->length = 4;
        source = SceneObject::Create("source")->AddComponent<AudioSource>();
        source->SetClip(clip);
    }
    test::TestEngine world;
    Ref<AudioClip> clip;
    Ref<AudioSource> source;
};

// The delay ends at 2 s. At 6 s, four seconds at half speed have added 2 to the start at 1, giving
// 3. At 8 s the position reaches the clip's length of 4, so the source stops and returns to 0.
TEST_F(AudioSourceTest, FollowsTheClock) {
    source->SetTime(1);
    source->SetPitch(0.5f);
    source->PlayDelayed(2);
    world.now += 1;
    EXPECT_TRUE(source->IsPlaying());  // the delay runs
    EXPECT_EQ(source->Time(), 1);
    world.now += 5;
    EXPECT_EQ(source->Time(), 3);
    world.now += 2;
    EXPECT_FALSE(source->IsPlaying());
    EXPECT_EQ(source->Time(), 0);

    source->SetLoop(true);
    source->SetPitch(1);
    source->Play();
    world.now += 1001;
    // Looping wraps by the length: 1001 seconds into a clip of 4 leave 1.
    EXPECT_EQ(source->Time(), 1);
    source->SetTime(100);
    EXPECT_EQ(source->Time(), 0);  // around
}

TEST_F(AudioSourceTest, FallsSilentWithoutItsClipOrObject) {
    // The destroyed clip has to come last, since the loop sets the same clip again before each
    // case.
    const std::pair<const char*, std::function<void()>> ends[] = {
        {"other clip", [&] { source->SetClip(nullptr); }},
        {"inactive", [&] { source->Owner().SetActive(false); }},
        {"destroyed clip", [&] { DestroyImmediate(clip); }},
    };
    for (const auto& [what, end] : ends) {
        source->Owner().SetActive(true);
        source->SetClip(clip);
        source->Play();
        EXPECT_TRUE(source->IsPlaying()) << what;
        end();
        EXPECT_FALSE(source->IsPlaying()) << what;
        source->Owner().SetActive(true);
        // Only the deactivated source still has its clip, and it starts again by itself when its
        // object wakes.
        EXPECT_EQ(source->IsPlaying(), source->Clip() != nullptr) << what;  // as it wakes
        source->Stop();
    }
    // The clip is gone by now, so Play has no effect.
    source->Play();
    EXPECT_FALSE(source->IsPlaying());
}

}  // namespace
