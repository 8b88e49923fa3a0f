/*
 * Runs the engine core inside a TestEngine, through its start, frames, disposal and restart. The
 * tests follow what hangs on that life: the frame clock, the executer list, the render pipeline,
 * kept assets, routines and sliced jobs. Much of this is static state, so a test must put back
 * what it changes for the tests after it. Wall time comes from the fixture, which lets a test move
 * it in the middle of a frame.
 */
#include "core/QELEngine.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/QELScheduler.h"
#include "core/QELTime.h"
#include "core/RegisterTypes.h"
#include "engine/Graphics.h"
#include "render/Executers.h"
#include "render/RegisterTypes.h"
#include "render/TarnRenderPipelineAsset.h"
#include "root/WebGLJobs.h"
#include "support/TestEngine.h"

using namespace QelEngine;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;

namespace {

class QELEngineTest : public testing::Test {
protected:
    QELEngineTest() {
        core::RegisterTypes(world.engine.types);
        render::RegisterTypes(world.engine.types);
        // POSIX counts zone offsets westward, hence the minus sign.
        setenv("TZ", "XXX-2", 1);  // two hours east
        // Reads the member at each call, so changing wallTime takes effect at the next reading.
        world.engine.time.wallClock = [this] { return wallTime; };
    }
    static std::vector<std::string_view> Executing() {
        std::vector<std::string_view> names;
        for (const auto& item : Executers::Instance().List()) names.push_back(item.name);
        return names;
    }
    test::TestEngine world;
    // 03:07:09.123 UTC, which is 05:07:09.123 in the zone set above.
    std::chrono::system_clock::time_point wallTime{
        std::chrono::milliseconds(3 * 3600'000 + 7 * 60'000 + 9'123)};
};

TEST_F(QELEngineTest, ClockStandsStillWithinAFrameAndGoesOnOverRestarts) {
    EXPECT_EQ(QELTime::GetFrameTime(), 0);
    QELEngine::OnFirstSceneLoaded();
    EXPECT_EQ(QELTime::GetFrameTime(), 0);
    world.Step(2);
    EXPECT_EQ(QELTime::frameCount, 1);
    EXPECT_EQ(QELTime::GetFrameTime(), 3);
    EXPECT_EQ(QELTime::GetLogerTimeStr(), "【05:07:09.123-1】");
    // Both clocks move within the frame, yet the frame time and the log prefix must stay as they
    // were taken at its start.
    world.now += 5;
    wallTime += std::chrono::hours(1);
    EXPECT_EQ(QELTime::GetFrameTime(), 3);
    EXPECT_EQ(QELTime::GetLogerTimeStr(), "【05:07:09.123-1】");
    QELEngine::DisposeEngine();
    world.Step();
    // While the core is disposed, QELTime stands still but QELEngine::FrameCount goes on.
    EXPECT_EQ(QELTime::frameCount, 1);
    EXPECT_EQ(QELEngine::FrameCount, 2);
    QELEngine::StartUpEngine();
    wallTime -= std::chrono::milliseconds(117);
    world.Step();
    // An hour more and 117 ms less leave 6 ms, which is padded to two digits and printed as 09.06.
    // The frame number goes on from 1 to 2 after the restart.
    EXPECT_EQ(QELTime::GetLogerTimeStr(), "【06:07:09.06-2】");
}

TEST_F(QELEngineTest, StartsOnceAndStepsFromOutside) {
    QELEngine::ExecuteUpdate();  // no component yet
    EXPECT_EQ(QELTime::frameCount, 0);
    QELEngine::OnFirstSceneLoaded();
    // The second start must change nothing, as the single log line shows.
    QELEngine::StartUpEngine();
    EXPECT_EQ(world.CountLogged("[info] [QELEngine] StartUp"), 1);
    EXPECT_THAT(Executing(), ElementsAre("Effects", "WebGLBoundsCullings"));

    QELEngine::ExecuteUpdate();
    EXPECT_TRUE(world.Logged("必须关掉isAutoUpdate才能调用该方法!"));
    QELEngine::isAutoUpdate = false;
    world.Step();
    // The logged ExecuteUpdate and this step together advance the count by one.
    EXPECT_EQ(QELTime::frameCount, 1);
    // The flag is static and would otherwise stay off for later tests.
    QELEngine::isAutoUpdate = true;
}

struct Executer : engine::Component, IExecute {
    TYPED(Executer, engine::Component, "Test.Executer")
    static inline std::vector<ProcessStep> steps;
    void Execute(ProcessStep step, PipelineContext&) override { steps.push_back(step); }
};

TEST_F(QELEngineTest, PipelineIsBlackWhileTheCoreStandsStill) {
    const std::string black = "ClearColor: clear colour and depth to 0 0 0 1";
    auto own = engine::CreateAsset<TarnRenderPipelineAsset>("own");
    auto other = engine::CreateAsset<TarnRenderPipelineAsset>("other");
    engine::Graphics& graphics = *world.engine.graphics;
    graphics.SetPipelineAsset(own);
    graphics.tracing = true;
    world.Step();
    // Until the core starts, a frame just clears the camera target to black.
    EXPECT_THAT(graphics.trace, ElementsAre("ClearColor: target camera (load, store)", black));

    QELEngine::OnFirstSceneLoaded();
    world.engine.types.Add<Executer>();
    auto executer = engine::SceneObject::Create("executer")->AddComponent<Executer>();
    Executers::Instance().AddExecuter(executer.Get(), true);
    // The repeated addition is refused with an error, and the steps below show that the executer
    // runs once a frame.
    Executers::Instance().AddExecuter(executer.Get(), true);
    EXPECT_EQ(world.CountLogged("[error] [Executers] AddExecuter，不允许重复添加Executer"), 1);
    world.Step();
    EXPECT_THAT(graphics.trace, Not(Contains(black)));
    EXPECT_THAT(Executer::steps, ElementsAre(ProcessStep::MonitorRenderBegin, ProcessStep::MonitorRenderEnd));
    // Destroyed without being taken off the list, so the list itself has to notice the dead
    // component.
    engine::DestroyImmediate(&executer->Owner());
    world.Step();  // it is skipped
    EXPECT_EQ(Executer::steps.size(), 2u);

    graphics.SetPipelineAsset(other);
    world.Step();
    QELEngine::DisposeEngine();
    // Disposal puts back the pipeline that was active at the start, even though another one was
    // set in between.
    EXPECT_EQ(graphics.PipelineAsset(), own);
    EXPECT_EQ(graphics.qualityPipelineAsset, own);
    EXPECT_EQ(graphics.trace.back(), black);

    QELEngine::StartUpEngine();
    // The restart begins with the two built-in executers, without the one added by the test.
    EXPECT_THAT(Executing(), ElementsAre("Effects", "WebGLBoundsCullings"));
}

TEST_F(QELEngineTest, KeepsAssetsUntilTheirSceneOrRunEnds) {
    auto asset = [](const char* name) { return engine::CreateAsset<engine::TextAsset>(name); };
    auto scene = asset("scene"), run = asset("run"), taken = asset("taken");
    // True ties the asset to the current scene, false keeps it until all assets are unloaded.
    QELEngine::AddAsset(scene, true);
    QELEngine::AddAsset(run, false);
    QELEngine::AddAsset(taken, true);
    // Once removed, the asset is no longer the core's to destroy, so it survives both clean-ups.
    QELEngine::RemoveAsset(taken);
    QELEngine::OnPrepareChangeScene();
    EXPECT_FALSE(scene);
    EXPECT_TRUE(run);
    QELEngine::UnloadAllAssets();
    EXPECT_FALSE(run);
    EXPECT_TRUE(taken);
}

// Counts first and waits afterwards, so starting the routine already gives 1. The routine holds
// its own reference to the counter, which makes its destruction visible in use_count.
engine::Routine CountFrames(std::shared_ptr<int> frames) {
    for (;; co_await engine::NextFrame()) ++*frames;
}

TEST_F(QELEngineTest, RoutinesEndWithTheCore) {
    auto frames = std::make_shared<int>(0);
    // Without a running core the routine is refused and doesn't count, as the 1 below confirms.
    EXPECT_EQ(QELScheduler::RunRoutine(CountFrames(frames)), nullptr);
    QELEngine::OnFirstSceneLoaded();
    auto routine = QELScheduler::RunRoutine(CountFrames(frames));
    EXPECT_EQ(*frames, 1);
    world.Step();
    EXPECT_EQ(*frames, 2);
    QELEngine::DisposeEngine();
    EXPECT_TRUE(routine->IsDone());
    world.Step();
    EXPECT_EQ(*frames, 2);
    // The test's reference is the last one left, so the routine's frame was really freed and not
    // just stopped.
    EXPECT_EQ(frames.use_count(), 1);
}

struct Loop : IWebGLJobParallelFor {
    std::vector<int> indexes;
    void Execute(int32_t index) override { indexes.push_back(index); }
};

TEST_F(QELEngineTest, JobsRunASliceAFrame) {
    QELEngine::OnFirstSceneLoaded();
    auto loop = std::make_shared<Loop>(), never = std::make_shared<Loop>();
    auto& jobs = WebGLJobs::Instance().jobLinkedList;
    // Runs indexes 0 to 9 in slices of 4, so the three frames end at 4, 8 and 10.
    jobs.push_back(std::make_shared<WebGLJobHandle>(WebGLJobHandle{loop, 0, 10, 4}));
    // An empty range is dropped in the first frame without a call.
    jobs.push_back(std::make_shared<WebGLJobHandle>(WebGLJobHandle{never, 3, 3, 4}));
    world.Step();
    EXPECT_THAT(loop->indexes, ElementsAre(0, 1, 2, 3));
    EXPECT_EQ(jobs.size(), 1u);
    world.Step();
    EXPECT_EQ(loop->indexes.size(), 8u);
    world.Step();
    EXPECT_EQ(loop->indexes.size(), 10u);
    EXPECT_TRUE(jobs.empty());
    EXPECT_TRUE(never->indexes.empty());
}

}  // namespace
