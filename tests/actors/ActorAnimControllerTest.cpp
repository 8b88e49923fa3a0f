/*
 * Exercises how an actor gets its animation clips from the server and what happens to it
 * meanwhile. A request names clips, the setting maps those names to an archive and an asset, and
 * the pools load them; the actor can stay hidden until they are here or the wait has run out, and
 * then the callback is told. Culling modes of the animator and clips asked for by entering a state
 * are checked with the same fixture. Time passes through the frames a test runs, so the order of
 * calls and frames decides the results.
 */
#include "actors/ActorAnimController.h"

#include "actors/ActorWorld.h"

using namespace QelEngine::WebGL;
using engine::AnimatorCulling;
using engine::Ref;

namespace {

class ActorClips : public test::ActorWorld {
protected:
    ActorClips() {
        AddMany("clips", "Engine.AnimationClip", 2);
        AddMany("lost", "Engine.AnimationClip", 1);
        Publish();
        setting->sourceController = engine::CreateAsset<engine::AnimatorOverrideController>();
        // The archive of the third entry is never added, so its clip can't be had.
        for (auto [archive, clip] : {std::pair("clips", "0"), {"clips", "1"}, {"nowhere", "missing"}})
            setting->overrideClipItems.push_back(
                {engine::CreateAsset<engine::AnimationClip>(clip), archive, clip, 3});
        hero = MakeShownHero();
        // The object is inactive while it is put together, so the controller has its animator and
        // setting before it is switched on.
        hero->Owner().SetActive(false);
        animator = hero->Owner().AddComponent<engine::Animator>();
        animator->cullingMode = AnimatorCulling::CullUpdateTransforms;
        controller = hero->Owner().AddComponent<ActorAnimController>();
        controller->SetAnimator(animator);
        controller->SetSetting(setting);
        hero->Owner().SetActive(true);
    }

    Ref<ActorAnimControllerSetting> setting = engine::CreateAsset<ActorAnimControllerSetting>("monk");
    Ref<ActorRender> hero;
    Ref<engine::Animator> animator;
    Ref<ActorAnimController> controller;
};

TEST_F(ActorClips, AreHereBeforeTheyArePlayed) {
    std::string told;
    // The next request replaces this one before a frame has passed, and "replaced" is never told.
    hero->PreActiveAnimationClip("0", true, Callback([&] { told += "replaced"; }));
    // Names are separated by commas; an unknown and an empty one don't hold up the callback.
    hero->PreActiveAnimationClip("0,unknown,,1", true, Callback([&] {
                                     EXPECT_TRUE(controller->IsActiveClipsAllLoaded());
                                     told += "first ";
                                     hero->PreActiveAnimationClip("missing", false,
                                                                  Callback([&] { told += "second "; }));
                                 }));
    Frame();
    EXPECT_FALSE(IsShown(hero));
    ASSERT_TRUE(Soon([&] { return told.starts_with("first "); }));
    EXPECT_TRUE(Soon([&] { return IsShown(hero); }));
    Frames(60, 0.5f);
    EXPECT_EQ(told, "first second ");  // it can't be had, but nobody is left waiting
    // Clip 1 is loaded by now, so the callback runs within the call, without a frame.
    hero->PreActiveAnimationClip("1", true, Callback([&] { told += "at once"; }));
    EXPECT_EQ(told, "first second at once");

    // A main role keeps its clips active when it is switched off. After it has ceased to be one,
    // going on and off again gives them up.
    hero->SetIsMainRole(true);
    hero->Owner().SetActive(false);
    EXPECT_TRUE(setting->IsActiveClip(setting->overrideClipItems[1].clip));
    hero->SetIsMainRole(false);
    for (bool isActive : {true, false}) hero->Owner().SetActive(isActive);
    EXPECT_FALSE(setting->IsActiveClip(setting->overrideClipItems[1].clip));
    ExpectUnused<AnimationClipPools>("clips", "1");
}

// The pool goes on trying; the actor doesn't stay hidden for that.
TEST_F(ActorClips, ThatTheServerHasLostHideNobodyForLong) {
    Replace("lost", {.status = 404});
    const auto lost = engine::CreateAsset<ActorAnimControllerSetting>("lost");
    lost->sourceController = setting->sourceController;
    lost->overrideClipItems = {{engine::CreateAsset<engine::AnimationClip>("stand"), "lost", "0", 3}};
    controller->SetSetting(lost);
    int told = 0;
    controller->PreActiveClip("stand", true, Callback([&] { ++told; }));
    Frames(5 * 60);
    EXPECT_EQ(told, 0);
    EXPECT_FALSE(IsShown(hero));
    // That makes 11 s in all: after 5 s the actor was still hidden and nobody was told.
    Frames(6 * 60);
    EXPECT_EQ(told, 1);
    EXPECT_TRUE(IsShown(hero));
    // Once the wait has run out, asking again is answered within the call.
    controller->PreActiveClip("stand", true, Callback([&] { ++told; }));
    EXPECT_EQ(told, 2);

    // The published bytes are still in files and become the server's answer again; the 900 frames
    // of 0.1 s below give the pool 90 s to try.
    const auto& found = files[FileOf("lost")];
    Replace("lost", {.body = {found.begin(), found.end()}});
    Frames(90 * 10, 0.1f);
    EXPECT_TRUE(lost->IsActiveClip(lost->overrideClipItems[0].clip));
}

TEST_F(ActorClips, RestOutOfSight) {
    // The steps add up: culling completely wins over a script's wish, the UI wins over a missing
    // camera, and disabling brings back the authored mode.
    const struct {
        const char* what;
        std::function<void()> act;
        AnimatorCulling mode;
    } steps[] = {
        {"as authored", [] {}, AnimatorCulling::CullUpdateTransforms},
        {"for a script", [&] { hero->SetAnimatorIsAlwaysAnimate(true); }, AnimatorCulling::AlwaysAnimate},
        {"skeleton", [&] { controller->SetAnimatorIsCullComplete(true); }, AnimatorCulling::CullCompletely},
        {"no camera", [&] { controller->Clear(), camera->SetEnabled(false); },
         AnimatorCulling::CullCompletely},
        {"in the UI", [&] { controller->SetIsInUI(true); }, AnimatorCulling::AlwaysAnimate},
        {"disabled", [&] { hero->Owner().SetActive(false); }, AnimatorCulling::CullUpdateTransforms}};
    for (const auto& [what, act, mode] : steps) {
        act();
        Frames(2);
        EXPECT_EQ(animator->cullingMode, mode) << what;
    }
}

TEST_F(ActorClips, AreThoseOfTheStatesThatAreEntered) {
    const auto states = engine::CreateAsset<engine::AnimatorController>("states");
    engine::AnimatorState state;
    state.name = "stand";
    state.clip = setting->overrideClipItems[0].clip;
    // Nobody asks for the clip by name here; entering the state does. The state must be filled
    // before the layer takes its copy.
    state.behaviours.push_back(engine::CreateAsset<ActorAnimStateMachineBehaviour>());
    states->layers = {{"body", 1, {state}}};
    states->OnEnable();
    setting->sourceController->controller = states;
    animator->SetController(setting->sourceController);
    ASSERT_TRUE(Soon([&] { return setting->IsActiveClip(state.clip); }));
    EXPECT_EQ(animator->CurrentClips(0).at(0), AnimationClipPools::Detection("clips", "0"));
    EXPECT_TRUE(Soon([&] { return IsShown(hero); }));
}

}  // namespace
