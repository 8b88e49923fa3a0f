/*
 * Checks when an effect plays, fades out, ends, pauses and can be used again. The effect sits on a
 * parent object, while the particles, animator and animation it steers sit on a child. Run moves
 * the world on by half seconds and writes one letter for each, which a callback of the effect may
 * overwrite through the shared field said.
 */
#include "actors/EffectControl.h"

#include <gtest/gtest.h>

#include "actors/RegisterTypes.h"
#include "support/TestEngine.h"

using engine::SceneObject;
using Kestrel::EffectControl;

namespace {

class Effects : public testing::Test {
protected:
    Effects() {
        actors::RegisterTypes(world.engine.types);
        effect = object->AddComponent<EffectControl>();
        const auto part = SceneObject::Create("part", object);
        particles = part->AddComponent<engine::ParticleSystem>();
        animator = part->AddComponent<engine::Animator>();
        animation = part->AddComponent<engine::Animation>();
        animation->clip = engine::CreateAsset<engine::AnimationClip>("glow");
        animation->clip->loop = true;
        animation->playAutomatically = false;
        particles->Stop();
        part->SetActive(false);  // found all the same
        part->SetActive(true);
        world.Step();
    }
    // What goes on after each half second.
    std::string Run(int steps) {
        std::string heard;
        while (steps--) {
            // Sampled before the two steps, so the letter tells how the half second began. A
            // callback during the steps replaces it, and if two came, the later one would stay.
            said = particles->IsPlaying() ? 'p' : '.';
            world.Step(0.25f);
            world.Step(0.25f);
            heard += said;
        }
        return heard;
    }

    test::TestEngine world;
    engine::Ref<SceneObject> object = SceneObject::Create("effect");
    engine::Ref<EffectControl> effect;
    engine::Ref<engine::ParticleSystem> particles;
    engine::Ref<engine::Animator> animator;
    engine::Ref<engine::Animation> animation;
    char said = '.';
};

TEST_F(Effects, FadeOutAndEndInTheirOwnTime) {
    // With duration 2 and fadeout 1 at speed 1, the fade comes in the fourth half second, at 2 s,
    // and the end in the sixth, at 3 s. Speed 2 halves both to 1 s and 1.5 s. A delay of 1 holds
    // back the particles but not the fade, so it counts as part of the duration. Speed 0 and
    // looping reach neither.
    const struct {
        float speed, delay;
        bool looping;
        const char* heard;  // p: its particles play, f: it fades out, e: it has ended
    } cases[] = {
        {1, 0, false, ".ppf.e."}, {2, 0, false, ".fe....."},     {0.5f, 0, false, ".ppppppf...e"},
        {1, 1, false, "..pf.e."}, {0, 0, false, ".ppppppppppp"}, {1, 0, true, ".ppppppppppp"},
    };
    effect->duration = 2;
    effect->fadeout = 1;
    for (const auto& [speed, delay, looping, expected] : cases) {
        effect->Reset();
        particles->Stop();
        effect->delay = delay;
        effect->looping = looping;
        effect->SetPlaybackSpeed(speed);
        effect->WaitFadout([this] { said = 'f'; });
        effect->WaitFinsh([this] { said = 'e'; });
        effect->Play();
        std::string wanted = expected;
        EXPECT_EQ(Run(int(wanted.size())), wanted) << speed << " " << delay << " " << looping;
        EXPECT_EQ(particles->simulationSpeed, speed);
        EXPECT_EQ(animator->speed, speed);
        EXPECT_EQ(animation->GetState("glow")->speed, speed);
    }
}

TEST_F(Effects, RestWhilePausedAndTheirCallbackMayPlayThemAgain) {
    effect->duration = 1;
    effect->fadeout = 0;
    int ended = 0;
    // The callback clears the effect, sets its successor and plays again while it is itself being
    // called. The final 11 is 1 from the first end and 10 from the second, so each came once.
    effect->WaitFinsh([&] {
        ++ended;
        effect->Reset();
        effect->WaitFinsh([&] { ended += 10; });
        effect->Play();
    });
    effect->Play();
    Run(1);
    EXPECT_TRUE(animation->Playing());
    effect->Pause();
    EXPECT_TRUE(particles->IsPaused());
    EXPECT_EQ(animator->speed, 0);
    // These 2.5 s are longer than the duration of 1 s, yet they don't count: half a second before
    // the pause and half a second after it make up the end.
    Run(5);
    EXPECT_EQ(ended, 0);
    effect->Resume();
    EXPECT_EQ(animator->speed, 1);
    Run(1);
    EXPECT_EQ(ended, 1);
    EXPECT_FALSE(animator->IsEnabled());
    Run(1);
    EXPECT_TRUE(animator->IsEnabled());
    Run(3);
    EXPECT_EQ(ended, 11);
    EXPECT_TRUE(effect->IsStopped());
}

TEST_F(Effects, AreWholeForTheNextUserAlsoAfterAPause) {
    effect->Play();
    Run(1);
    effect->Pause();
    // Reset without Resume must also clear the pause, or the next Play would start with the
    // animator at speed 0.
    effect->Reset();
    effect->Play();
    Run(1);
    EXPECT_TRUE(particles->IsPlaying());
    EXPECT_EQ(animator->speed, 1);
}

}  // namespace
