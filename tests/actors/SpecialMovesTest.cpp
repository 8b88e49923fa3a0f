// Flying, climbing and running in zigzag.
#include "actors/GroundWorld.h"
#include "actors/ClimbMove.h"
#include "actors/FlyMove.h"
#include "actors/LightningMove.h"
#include "core/GameLayers.h"

using engine::Vector3;
using test::ExpectNear;

// Sends actors through special moves over a floor, over nothing and against a block, and compares
// where they end and which states they report. Note collects the reported numbers in heard, in
// order, so the callback must be set before the move starts. Nothing empties heard within a test
// except the test itself, so later expectations repeat the earlier numbers. The zigzag reports no
// states and is followed by its position and a count of arrivals.
class SpecialMoves : public test::GroundWorld {
protected:
    std::vector<int> heard;
    Callback_int Note() {
        return [this](int32_t state) { heard.push_back(state); };
    }
};

TEST_F(SpecialMoves, AFlightRisesTravelsAndLands) {
    Floor(GameLayers::Walkable(), 1);
    // However the half way falls between two frames, the climb reaches its height.
    for (float height : {5.f, 6.f, 7.3f, 10.f, 12.f, 20.f}) {
        auto flyer = Add<FlyMove>({0, 1, 0});
        flyer->SetStateChangeCallBack(Note());
        flyer->MoveY(height, 0, 1);
        Frames(200, 1.0f / 60);
        EXPECT_EQ(heard, (std::vector{3, 4})) << height;
        // The floor lies at 1, so a flight of 7.3 ends near 8.3. The tolerance leaves room for
        // where the frames fall.
        EXPECT_NEAR(flyer->Transform().Position().y, 1 + height, 0.7f);
        heard.clear();
        // Only the last and highest flight goes on to travel and land; the others are left in the
        // air.
        if (height < 20) continue;

        flyer->AdjustMoveMent(1, 0, 10);
        Frames(150, 1.0f / 60);
        EXPECT_EQ(heard, (std::vector{1, 2}));
        EXPECT_NEAR(flyer->Transform().Position().x, 10, 0.11f);
        // The floor ends the way down, and 5 is told where a rise tells 4.
        flyer->MoveY(0, -0.2f, 0);
        Frames(150, 1.0f / 60);
        EXPECT_EQ(heard, (std::vector{1, 2, 3, 5}));
        EXPECT_NEAR(flyer->Transform().Position().y, 1, 1e-3f);
    }
}

TEST_F(SpecialMoves, AFallWithoutGroundEnds) {
    auto flyer = Add<FlyMove>();
    flyer->SetStateChangeCallBack(Note());
    // Without ground below, the rise is over as soon as it is asked for, but it still tells the
    // first of the two 3s.
    flyer->MoveY(5, 1, 1);  // over nothing
    EXPECT_FALSE(flyer->MovingY);
    flyer->MoveY(0, -0.1f, 0);
    // With no floor to meet, the fall must end by itself: not within 49 frames, but by the 52nd.
    Frames(49);
    EXPECT_EQ(heard, (std::vector{3, 3}));
    Frames(3);
    EXPECT_EQ(heard, (std::vector{3, 3, 5}));
}

TEST_F(SpecialMoves, AClimberJumpsBeyondTheTop) {
    // Its front is at z = 7 - 5 = 2 and its top at y = 2 + 2 = 4. The climber therefore hangs at z
    // = 1, one before the wall, and ends at z = 3, one behind the edge.
    Block(GameLayers::BigBuilding(), {0, 2, 7}, {10, 4, 10});
    auto climber = Add<ClimbMove>();
    climber->SetStateChangeCallBack(Note());
    climber->Climb(2);
    Frames(10);
    ExpectNear(climber->Transform().Position(), {0, 2, 1});
    EXPECT_EQ(heard, std::vector{1});
    Frames(50);
    EXPECT_EQ(heard, (std::vector{1, 2, 3, 4}));
    ExpectNear(climber->Transform().Position(), {0, 4, 3}, 0.1f);
}

TEST_F(SpecialMoves, AZigzagSwervesAndArrives) {
    auto track = engine::SceneObject::Create("track");
    auto runner = engine::SceneObject::Create("runner", track)->AddComponent<LightningMove>();
    int arrived = 0;
    runner->Speed = 50;
    runner->StartMove({0, 0, 0}, {0, 0, 40}, [&] { ++arrived; });
    float left = 0, right = 0;
    for (int i = 0; i < 200 && !arrived; ++i) {
        Frames(1, 0.02f);
        const Vector3 at = runner->Transform().Position();
        left = std::min(left, at.x);
        right = std::max(right, at.x);
        // The track goes straight ahead and the runner swings aside below it, so both share z
        // while the track's x stays 0.
        if (!arrived) ExpectNear(track->Transform().Position(), {0, 0, at.z});
    }
    EXPECT_EQ(arrived, 1);
    ExpectNear(runner->Transform().Position(), {0, 0, 40});
    EXPECT_LT(left, -6);
    EXPECT_GT(right, 6);

    runner->StartMove({}, {0, 0, 4}, [&] { ++arrived; });  // too short for a corner
    // Arrival is told within StartMove, before any frame.
    EXPECT_EQ(arrived, 2);

    runner->StartMove({}, {0, 0, 40}, {});
    runner->Pause = true;
    const Vector3 before = runner->Transform().Position();
    Frames(10, 0.02f);
    EXPECT_EQ(runner->Transform().Position(), before);
    // Stopped while paused, so the end of the pause must not set it going again.
    runner->StopMove();
    runner->Pause = false;
    Frames(50, 0.02f);
    EXPECT_EQ(runner->Transform().Position(), before);
}
