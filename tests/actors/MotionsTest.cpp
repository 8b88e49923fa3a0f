// What spins, moves, turns and fits its object.
#include "actors/Motions.h"

#include <gtest/gtest.h>

#include "actors/FootprintMesh.h"
#include "actors/RegisterTypes.h"
#include "actors/ScreenFitting.h"
#include "engine/Graphics.h"
#include "support/TestEngine.h"

using engine::Vector3;

class Motions : public ::testing::Test {
protected:
    Motions() {
        actors::RegisterTypes(engine.engine.types);
        engine.Step();  // the first frame takes no time
    }

    template <class T>
    engine::Ref<T> Add() {
        // Every call makes an object of its own; a test that wants two components on one object
        // goes through Owner().
        return engine::SceneObject::Create("thing")->AddComponent<T>();
    }
    void Frames(int count, float seconds) {
        while (count--) engine.Step(seconds);
    }

    test::TestEngine engine;
};

static void ExpectNear(Vector3 a, Vector3 b) {
    EXPECT_LT((a - b).Length(), 1e-3f) << a.x << " " << a.y << " " << a.z;
}

TEST_F(Motions, AMoveEndsOnceAndItsCallbackMayBeginTheNext) {
    auto thing = Add<CurveMove>();
    int ended = 0;
    // Towards lower places the way is as long, but leads up.
    thing->MoveTo({-2, 0, 0}, 1, [&] {
        if (++ended == 1) thing->Move({0, 4, 0}, 1, {});
    });
    Frames(2, 0.25f);
    // Half of the second is over, so half of the two units is done, and the scale stands at one
    // half as well.
    ExpectNear(thing->Transform().Place(), {1, 0, 0});
    ExpectNear(thing->Transform().LocalScale(), {0.5f, 0.5f, 0.5f});
    Frames(2, 0.25f);
    EXPECT_EQ(ended, 1);
    EXPECT_TRUE(thing->IsMoveing());
    Frames(8, 0.25f);
    // Move counts from where the first way ended: {2, 0, 0} and {0, 4, 0} make {2, 4, 0}. The
    // second way has no callback, so ended stays at 1.
    ExpectNear(thing->Transform().Place(), {2, 4, 0});
    EXPECT_FALSE(thing->IsMoveing());
    EXPECT_EQ(ended, 1);
}

TEST_F(Motions, ADelayedAnimatorBeginsAfterThatManyFixedSteps) {
    auto animator = Add<engine::Animator>();
    animator->Owner().AddComponent<DelayAnimator>();
    // 249 frames of a thirtieth of a second are 8.3 s. The animator must still be off after them,
    // and the 250th frame switches it on.
    Frames(249, 1.0f / 30);
    EXPECT_FALSE(animator->IsEnabled());
    Frames(1, 1.0f / 30);
    EXPECT_TRUE(animator->IsEnabled());
}

TEST_F(Motions, AFollowerArrivesAndSaysSoInEveryFrame) {
    auto target = engine::SceneObject::Create("target");
    target->Transform().SetPosition({3, 0, 0});
    auto follower = Add<FollowTarget>();
    // A curve with a single key has the same value everywhere, here 1, so neither speed nor jump
    // changes along the way.
    follower->speedCurve = engine::AnimationCurve({{0, 1, 0, 0}});
    follower->jumpCurve = engine::AnimationCurve({{0, 1, 0, 0}});
    int arrived = 0;
    follower->Follow(&target->Transform(), [&] { ++arrived; });
    Frames(1, 0.5f);
    // The jump curve lifts the follower by 1 while it is under way. On arrival the lift is gone,
    // and it stands exactly on the target.
    EXPECT_NEAR(follower->Transform().Position().y, 1, 1e-3f);
    EXPECT_EQ(arrived, 0);
    Frames(12, 0.5f);
    ExpectNear(follower->Transform().Position(), {3, 0, 0});
    // The callback keeps coming after the arrival, so whoever passes one must bear being called
    // again.
    EXPECT_GE(arrived, 2);
}

TEST_F(Motions, AnUprightBillboardNeverTilts) {
    auto camera = Add<engine::Camera>();
    // The camera looks down at 45 degrees. The upright board drops that tilt and faces {0, 0, -1},
    // while the other axis below takes the exact opposite of the camera's view.
    camera->Transform().SetForward({0, -1, 1});
    auto board = Add<qyv::Billboard>();
    board->cam = camera;
    Frames(1, 0.1f);
    ExpectNear(board->Transform().Forward(), {0, 0, -1});
    board->axis = qyv::Billboard::Axis::billboard;
    Frames(1, 0.1f);
    ExpectNear(board->Transform().Forward(), engine::Normalized({0, 1, -1}));
}

// Notes where a thing faces while each camera draws.
struct Watcher : engine::RenderPipelineAsset {
    TYPED(Watcher, engine::RenderPipelineAsset, "Test.Watcher")
    struct Pipeline : engine::RenderPipeline {
        // A plain pointer that doesn't keep the asset alive. The test holds the asset in a Ref and
        // takes the pipeline off before that Ref goes.
        Watcher* watcher;
        void Render(engine::RenderContext& context,
                    const std::vector<engine::Ref<engine::Camera>>& cameras) override {
            // Emptied for each render, so the list describes the latest one and its size is the
            // number of cameras in it.
            watcher->forwards.clear();
            for (const auto& camera : cameras) {
                // The board turns to a camera when that camera is set up, so its direction must be
                // read after this call and before the next camera's.
                context.SetupCameraProperties(*camera);
                watcher->forwards.push_back(watcher->thing->Forward());
            }
        }
    };
    std::unique_ptr<engine::RenderPipeline> CreatePipeline() override {
        auto pipeline = std::make_unique<Pipeline>();
        pipeline->watcher = this;
        return pipeline;
    }
    engine::Ref<engine::Transform> thing;
    std::vector<Vector3> forwards;
};

TEST_F(Motions, ABillboardFacesEachCameraThatDrawsIt) {
    engine.engine.types.Add<Watcher>();
    auto board = Add<engine::SpriteRenderer>();
    board->Owner().AddComponent<qyv::Billboard>();
    for (float x : {-10.0f, 10.0f}) {
        auto camera = Add<engine::Camera>();
        camera->Transform().SetPosition({x, 0, 0});
        // Both cameras look at the origin, where the board stands. The one at x = -10 should see
        // it face {-1, 0, 0}, the other {1, 0, 0}.
        camera->Transform().LookAt({});
    }
    const auto watcher = engine::CreateAsset<Watcher>();
    watcher->thing = &board->Transform();
    engine.engine.graphics->SetPipelineAsset(watcher);
    Frames(1, 0.1f);
    ASSERT_EQ(watcher->forwards.size(), 2u);
    ExpectNear(watcher->forwards[0], {-1, 0, 0});
    ExpectNear(watcher->forwards[1], {1, 0, 0});
    engine.engine.graphics->SetPipelineAsset(nullptr);
}

TEST_F(Motions, WhatSpinsForAWeekKeepsItsSize) {
    auto thing = Add<SelfRotate>();
    // Each turn multiplies rounded numbers, and a million of them would let the rotation drift
    // from unit length if nothing corrected it.
    for (int i = 0; i < 1'000'000; ++i) thing->Transform().Rotate({1, 2, 3});
    EXPECT_NEAR(thing->Transform().Forward().Length(), 1, 1e-5f);
}

TEST_F(Motions, ABackdropFillsAWiderScreen) {
    engine.engine.device.screenWidth = 2400;
    engine.engine.device.screenHeight = 1080;
    auto camera = Add<engine::Camera>();
    auto picture = engine::SceneObject::Create("backdrop", &camera->Owner());
    // Kept inactive until RawSize is set, so that the component starts its work with the right
    // size.
    picture->SetActive(false);
    picture->AddComponent<ScreenAdaptive>()->RawSize = {1920, 1080};
    picture->SetActive(true);
    Frames(1, 0.1f);
    // 2400 / 1920 is 1.25 in width, and 1080 / 1080 is 1 in height.
    ExpectNear(picture->Transform().LocalScale(), {1.25f, 1, 1});
}

TEST_F(Motions, ANewPrintReplacesTheOldestAlsoWithFewerSlots) {
    auto ground = engine::SceneObject::Create("ground");
    auto filter = ground->AddComponent<engine::MeshFilter>();
    auto prints = ground->AddComponent<Kestrel::FootprintMesh>();
    const auto kind = engine::CreateAsset<Kestrel::Footprint>();
    auto print = [&](float x) { prints->AddFootprint({x, 0, 0}, {0, 0, 1}, {1, 0, 0}, *kind); };
    print(0);  // nowhere to stand yet
    prints->Initialize(3, nullptr);
    const double start = engine.engine.time.scaled;
    // The scene began ten seconds ago by this clock. The 15 in uv2 below is measured from there,
    // five seconds beyond now.
    engine.engine.time.sceneStart = start - 10;
    for (float x : {0.f, 1.f, 2.f, 3.f}) print(x);
    // Read again after the second Initialize, so that call has to refill this mesh and not replace
    // it.
    const engine::Mesh& mesh = *filter->SharedMesh();
    ASSERT_EQ(mesh.vertices.size(), 12u);
    // Three slots of four vertices make twelve. The fourth print, at x = 3, has taken the first
    // slot, whose corner lies 0.075 to the side: 2.925.
    ExpectNear(mesh.vertices[0], {2.925f, 0.02f, 0.25f});
    EXPECT_EQ(mesh.uv2[0], (engine::Vector2{15, 1}));
    // Four prints have moved the place for the next one on. With a single slot left it must still
    // fall inside, and the mesh shrinks to four vertices.
    prints->Initialize(1, nullptr);
    print(5);
    ASSERT_EQ(mesh.vertices.size(), 4u);
    EXPECT_NEAR(mesh.vertices[0].x, 4.925f, 1e-3f);
}
