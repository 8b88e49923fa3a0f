// Samples, frame rate and memory.
#include <gmock/gmock.h>

#include <nlohmann/json.hpp>

#include "base/Parse.h"
#include "delivery/WebGLMemory.h"
#include "support/ProfileWorld.h"

using namespace QelEngine::WebGL;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class CpuProfile : public test::ProfileWorld {
protected:
    static constexpr Kind kind = Kind::WebGLCpuProfile;

    // Time moves only on the world's clock, so durations come out exact to the microsecond.
    void Sample(const char* name, double seconds) {
        CpuHooks::Begin(name);
        world.now += seconds;
        CpuHooks::End();
    }
    // "name duration" of each event, in microseconds.
    std::vector<std::string> Events() {
        // The host keeps a report's text even when it answers with failure, so this also reads
        // reports that didn't arrive.
        const auto trace = nlohmann::json::parse(host->files["hero_cpuprofile.json"]);
        std::vector<std::string> events;
        for (const auto& event : trace["traceEvents"])
            events.push_back(event["name"].get<std::string>() + " " + event["dur"].dump());
        return events;
    }
};

// The limit itself is left out: 1000 µs for "short" gives no event, 1001 µs for "long" does.
// "outer" spans both, hence 2001.
TEST_F(CpuProfile, ReportsWhatTookLongerThanAMillisecond) {
    Sample("closed", 1);
    Start(kind);
    // No sample is open here; a surplus End must not disturb the nesting of those that follow.
    CpuHooks::End();
    CpuHooks::Begin("outer");
    Sample("short", 0.001);
    Sample("long", 0.001001);
    CpuHooks::End();
    // Still open at the stop, so it has no duration to report.
    CpuHooks::Begin("open");
    host->isWorking = false;
    Stop(kind);
    Frame();
    EXPECT_THAT(Events(), ElementsAre("outer 2001", "long 1001"));

    // What didn't arrive comes again, with what is new.
    Start(kind);
    CpuHooks::End();
    Sample("late", 300);  // longer than 32 bits of ticks last
    Sample("long", 0.002);
    host->isWorking = true;
    Stop(kind);
    Frame();
    EXPECT_EQ(Events().front(), "outer 2001");
    EXPECT_EQ(Events().back(), "long 2000");

    // The report before this one arrived and took its events along, so only the empty JSON frame
    // is left.
    Stop(kind);
    Frame();
    EXPECT_EQ(host->files["hero_cpuprofile.json"], "{\n\"traceEvents\": [\n]}");
    EXPECT_THAT(answers, ElementsAre(false, true, true));
}

// Two hundred events are more than one frame writes. After the second stop the writing takes three
// frames again, and nothing is sent until it is complete.
TEST_F(CpuProfile, WritesALongReportOverSeveralFrames) {
    Start(kind);
    for (int i = 0; i < 200; ++i) Sample("work", 0.002);
    Stop(kind);
    Frame();
    Stop(kind);  // begins anew; both are answered
    Frame();
    Frame();
    EXPECT_THAT(host->names, ElementsAre());
    Frame();
    EXPECT_EQ(Events().size(), 200u);
    EXPECT_THAT(answers, ElementsAre(true, true));
}

// An arriving report removes the samples it carried, here "first", while a sample of the next run
// is open. End must still find its own sample afterwards; as no time passed in it, only "second"
// is long enough to be listed.
TEST_F(CpuProfile, SamplesMayBeOpenWhenTheReportArrives) {
    Start(kind);
    Sample("first", 0.002);
    host->isSlow = true;
    Stop(kind);
    Frame();
    Start(kind);
    CpuHooks::Begin("open");
    host->Answer();
    CpuHooks::End();
    Sample("second", 0.002);
    Stop(kind);
    Frame();
    EXPECT_THAT(Events(), ElementsAre("second 2000"));
}

class FpsProfile : public test::ProfileWorld {
protected:
    static constexpr Kind kind = Kind::WebGLFpsProfile;
};

// The 1% low stays at -1 while too few frames are known. At the end, the slowest 1% of about two
// hundred frames are the two of 0.1 s, which makes 10 frames a second.
TEST_F(FpsProfile, TellsTheSlowestFrames) {
    Start(kind);
    for (int i = 0; i < 99; ++i) Frame(0.016f);
    EXPECT_THAT(Section(kind), HasSubstr("1%Low：-1.0f"));  // five frames more
    FpsHooks::BeginModuleCall(FPSModuleType::Lua);
    // 7 ms in Lua and 9 ms from Frame make 16 ms, as long as the neighbouring frames.
    world.now += 0.007;
    FpsHooks::EndModuleCall(FPSModuleType::Lua);
    Frame(0.009f);
    for (int i = 0; i < 95; ++i) Frame(0.016f);
    for (int i = 0; i < 2; ++i) Frame(0.1f);
    EXPECT_EQ(Section(kind),
              "\n【CPU性能】\n"
              "平均帧率: 59.4f,  1%Low：10.0f\n"
              "Lua平均耗时: 2ms,  最大耗时：7ms\n");
}

// An event goes to the row of the last full second; before the first row there is nowhere to put
// it. The comma in "a,b" becomes a space, as it would otherwise start a new CSV column.
TEST_F(FpsProfile, MarksEventsInTheSecondTheyCameIn) {
    Registry::OnOtherEvent("closed");
    Start(kind);
    Registry::OnOtherEvent("in a second without a record");
    for (const char* event : {"a,b", "c"}) {
        for (int i = 0; i < 4; ++i) Frame(0.25f);
        Registry::OnOtherEvent(event);
    }
    Stop(kind);
    EXPECT_EQ(host->files["hero_fps_graph.csv"],
              "AvgFPS, FrameTime(ms), LuaTime(ms), Event\n"
              "4.0,250,0,a b;Show{AvgFps:4 1%Low:-1}\n"
              "4.0,250,0,c;\n");
}

class MemoryProfile : public test::ProfileWorld {
protected:
    static constexpr Kind kind = Kind::WebGLMemoryProfile;
    // Two pieces are no samples: the header, and the empty piece after the last newline.
    size_t Lines() { return base::Split(host->files["hero_mem_graph.csv"], '\n').size() - 2; }
};

// Mono falls from 3 MB to 1 MB between the samples, so the section shows the peak while the graph
// keeps both values.
TEST_F(MemoryProfile, KeepsEachSecondAndThePeaks) {
    Start(kind);
    MemoryHooks::AddMemoryLog("pool grew");
    WebGLMemory::monoMem = 3 << 20;
    WebGLMemory::reserveMem = 5 << 20;
    Frame(1);
    Registry::OnOtherEvent("a,b");
    Frame(0.1f);
    WebGLMemory::monoMem = 1 << 20;
    Frame(1);
    EXPECT_EQ(Section(kind), "\n【内存】\n内存峰值：Reserve:5.0, Mono:3.0, Graphic:0.0, Lua:0.0\n");
    EXPECT_EQ(host->files["hero_memlog.txt"], "pool grew\n");
    EXPECT_THAT(host->files["hero_mem_graph.csv"],
                testing::EndsWith("3.0,5.0,0.0,0.0,a b;\n1.0,5.0,0.0,0.0,\n"));
}

// Samples are dropped only once their report has arrived. The second stop interrupts the writing,
// yet the file must still hold all 2500 rows; the third stop finds none.
TEST_F(MemoryProfile, LosesNoSampleToASecondReport) {
    Start(kind);
    for (int i = 0; i < 2500; ++i) Frame(1);
    Stop(kind);
    Frame();
    Stop(kind);
    Frame();
    Frame();
    EXPECT_THAT(answers, ElementsAre());
    Frame();
    EXPECT_EQ(Lines(), 2500u);
    EXPECT_THAT(answers, ElementsAre(true, true));
    Stop(kind);
    Frame();
    EXPECT_EQ(Lines(), 0u);
}

}  // namespace
