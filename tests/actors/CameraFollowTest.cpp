/*
 * Checks a camera rig that keeps a set distance and angle to a hero, and the shake that can run on
 * top of it. Pinches, swipes and signals change where the rig wants to be, and frames take it
 * there, so the tests ask for something, let frames pass and compare the rig's offset from the
 * hero. The camera is a child of the rig, which lets a shake move the child while the follower
 * moves the parent.
 */
#include "actors/CameraFollow.h"

#include "actors/CameraShake.h"
#include "actors/GroundWorld.h"
#include "core/GameLayers.h"
#include "engine/Rotations.h"
#include "engine/SignalReceiver.h"

using engine::Vector3;
using test::ExpectNear;

class CameraFollowTest : public test::GroundWorld {
protected:
    CameraFollowTest() {
        hero = &engine::SceneObject::Create("hero")->Transform();
        hero->SetPosition({100, 0, 0});
        auto object = engine::SceneObject::Create("rig");
        camera = engine::SceneObject::Create("camera", object)->AddComponent<engine::Camera>();
        rig = CameraFollow::Bind(*object);
        rig->AllowRotation = rig->AllowXRotation = rig->AllowYRotation = true;
        rig->SetTarget(hero);
    }
    Vector3 FromHero() const { return rig->Transform().Position() - hero->Position(); }

    engine::Ref<engine::Transform> hero;
    engine::Ref<engine::Camera> camera;
    engine::Ref<CameraFollow> rig;
};

TEST_F(CameraFollowTest, KeepsItsDistanceAndAngles) {
    EXPECT_EQ(CameraFollow::Bind(rig->Owner()), rig);
    Frames(1);
    // A place 16 back along a view pitched by 36 and turned by 10. The fixture sets none of these
    // numbers; the rig starts with them.
    const Vector3 expected = engine::Euler({36, 10, 0}) * Vector3{0, 0, -16};
    ExpectNear(FromHero(), expected, 0.01f);
    hero->SetPosition({50, 3, 50});
    Frames(1);
    ExpectNear(FromHero(), expected, 0.01f);
    ExpectNear(rig->Transform().Forward(), engine::Normalized(expected) * -1);

    rig->ChangeAngle({20, 90});
    Frames(100);
    ExpectNear(FromHero(), engine::Euler({20, 90, 0}) * Vector3{0, 0, -16}, 0.05f);

    // The rig would hang at about 8.5: the hero's 3 and 16 * sin 20 = 5.5 above him. The water at
    // 20 lifts it to 1.5 above the surface.
    Floor(GameLayers::Water(), 20);
    Frames(1);
    EXPECT_NEAR(rig->Transform().Position().y, 21.5f, 1e-3f);
}

TEST_F(CameraFollowTest, SwingsBehindATargetThatWalksAway) {
    rig->OriginAngle = {20, 10};
    rig->AutoRotation = true;
    hero->SetForward({1, 0, 0});
    Frames(30 * 20, 1.0f / 30);
    const Vector3 view = engine::Normalized(rig->Transform().Forward());
    // At a pitch of 20 the level part of the view is cos 20 = 0.94, so 0.84 allows a heading about
    // 27 degrees off. The hero has been turned but not moved.
    EXPECT_GT(view.x, 0.84f);
    // The other side has to be asked for a while.
    hero->SetForward({0, 0, 1});
    const Vector3 before = FromHero();
    Frames(30, 1.0f / 30);
    ExpectNear(FromHero(), before, 0.1f);
    Frames(30 * 20, 1.0f / 30);
    EXPECT_GT(rig->Transform().Forward().z, 0.84f);
}

TEST_F(CameraFollowTest, PinchesTellBothDistancesAndLowSwipesZoom) {
    Frames(1);
    std::vector<float> told;
    rig->SetDistanceChangeCallback([&] { told.push_back(rig->Distance()); });
    rig->Pinch(-100);
    // The callback hears the distance before and after the limit: the pinch takes 16 to 19, then
    // the limit brings it back to 16.
    EXPECT_EQ(told, (std::vector{19.0f, 16.0f}));

    rig->ChangeAngle({15, 0});
    // At this low angle a swipe changes the distance instead: 100 takes 6 off the 16. Once the
    // distance is back at its limit, the next 20 go into the angle, at half a degree each, and 15
    // becomes 25.
    rig->Swipe(0, 100);
    EXPECT_NEAR(rig->Distance(), 10, 1e-3f);
    rig->Swipe(0, -200);
    EXPECT_EQ(rig->Distance(), 16);
    rig->Swipe(0, -20);  // as far as it gets: now it rises
    Frames(100);
    EXPECT_NEAR(engine::EulerAngles(rig->Transform().Rotation()).x, 25, 0.1f);

    // Without zoom it isn't caught at the bottom.
    rig->ChangeAngle({15, 0});
    rig->AllowZoom = false;
    rig->SetDistance(8);
    rig->Swipe(0, -20);
    Frames(100);
    EXPECT_NEAR(engine::EulerAngles(rig->Transform().Rotation()).x, 25, 0.1f);
}

TEST_F(CameraFollowTest, KeepsAFocalPointThatItIsGivenAgain) {
    auto focus = engine::SceneObject::Create("focus");
    rig->CreateFocalPoint(focus);
    // The second call must not destroy the object as the one being replaced. The rig does own what
    // it is given, and takes it along when it is destroyed itself.
    rig->CreateFocalPoint(focus);
    Frames(2);
    ASSERT_TRUE(focus);
    EXPECT_FALSE(world.engine.Find("CamerafocalPoint"));
    ExpectNear(focus->Transform().Position(), hero->Position());
    engine::Destroy(&rig->Owner());
    Frames(1);
    EXPECT_FALSE(focus);
}

TEST_F(CameraFollowTest, GoesOnInTheNextScene) {
    for (const auto& kept : {&rig->Owner(), &hero->Owner()}) world.engine.KeepOnSceneLoad(kept);
    world.folder.Write("packaged/scenes/empty.json", R"({"objects":[]})");
    world.engine.scenes = {"empty"};
    world.engine.LoadScene(0);
    Frames(2);
    hero->SetPosition({50, 0, 50});
    Frames(2);
    ExpectNear(FromHero(), engine::Euler({36, 10, 0}) * Vector3{0, 0, -16}, 0.01f);
}

TEST_F(CameraFollowTest, ACutSceneTakesTheCameraAndGivesItBack) {
    const auto signal = engine::CreateAsset<engine::SignalAsset>();
    const auto receiver = rig->Owner().AddComponent<engine::SignalReceiver>();
    receiver->reactions.push_back({.signal = signal, .listeners = {{rig, "OnAttachCameraSignal"}}});
    Frames(1);
    const Vector3 place = rig->Transform().Position();
    // The same signal does both: the first lets go of the camera, the second takes it back. In
    // between the rig stands still while the hero moves.
    receiver->Receive(signal);
    hero->SetPosition({50, 0, 50});
    Frames(2);
    ExpectNear(rig->Transform().Position(), place);
    receiver->Receive(signal);
    Frames(2);
    ExpectNear(FromHero(), engine::Euler({36, 10, 0}) * Vector3{0, 0, -16}, 0.01f);
}

TEST_F(CameraFollowTest, LeavesTheCameraFreeWhenItIsSwitchedOff) {
    rig->DOFieldOfView(30, 1);
    Frames(12);
    EXPECT_NEAR(camera->fieldOfView, 30, 1e-3f);
    rig->Owner().SetActive(false);
    ExpectNear(camera->Transform().Place(), {0, 0, -3});

    // A least distance of 20 is above the 16 that a pinch stops at, so no distance fits both and
    // the call throws.
    rig->MinDistance = 20;
    EXPECT_THROW(rig->SyncImmediateTransform(), std::invalid_argument);
}

TEST_F(CameraFollowTest, AShakeEndsWhereItBegan) {
    auto shake = camera->Owner().AddComponent<CameraShake>();
    int ended = 0;
    const Callback done = [&] { ++ended; };
    Frames(1);
    CameraShake::Shake(done);
    Frames(3, 0.02f);
    EXPECT_GT(camera->Transform().Place().Length(), 0.01f);
    Frames(15, 0.02f);
    EXPECT_EQ(ended, 1);
    EXPECT_EQ(camera->Transform().Place(), Vector3());
    EXPECT_EQ(camera->Transform().LocalRotation(), engine::Quaternion());

    // 1000 shakes don't run out during the test, so the endings come from being replaced, at once,
    // and from CancelShake, after its 0.5.
    CameraShake::Shake({.numberOfShakes = 1000}, done);
    CameraShake::Shake({.numberOfShakes = 1000}, done);
    EXPECT_EQ(ended, 2);  // the one that it replaced
    CameraShake::CancelShake(0.5f);
    Frames(4);
    EXPECT_EQ(ended, 2);
    Frames(2);
    EXPECT_EQ(ended, 3);
    engine::Destroy(shake);
    Frames(1);
    CameraShake::Shake(done);  // nobody waits for a camera that is gone
    EXPECT_EQ(ended, 4);
}

TEST_F(CameraFollowTest, AShakeIsSeenOnTheObjectThatFollows) {
    const auto object = engine::SceneObject::Create("another rig");
    object->AddComponent<CameraShake>();
    CameraFollow::Bind(*object)->SetTarget(hero);
    Frames(1);
    const Vector3 rest = object->Transform().Position();
    // Follower and shake move the same object here. The hero stands still, so a distance from
    // `rest` shows that following doesn't wipe out the shake.
    CameraShake::Shake({});
    Frames(3, 0.02f);
    EXPECT_GT((object->Transform().Position() - rest).Length(), 0.01f);
}
