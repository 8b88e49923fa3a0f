/*
 * Checks how an actor stands, walks, turns, swims and flies over blocks that each test builds.
 * MoveTo and RotateTo only set a goal, which the following frames of a tenth of a second work off.
 * SetPosition acts at once and puts a walker on the ground below, a hundredth above its surface.
 * Callbacks report 1 for an arrival and 0 for a stop, and they may give the actor new orders while
 * they run.
 */
#include "actors/MoveableObject.h"

#include "actors/GroundWorld.h"
#include "core/GameLayers.h"
#include "engine/Rotations.h"

using engine::Vector3;
using test::ExpectNear;

class MoveableObjectTest : public test::GroundWorld {
protected:
    std::vector<int> heard;
    Callback_int Note() {
        return [this](int32_t status) { heard.push_back(status); };
    }
};

TEST_F(MoveableObjectTest, StandsOnTheHighestGroundButForTheLift) {
    auto lower = Floor(GameLayers::Walkable(), 5.000f), upper = Floor(GameLayers::Walkable(), 5.005f);
    auto actor = Add<MoveableObject>({1, 0, 1});
    const int32_t layer = GameLayers::Walkable();
    // The lift of 0.01 is already in the height that the next ground is compared with. The floor
    // at 5.000 comes first and gives 5.010, which the floor at 5.005 doesn't exceed.
    EXPECT_NEAR(actor->Height(layer, {3, 0, 3}), 5.010f, 1e-4f);
    lower->SetActive(false);
    lower->SetActive(true);  // now met last
    // Met in the other order, the floor at 5.005 gives 5.015 and the lower one can't change it.
    EXPECT_NEAR(actor->Height(layer, {3, 0, 3}), 5.015f, 1e-4f);
    EXPECT_EQ(actor->Height(GameLayers::Water(), {3, 0, 3}), -INFINITY);
    EXPECT_EQ(actor->Height(-1, {3, 0, 3}), -INFINITY);

    Block(layer, {1, 7, 1}, {1, 2, 1});
    // The zero vector stands for the actor's own place, {1, 0, 1}. The block reaches from 0.5 to
    // 1.5 and doesn't cover the origin, so 8.01 can come only from there.
    EXPECT_NEAR(actor->Height(layer, {}), 8.01f, 1e-4f);  // here
}

TEST_F(MoveableObjectTest, WalksOverAStepAndItsArrivalBeginsTheNextWay) {
    Floor(GameLayers::Walkable(), 1);
    Block(GameLayers::Walkable(), {5, 1, 0}, {2, 2, 2});
    auto actor = Add<MoveableObject>();
    actor->SetPosition({0, 50, 0.5f});
    ExpectNear(actor->Transform().Position(), {0, 1.01f, 0.5f});

    actor->SetMoveCallback([&](int32_t status) {
        heard.push_back(status);
        // Only the first arrival starts another way, or the actor would be sent off again after
        // each.
        if (heard.size() == 1) actor->MoveTo({10, 0, 5.5f}, 10);
    });
    world.engine.time.scale = 0.5f;  // walkers don't care
    actor->MoveTo({10, 0, 0.5f}, 10);
    Frames(5);
    // Five frames at speed 10 make 5 units despite the halved time scale. The step spans x from 4
    // to 6 with its top at 2.
    ExpectNear(actor->Transform().Position(), {5, 2.01f, 0.5f});
    Frames(5);
    EXPECT_EQ(heard, std::vector{1});
    EXPECT_TRUE(actor->IsMoving());
    ExpectNear(actor->Transform().Position(), {10, 1.01f, 0.5f});
    Frames(7);
    EXPECT_EQ(heard, (std::vector{1, 1}));
    ExpectNear(actor->Transform().Position(), {10, 1.01f, 5.5f});

    // The arrival must not write its goal over the place that the callback has just set.
    actor->SetMoveCallback([&](int32_t) { actor->SetPosition({-10, 0, 0.5f}); });
    actor->MoveTo({10, 0, 6}, 10);
    Frames(2);
    ExpectNear(actor->Transform().Position(), {-10, 1.01f, 0.5f});

    actor->SetMoveCallback(Note());
    actor->OnFlyingRoad = true;
    actor->StopMove();  // also at rest
    EXPECT_EQ(heard.back(), 0);
    EXPECT_FALSE(actor->OnFlyingRoad);
}

TEST_F(MoveableObjectTest, ArrivesFromAHairsBreadth) {
    auto actor = Add<MoveableObject>();
    actor->SetMoveCallback(Note());
    // A way of a few millionths is too short for a reliable direction, but it must still end with
    // a report.
    actor->MoveTo({3e-6f, 0, 0}, 1);
    Frames(1);
    EXPECT_EQ(heard, std::vector{1});
    // Speed 0 covers no ground, so the actor counts as moving for as long as nobody stops it.
    actor->MoveTo({1, 0, 0}, 0);
    Frames(100);
    EXPECT_TRUE(actor->IsMoving());
}

TEST_F(MoveableObjectTest, TurnsToAPointAndSpinsOnlyAtRest) {
    auto actor = Add<MoveableObject>({2, 0, 0});
    actor->SetRotateCallback(Note());
    // A point straight above gives no level direction to turn to, so no turn begins, no callback
    // comes, and the spin is free to run.
    actor->RotateTo({2, 9, 0}, 5);  // straight above
    actor->SetAutoRotate(true, 30, MoveableObject::AUTO_ROTATE_AXIS::ARA_X);
    Frames(4);  // past the upright
    // The 30 degrees are taken per frame, not per second: four frames give 120, with a sine of
    // sqrt(0.75) and a cosine of -0.5.
    ExpectNear(actor->Transform().Forward(), {0, -std::sqrt(0.75f), -0.5f});
    EXPECT_TRUE(heard.empty());

    actor->SetRotation({});
    actor->RotateTo({9, 4, 0}, 5);
    Frames(1);
    // A frame of 0.1 s at speed 5 covers half of the quarter turn, 45 degrees. The spin around x
    // is still switched on but waits, so no pitch appears.
    ExpectNear(actor->Transform().Forward(), engine::Normalized(engine::Vector3{1, 0, 1}));
    actor->SetAutoRotate(false, 0, MoveableObject::AUTO_ROTATE_AXIS::ARA_Y);
    Frames(30);
    ExpectNear(actor->Transform().Forward(), {1, 0, 0});
    EXPECT_EQ(heard, std::vector{1});
}

TEST_F(MoveableObjectTest, SpinsAroundTheAxisThatTheYawLeaves) {
    auto actor = Add<MoveableObject>();
    actor->SetRotation(engine::Euler({10, 30, 40}));
    actor->SetAutoRotate(true, 20, MoveableObject::AUTO_ROTATE_AXIS::ARA_X);
    for (float pitch : {30.0f, 50.0f, 70.0f, 90.0f, 110.0f}) {
        Frames(1);
        // Compared as whole rotations, because from a pitch of 90 on the same rotation can be
        // written with other Euler angles.
        EXPECT_LT(engine::Angle(actor->Transform().Rotation(), engine::Euler({pitch, 30, 40})), 0.2f)
            << pitch;
    }
}

TEST_F(MoveableObjectTest, APlaceSetByTheWatersCallbackHoldsForAllWhoCallIt) {
    Floor(GameLayers::Walkable(), 0);
    Block(GameLayers::Water(), {10, 1, 0}, {10, 2, 10});
    auto actor = Add<MoveableObject>();
    actor->SetWaterHeight(1);
    actor->SetCheckWater(true);
    actor->SetEnterWaterCallBack([&](bool isInside) {
        if (isInside) actor->SetPosition({-7, 0, 0});
    });
    actor->SetPosition({10, 0, 0});
    ExpectNear(actor->Transform().Position(), {-7, 0.01f, 0});

    // The water is 2 deep here, from the ground at 0 to its top at 2. With a limit of 5 the actor
    // wades and stays. Lowering the limit to 1 checks again at once and sets off the callback.
    actor->SetWaterHeight(5);
    actor->SetPosition({10, 0, 0});
    ExpectNear(actor->Transform().Position(), {10, 0.01f, 0});
    actor->SetWaterHeight(1);
    ExpectNear(actor->Transform().Position(), {-7, 0.01f, 0});
}

TEST_F(MoveableObjectTest, SwimsWhereTheWaterIsDeep) {
    // The ground is at 0 up to x = 5 and at -3 beyond. Under water with its top at 0.5 that makes
    // depths of 0.5 and 3.5, on either side of the limit of 1.
    Block(GameLayers::Walkable(), {0, -0.5f, 0}, {10, 1, 10});
    Block(GameLayers::Walkable(), {10, -3.5f, 0}, {10, 1, 10});
    Floor(GameLayers::Water(), 0.5f);
    auto actor = Add<MoveableObject>();
    actor->SetPosition({1, 0, 0});
    actor->SetWaterHeight(1);
    actor->SetCheckWater(true);
    actor->SetEnterWaterCallBack([&](bool isInside) {
        heard.push_back(isInside);
        if (isInside) actor->SetPosition({9, 0, 0});  // must not come back here for ever
    });
    actor->MoveTo({10, 0, 0}, 10);
    Frames(3);
    EXPECT_EQ(heard, std::vector{0});
    Frames(7);
    EXPECT_EQ(heard, (std::vector{0, 1}));
    ExpectNear(actor->Transform().Position(), {10, 0.51f, 0});
    actor->Reset();
    // Reset drops the actor from the surface to the bottom, -3 and the lift, without telling the
    // callback.
    ExpectNear(actor->Transform().Position(), {10, -2.99f, 0});
    EXPECT_EQ(heard, (std::vector{0, 1}));
}

TEST_F(MoveableObjectTest, FliesLevelUntilTheGroundComesTooClose) {
    Floor(GameLayers::Walkable(), 1);
    Block(GameLayers::Walkable(), {10, 5, 0}, {4, 10, 4});
    auto actor = Add<MoveableObject>({1, 0, 0});
    actor->SetIsFly(true);
    Frames(1);
    // At least 2 above where it would stand: 1.01 and 2. Later a flyHeight of 6 wins over the
    // floor, but over the block with its top at 10 the actor has to rise to 12.01.
    ExpectNear(actor->Transform().Position(), {1, 3.01f, 0});
    actor->flyHeight = 6;
    actor->MoveTo({10, 0, 0}, 10);
    Frames(5);
    ExpectNear(actor->Transform().Position(), {6, 6, 0});
    Frames(5);
    ExpectNear(actor->Transform().Position(), {10, 12.01f, 0});
    actor->SetIsFly(false);
    ExpectNear(actor->Transform().Position(), {10, 10.01f, 0});

    // Over nothing it can't tell a height, and stays.
    actor->SetPosition({5000, 7, 0});
    actor->SetIsFly(true);
    Frames(2);
    ExpectNear(actor->Transform().Position(), {5000, 7, 0});
}

TEST_F(MoveableObjectTest, SeesAWallAhead) {
    Block(GameLayers::BigBuilding(), {0, 0, 5}, {4, 4, 4});
    auto actor = Add<MoveableObject>();
    EXPECT_FALSE(actor->CheckCanClimb(1, 4));  // half of it lies behind
    // The wall begins at z = 3. Half of 4 reaches only to 2, half of 8 reaches to 4. At height 3
    // the look passes over its top at 2.
    EXPECT_TRUE(actor->CheckCanClimb(1, 8));
    EXPECT_FALSE(actor->CheckCanClimb(3, 8));
}
