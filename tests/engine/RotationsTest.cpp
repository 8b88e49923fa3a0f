/*
 * Turns known directions and compares where they end, within 1e-5, so the tests don't depend on
 * how a rotation is stored.
 */
#include "engine/Rotations.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

constexpr Vector3 Right{1, 0, 0}, Up{0, 1, 0}, Forward{0, 0, 1};

void ExpectNear(Vector3 a, Vector3 b) {
    EXPECT_LT((a - b).Length(), 1e-5f)
        << a.x << ' ' << a.y << ' ' << a.z << " isn't " << b.x << ' ' << b.y << ' ' << b.z;
}

TEST(Rotations, TurnTheShortestWay) {
    // Includes equal, opposite and unnormalized pairs; opposite ones have no single shortest way.
    for (Vector3 from : {Right, Up, Forward, Vector3{1, 2, -3}})
        for (Vector3 to : {Right, Up * -1, from * -2, from, Vector3{0.001f, 1, 0}})
            ExpectNear(FromTo(from, to) * Normalized(from), Normalized(to));

    ExpectNear(Slerp(Euler({0, 0, 0}), Euler({0, 90, 0}), 0.5f) * Forward, Euler({0, 45, 0}) * Forward);
    // From 350 to 10 goes 20 degrees through 0, not back through 180.
    ExpectNear(Slerp(Euler({0, 350, 0}), Euler({0, 10, 0}), 0.5f) * Forward, Forward);
    // A factor of 7 counts as 1.
    ExpectNear(Slerp(Euler({0, 20, 0}), Euler({0, 90, 0}), 7) * Forward, Right);
    // Lengths blend too: 1 and 3 give 2.
    ExpectNear(Slerp(Forward, Right * 3, 0.5f), Normalized(Forward + Right) * 2);
    EXPECT_FLOAT_EQ(Slerp(Forward, Forward * -1, 0.5f).Length(), 1);
    ExpectNear(Slerp(Forward, Vector3{}, 0.5f), Forward * 0.5f);

    EXPECT_NEAR(Angle(Euler({0, 350, 0}), Euler({0, 20, 0})), 30, 1e-3f);
    EXPECT_EQ(Angle(Euler({0, 0.05f, 0}), {}), 0);
    // Half of the 30 degrees is added to 350, without wrapping to 5.
    EXPECT_FLOAT_EQ(LerpAngle(350, 20, 0.5f), 365);
}

TEST(Rotations, MoveNoFartherThanTheirEnd) {
    ExpectNear(MoveTowards({}, Right * 5, 2), Right * 2);
    ExpectNear(MoveTowards({}, Right, 2), Right);
    ExpectNear(MoveTowards(Right, Right, 0), Right);
    ExpectNear(Lerp(Right, Up, 2), Up);
}

}  // namespace
