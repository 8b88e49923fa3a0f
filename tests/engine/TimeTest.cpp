/*
 * Checks that a wait of one second still takes about 60 frames when the clock has run for 30 days.
 */
#include "engine/Time.h"

#include <gtest/gtest.h>

#include "engine/Camera.h"
#include "engine/Routine.h"
#include "engine/SceneObject.h"
#include "support/TestEngine.h"

static engine::Routine WaitASecond() { co_await engine::Seconds{1}; }

TEST(Time, WaitsAreAsLongAfterWeeksAsInTheFirstMinute) {
    test::TestEngine world;
    // At 2,592,000 seconds neighbouring float values are 0.25 apart, so a frame's sixtieth of a
    // second would be lost in one.
    world.engine.time.scaled = 30 * 86400;
    auto host = engine::SceneObject::Create("host")->AddComponent<engine::Camera>();
    auto wait = host->StartRoutine(WaitASecond());
    for (int frame = 0; frame < 59; ++frame) world.Step();
    EXPECT_FALSE(wait->IsDone());
    world.Steps(3);
    EXPECT_TRUE(wait->IsDone());
}
