/*
 * Plays frames on a test engine and checks which callbacks the static Scheduler and the
 * QELScheduler singleton run in each. Tests queue notes that append their text to `ran`; Step
 * plays one frame, hands that list over and empties it, so an expectation covers just the frame
 * before it. The tests fix the order inside a frame, the frame in which a delayed task comes due,
 * and what remains after a failure, a clear or a stop.
 */
#include "core/Scheduler.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <thread>

#include "core/QELEngine.h"
#include "core/QELScheduler.h"
#include "core/RegisterTypes.h"
#include "support/TestEngine.h"

using Kestrel::Scheduler;
using QelEngine::QELEngine;
using QelEngine::QELScheduler;
using testing::ElementsAre;

namespace {

class SchedulerTest : public testing::Test {
protected:
    SchedulerTest() {
        core::RegisterTypes(world.engine.types);
        QELEngine::OnFirstSceneLoaded();
        Scheduler::CheckInstance();
        world.Step();  // lets both components start
    }
    // The callback holds a copy of the text but a bare pointer to the fixture, so it may only run
    // while the test lives.
    std::function<void()> Note(std::string what) {
        return [this, what] { ran.push_back(what); };
    }
    std::vector<std::string> Step(float seconds = 1) {
        world.Step(seconds);
        return std::exchange(ran, {});
    }
    test::TestEngine world;
    std::vector<std::string> ran;
};

TEST_F(SchedulerTest, RunsListenersThenPostedThenNextThenDueInTheOrderOfAdding) {
    Scheduler::Delay(Note("in 2"), 2);
    Scheduler::Delay(Note("in 1"), 1);
    Scheduler::Delay(Note("next"));
    Scheduler::PostTask(Note("posted"));
    auto listener = Scheduler::AddFrameListener(Note("listener"));
    // Half a second is too short for the two timed tasks, so they stay queued although they were
    // added first.
    EXPECT_THAT(Step(0.5f), ElementsAre("listener", "posted", "next"));
    Scheduler::RemoveFrameListener(listener);
    // Five seconds make both due at once. They run as added, not by due time, so "in 2" comes
    // before "in 1".
    EXPECT_THAT(Step(5), ElementsAre("in 2", "in 1"));
    // Removing a handle that is already gone does nothing.
    Scheduler::RemoveFrameListener(listener);
    EXPECT_THAT(Step(), ElementsAre());
}

TEST_F(SchedulerTest, DelayRunsInTheSamePassFromAListenerAndInTheNextFromATask) {
    // Declared ahead of the assignment because the listener captures it by reference to remove
    // itself.
    Scheduler::ListenerHandle once;
    once = Scheduler::AddFrameListener([&] {
        Scheduler::RemoveFrameListener(once);
        // Listeners run before the tasks, so this one still gets its turn in the same frame. The
        // task it queues from inside the pass waits a frame; otherwise a task that queues itself
        // again would never let the pass end.
        Scheduler::Delay([&] {
            ran.push_back("first");
            Scheduler::Delay(Note("second"));
        });
    });
    EXPECT_THAT(Step(), ElementsAre("first"));
    EXPECT_THAT(Step(), ElementsAre("second"));
}

TEST_F(SchedulerTest, CoreDelaySkipsOneUpdateUnlessAListenerAsks) {
    QELScheduler& scheduler = QELScheduler::Instance();
    // With the default delay the first update passes it by and the second runs it.
    scheduler.Delay(Note("outside"));
    EXPECT_THAT(Step(), ElementsAre());
    QELScheduler::ListenerHandle once;
    once = scheduler.AddFrameListener([&] {
        scheduler.RemoveFrameListener(once);
        // Asked for by a listener in the second update, it runs in the third, with no extra update
        // skipped.
        scheduler.Delay(Note("listener's"));
    });
    EXPECT_THAT(Step(), ElementsAre("outside"));
    EXPECT_THAT(Step(), ElementsAre("listener's"));
    // An explicit 0 does away with the skipped update.
    scheduler.Delay(Note("at once"), 0);
    EXPECT_THAT(Step(), ElementsAre("at once"));
}

TEST_F(SchedulerTest, StoppedCoreForgetsItsTasks) {
    QELScheduler& scheduler = QELScheduler::Instance();
    scheduler.AddFrameListener(Note("listener"));
    scheduler.Delay(Note("before"));
    scheduler.Dispose();
    // What is handed over between Dispose and Initialize is dropped, not saved up for later.
    scheduler.Delay(Note("meanwhile"));
    scheduler.PostTask(Note("posted"));
    scheduler.Delay(Note("delayed"), 0);
    EXPECT_THAT(Step(), ElementsAre());
    scheduler.Initialize();
    // Two frames are played because a surviving task with the default delay would show up only in
    // the second.
    Step();
    EXPECT_THAT(Step(), ElementsAre());
}

TEST_F(SchedulerTest, FailuresAreLoggedAndTheRestRuns) {
    auto fail = [] { throw std::runtime_error("broken"); };
    Scheduler::AddFrameListener(fail);
    Scheduler::Delay(fail);
    Scheduler::Delay(Note("next"));
    EXPECT_THAT(Step(), ElementsAre("next"));
    // The listener and the task fail once each, which makes 2; the task is then used up, so the
    // next frame adds just the listener's, which makes 3.
    EXPECT_EQ(world.CountLogged("[error] broken"), 2);
    Step();
    EXPECT_EQ(world.CountLogged("[error] broken"), 3);
    // Takes the failing listener away, so that the count below belongs to QELScheduler alone.
    Scheduler::Clear();

    QELScheduler::Instance().AddFrameListener(fail);  // reported ten times, called on
    QELScheduler::Instance().AddFrameListener(Note("listener"));
    world.log.clear();
    for (int i = 0; i < 12; ++i) EXPECT_THAT(Step(), ElementsAre("listener"));
    EXPECT_EQ(world.CountLogged("broken"), 10);
}

TEST_F(SchedulerTest, ClearInsideAPassDropsItsRest) {
    // Clear is itself a task of the pass it empties, so the pass has to cope with its queue
    // vanishing under it.
    Scheduler::Delay(Scheduler::Clear);
    Scheduler::Delay(Note("dropped"));
    EXPECT_THAT(Step(), ElementsAre());
    Scheduler::AddFrameListener(Scheduler::Clear);
    Scheduler::AddFrameListener(Note("dropped"));
    Scheduler::PostTask(Note("dropped"));
    EXPECT_THAT(Step(), ElementsAre());
    // A second empty frame shows that the dropped work was not merely put off.
    EXPECT_THAT(Step(), ElementsAre());
}

TEST_F(SchedulerTest, RestartSurvivesClearAndWaitsForTheNextFrame) {
    Scheduler::ListenerHandle once;
    once = Scheduler::AddFrameListener([&] {  // earlier in the frame than anything a script does
        // The restart is queued before Clear and must outlast it, while "task", queued after
        // Clear, still runs in this frame. "second half" comes one frame later, and once only.
        Scheduler::DelayRestart(Note("second half"));
        Scheduler::Clear();
        Scheduler::Delay(Note("task"));
    });
    EXPECT_THAT(Step(), ElementsAre("task"));
    EXPECT_THAT(Step(), ElementsAre("second half"));
    EXPECT_THAT(Step(), ElementsAre());
}

TEST_F(SchedulerTest, ThreadsLoseNoTask) {
    constexpr int Threads = 8, Tasks = 5000;
    int done = 0;
    std::vector<std::thread> threads;
    for (int t = 0; t < Threads; ++t)
        threads.emplace_back([&] {
            // `done` needs no lock: the threads only post, and the increments run inside Step on
            // the test's own thread.
            for (int i = 0; i < Tasks; ++i) QELScheduler::Instance().PostTask([&] { ++done; });
        });
    // Frames run while the threads are still posting, so the queue is filled and drained at the
    // same time. The Step after the joins fetches what came in last.
    for (int i = 0; i < 50; ++i) world.Step();
    for (auto& thread : threads) thread.join();
    world.Step();
    EXPECT_EQ(done, Threads * Tasks);
}

TEST_F(SchedulerTest, ListenersMayHoldTheirOwnHandle) {  // the leak sanitizer watches
    for (bool removed : {true, false}) {
        // The listener owns the handle that names it, which would be a cycle if the handle owned
        // the listener in turn. Both ends are tried: removal, and being left over when the fixture
        // goes.
        auto handle = std::make_shared<Scheduler::ListenerHandle>();
        *handle = Scheduler::AddFrameListener([handle] {});
        if (removed) Scheduler::RemoveFrameListener(*handle);
    }
}

}  // namespace
