/*
 * Checks how an AudioItem turns its variants into sounds: which one it picks, when it refuses, how
 * it fades, and what a group and the AudioManager do with the result. The choice and the source
 * come with item->Play(pool); the returned controller then starts, updates and ends that sound.
 * Most tests move the clock by hand, and Pass does so before it updates the controller, so that
 * the update sees the new time. The manager's test steps the whole engine instead.
 */
#include "audio/AudioItem.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "audio/AudioManager.h"
#include "audio/RegisterTypes.h"
#include "support/ScriptState.h"

using namespace Kestrel;
using engine::Ref;
using Mode = AudioItem::AudioPlayMode;

namespace {

struct AudioItemTest : testing::Test {
    AudioItemTest() {
        audio::RegisterTypes(world.engine.types);
        world.now = 10;
        const auto root = engine::SceneObject::Create("pool");
        pool = std::make_shared<AudioSourcePool>(&root->Transform(), &root->Transform());
        item = MakeItem(3);
    }

    // Variants "0", "1", … of 4 seconds.
    static Ref<AudioItem> MakeItem(int count, Mode mode = Mode::SequencePick) {
        auto made = engine::CreateAsset<AudioItem>("item");
        made->playMode = mode;
        for (int i = 0; i < count; ++i) {
            auto clip = engine::CreateAsset<engine::AudioClip>(std::to_string(i));
            clip->length = 4;
            made->subItems.push_back({.audioClip = clip, .weight = 1, .volume = 1, .pitch = 1});
        }
        return made;
    }
    // Looks at the active sources below the pool and takes the last one; null when there is none,
    // as after FinshAudio.
    Ref<engine::AudioSource> Source() {
        const auto sources = world.engine.Find("pool")->GetInChildren<engine::AudioSource>();
        return sources.empty() ? nullptr : sources.back();
    }
    // The variant that the item picks now; "-" for none.
    std::string Pick() {
        // item->Play alone makes the choice, so the controller needn't be started. Finishing it at
        // once takes its source off the active ones, and the next Pick can't read this one again.
        const auto controller = item->Play(pool);
        const auto source = Source();
        const std::string name = source ? source->Clip()->Name() : "-";
        if (source) controller->FinshAudio();
        return name;
    }
    std::string Picks(int count) {
        std::string all;
        while (count--) all += Pick();
        return all;
    }
    void Pass(IAudioController& controller, float seconds) {
        world.now += seconds;
        controller.Update();
    }

    test::TestEngine world;
    std::shared_ptr<AudioSourcePool> pool;
    Ref<AudioItem> item;
};

TEST_F(AudioItemTest, PicksByItsMode) {
    EXPECT_EQ(Picks(7), "0120120");
    item->playMode = Mode::ShufflePick;
    for (int round = 0; round < 20; ++round) {
        std::string picks = Picks(3);
        std::ranges::sort(picks);
        EXPECT_EQ(picks, "012");
    }
    item->playMode = Mode::RandomPick;
    const auto count = [](const std::string& picks, char variant) {
        return std::ranges::count(picks, variant);
    };
    // With no weight anywhere the variants are equally likely: 300 picks give about 100 each.
    for (const auto& subItem : {0, 1, 2}) item->subItems[size_t(subItem)].weight = 0;
    const std::string even = Picks(300);
    for (char variant : {'0', '1', '2'}) EXPECT_NEAR(double(count(even, variant)), 100, 40);
    // Weights 1, 0 and 3 add up to 4, so of 400 picks about 400 * 1 / 4 = 100 are "0" and none is
    // "1".
    item->subItems[0].weight = 1;
    item->subItems[2].weight = 3;
    const std::string weighed = Picks(400);
    EXPECT_EQ(count(weighed, '1'), 0);
    EXPECT_NEAR(double(count(weighed, '0')), 100, 40);
    item->playMode = Mode::ShuffleLoop;
    EXPECT_EQ(Pick(), "-");
}

TEST_F(AudioItemTest, ScriptsReadItsNameFromWhatPlaysIt) {
    auto state = std::make_unique<LuaState>();
    state->Start();
    state->Push(state->L, ScriptObject{{}, item->Play(pool)});
    lua_setglobal(state->L, "player");
    EXPECT_EQ(test::Eval(state->L, "return tostring(player)"), "item");
    // Lua still holds the controller when its item is gone; tostring must then give an empty text
    // instead of failing.
    engine::DestroyImmediate(item);
    EXPECT_EQ(test::Eval(state->L, "return tostring(player)"), "");
    state->Dispose();
}

TEST_F(AudioItemTest, RefusesWhatIsTooMuch) {
    // A granted Play puts one more object below the pool; a refused one leaves the count as it
    // was.
    const auto isRefused = [&] {
        const size_t before = world.engine.Find("pool")->Children().size();
        item->Play(pool);
        return world.engine.Find("pool")->Children().size() == before;
    };
    // The interval runs from the last sound granted: after one at 10, 10.2 is too early and 10.6
    // late enough, though the refused try was only 0.4 before.
    item->interval = 0.5f;
    EXPECT_FALSE(isRefused());
    world.now += 0.2;
    EXPECT_TRUE(isRefused());
    world.now += 0.4;
    EXPECT_FALSE(isRefused());
    item->interval = 0;
    // The two sounds granted above were not finished and fill maxCount, until Reset forgets them.
    item->maxCount = 2;
    EXPECT_TRUE(isRefused());
    item->Reset();
    EXPECT_FALSE(isRefused());
    EXPECT_THROW(item->Play(nullptr), std::invalid_argument);
    item->subItems.clear();
    EXPECT_TRUE(item->IsValid());
    EXPECT_TRUE(isRefused());
}

TEST_F(AudioItemTest, FullGroupLetsTheOneNearestItsEndGo) {
    item->audioGroup = engine::CreateAsset<AudioGroup>();
    item->audioGroup->maxCount = 1;
    const auto first = item->Play(pool);
    first->Play();
    EXPECT_FALSE(item->Play(pool)->IsPlaying());
    // Frees the group's single place; the next part has to begin with an empty group.
    first->FinshAudio();

    item->audioGroup->eliminationMode = AudioGroup::EliminationMode::StopByLeftTime;
    for (auto& subItem : item->subItems) subItem.fadeOutTime = 1;
    const auto second = item->Play(pool);
    second->Play();
    Pass(*second, 1);
    EXPECT_EQ(second->LeftTime(), 3);
    // The group is full, so the second sound has to stop; its fade-out of 1 second lets it overlap
    // with the third.
    const auto third = item->Play(pool);
    third->Play();
    EXPECT_TRUE(second->IsPlaying() && third->IsPlaying());  // it fades
    Pass(*second, 1);
    EXPECT_FALSE(second->IsPlaying());
    EXPECT_TRUE(third->IsPlaying());
}

TEST_F(AudioItemTest, FadesWhileItWaits) {
    auto& subItem = item->subItems[0];
    subItem.volume = 0.8f;
    subItem.fadeInTime = 2;
    subItem.fadeOutTime = 2;
    subItem.delay = 3;
    subItem.startAt = 1;
    const auto controller = item->Play(pool);
    controller->Play();
    // The fade-in runs from Play, not from the end of the delay: 0.8 * 0.5 / 2 = 0.2, then 0.8 *
    // 1.5 / 2 = 0.6, then the full 0.8.
    const std::pair<float, float> volumes[] = {{0.5f, 0.2f}, {1, 0.6f}, {1, 0.8f}, {1, 0.8f}};
    for (const auto& [seconds, volume] : volumes) {
        Pass(*controller, seconds);
        EXPECT_FLOAT_EQ(Source()->Volume(), volume);
    }
    // 3.5 seconds have passed, 3 of them as delay, and the clip began at 1: 1 + 0.5.
    EXPECT_EQ(Source()->Time(), 1.5f);
    controller->Stop();
    // 1.5 of the 2 seconds of fade-out leave a quarter: 0.8 * 0.25 = 0.2.
    Pass(*controller, 1.5f);
    EXPECT_FLOAT_EQ(Source()->Volume(), 0.2f);
    Pass(*controller, 0.5f);
    EXPECT_FALSE(controller->IsPlaying());
}

TEST_F(AudioItemTest, SequencePlaysInTurnUntilItIsStopped) {
    for (float fadeOut : {0.0f, 1.0f}) {
        item = MakeItem(3, Mode::SequenceLoop);
        for (auto& subItem : item->subItems) subItem.fadeOutTime = fadeOut;
        const auto controller = item->Play(pool);
        controller->Play();
        std::string heard = Source()->Clip()->Name();
        // 95 steps of 0.2 make 19 seconds. Variants of 4 seconds change at 4, 8, 12 and 16, so
        // five are heard; a fade-out must not bring the changes forward.
        for (int i = 0; i < 95; ++i) {
            Pass(*controller, 0.2f);
            if (const std::string now = Source()->Clip()->Name(); now != heard.substr(heard.size() - 1))
                heard += now;
        }
        EXPECT_EQ(heard, "01201") << fadeOut;
        controller->Stop();
        for (int i = 0; i < 6; ++i) Pass(*controller, 0.2f);
        EXPECT_FALSE(controller->IsPlaying());
        controller->FinshAudio();
        EXPECT_FALSE(Source());
    }
    item = MakeItem(1, Mode::SequenceLoop);
    item->Play(pool);
    // A single variant has no other to change to, so its source itself loops.
    EXPECT_TRUE(Source()->IsLoop());
}

TEST_F(AudioItemTest, ManagerPlaysToTheEnd) {
    const auto target = engine::SceneObject::Create("target");
    const auto there = AudioManager::Play(item, {1, 2, 3}),
               along = AudioManager::Play(item, &target->Transform());
    const auto playing = [&] {
        return world.engine.Find("AudioManager")->GetInChildren<engine::AudioSource>();
    };
    ASSERT_EQ(playing().size(), 2u);
    EXPECT_EQ(playing()[0]->Transform().Position(), engine::Vector3(1, 2, 3));
    // The second sound was given a transform instead of a place and has to follow it.
    target->Transform().SetPosition({7, 0, 0});
    world.Step(1);
    EXPECT_EQ(playing()[1]->Transform().Position(), engine::Vector3(7, 0, 0));
    AudioManager::StopAll();
    world.Step();
    EXPECT_TRUE(playing().empty());
    AudioManager::Play(item);
    world.Step(5);
    EXPECT_TRUE(playing().empty());
    EXPECT_FALSE(AudioManager::Play(nullptr)->IsPlaying());
    EXPECT_TRUE(world.Logged("Assertion failed"));
}

}  // namespace
