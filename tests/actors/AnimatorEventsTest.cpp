/*
 * Steps an animator with the states "stand" and "dance" by 0.3 a frame and writes down the named
 * events that its state behaviours send. The fixture builds the controller but leaves it to the
 * tests to hand it over, so listeners and parameter groups can be in place before it. Events pass
 * from the behaviour assets to the listeners, which add to one string. The last test follows
 * parameter values instead, through a missing controller and through the object being switched
 * off.
 */
#include "actors/AnimatorEvents.h"

#include <gtest/gtest.h>

#include "actors/RegisterTypes.h"
#include "engine/SceneObject.h"
#include "support/TestEngine.h"

using namespace Kestrel;
using engine::AnimatorParameterType;
using engine::Ref;
using engine::SceneObject;

namespace {

class AnimatorEvents : public testing::Test {
protected:
    AnimatorEvents() {
        actors::RegisterTypes(world.engine.types);
        const auto clip = engine::CreateAsset<engine::AnimationClip>("dance");
        clip->loop = true;
        const auto actions = engine::CreateAsset<AnimatorStateBehaviour>();
        actions->enterActions = {{"enter", "dance"}};
        actions->exitActions = {{"exit", "dance"}};
        const auto timeline = engine::CreateAsset<AnimatorTimelineBehaviour>();
        // An entry pairs a point in the clip's course with a name and a parameter. Listeners join
        // the last two, so "late" with "x" is heard as "latex".
        timeline->timelineEvents = {{0, {"begin", ""}}, {0.95f, {"late", "x"}}};
        const auto resets = engine::CreateAsset<AnimatorResetBehaviour>();
        resets->exitResets = {"jump"};
        controller = engine::CreateAsset<engine::AnimatorController>("controller");
        controller->parameters = {{"status", AnimatorParameterType::Int},
                                  {"speed", AnimatorParameterType::Float},
                                  {"jump", AnimatorParameterType::Trigger}};
        controller->layers.resize(1);
        controller->layers[0].states.resize(2);
        controller->layers[0].states[0].name = "stand";
        controller->layers[0].states[1].name = "dance";
        controller->layers[0].states[1].clip = clip;
        controller->layers[0].states[1].behaviours = {actions, timeline, resets};
        controller->OnEnable();
        animator = actor->AddComponent<engine::Animator>();
    }
    void Listen(const std::string& name) {
        // `name` is copied into the listener, because the string that Listen was given may end
        // with the call.
        AnimatorExtensions::ListenEvent(
            *animator, name,
            [this, name](const std::string& param, const PackageObject&) { heard += name + param + " "; });
    }
    std::string Run(int frames) {
        heard.clear();
        while (frames--) world.Step(0.3f);
        return heard;
    }

    test::TestEngine world;
    Ref<engine::AnimatorController> controller;
    Ref<SceneObject> actor = SceneObject::Create("actor");
    Ref<engine::Animator> animator;
    std::string heard;
};

TEST_F(AnimatorEvents, ComeOnceARoundAlsoWhenAFrameLeapsOverThem) {
    for (const char* name : {"enter", "exit", "begin", "late"}) Listen(name);
    int waited = 0;
    AnimatorExtensions::WaitEvent(*animator, "begin", [&](auto&, auto&) { ++waited; });
    animator->SetController(controller);
    EXPECT_EQ(AnimatorExtensions::GetAnimationClip(*animator, "dance")->Name(), "dance");
    EXPECT_FALSE(AnimatorExtensions::GetAnimationClip(*animator, "sing"));
    Run(1);
    animator->Play("dance");
    EXPECT_EQ(Run(1), "enterdance ");
    EXPECT_EQ(Run(1), "begin ");
    EXPECT_EQ(Run(2), "");              // 0.9
    // From 0.9 to 1.2 the frame passes both 0.95 and the start of the second round. They are told
    // in the order of the list, not of time, so "begin" comes first.
    EXPECT_EQ(Run(1), "begin latex ");  // 1.2
    EXPECT_EQ(Run(2), "");              // 1.8
    EXPECT_EQ(Run(1), "begin latex ");  // 2.1
    animator->SetTrigger("jump");
    animator->Play("stand");
    EXPECT_EQ(Run(1), "exitdance ");
    // "begin" was heard three times by then, but a WaitEvent callback is used up by the first.
    EXPECT_EQ(waited, 1);
}

TEST_F(AnimatorEvents, ComeOnceInAStateThatEnds) {
    controller->layers[0].states[1].clip->loop = false;
    const auto timeline =
        engine::Cast<AnimatorTimelineBehaviour>(controller->layers[0].states[1].behaviours[1]);
    timeline->timelineEvents.push_back({1, {"end", ""}});
    for (const char* name : {"begin", "late", "end"}) Listen(name);
    animator->SetController(controller);
    Run(1);
    animator->Play("dance");
    // Ten steps go well past the end of the clip, and without a loop nothing comes round again.
    EXPECT_EQ(Run(10), "begin latex end ");
}

TEST_F(AnimatorEvents, ParametersWaitForTheAnimatorAndOutliveItsDisabling) {
    const auto group = actor->AddComponent<AnimatorParameterGroup>();
    group->animator = animator;
    group->parameters = {{"status", engine::NameHash("status"), AnimatorParameterType::Int, false, 3},
                         {"speed", engine::NameHash("speed"), AnimatorParameterType::Float, false, 0, 1.5f}};
    const auto keeper = actor->AddComponent<PreserveAnimatorOnDisable>();
    Run(2);
    actor->SetActive(false);  // still without a controller
    actor->SetActive(true);
    Run(1);
    animator->SetController(controller);
    // The group hasn't written to the new controller yet; its 3 arrives with the next step.
    EXPECT_EQ(animator->GetInteger("status"), 0);
    Run(1);
    EXPECT_EQ(animator->GetInteger("status"), 3);
    animator->Play("dance");
    Run(2);
    actor->SetActive(false);
    actor->SetActive(true);
    // Read before any step, so the value was kept through the switch and not written anew by the
    // group.
    EXPECT_EQ(animator->GetFloat("speed"), 1.5f);
    Run(1);
    EXPECT_EQ(animator->GetInteger("status"), 3);
    EXPECT_EQ(animator->CurrentState(0).shortNameHash, engine::NameHash("dance"));

    // Destroy takes hold by the next step, hence the Run before the switch. Without the keeper the
    // 3 is lost.
    engine::Destroy(keeper);
    Run(1);
    actor->SetActive(false);
    actor->SetActive(true);
    EXPECT_EQ(animator->GetInteger("status"), 0);
}

}  // namespace
