/*
 * Gathers frame times and script times and closes one record whenever the clock reaches a new
 * second. Hooks around module calls add up ticks, Update takes the scripts' sum for the frame and
 * resets it, and WriteGraph turns the records into rows. The averages are computed while the graph
 * is written, so the text of a report relies on the graph having been written first.
 */
#include "diagnostics/profiles/WebGLFpsProfile.h"

#include "engine/Engine.h"

namespace QelEngine::WebGL {

void WebGLFpsProfile::ReceiveHooks() {
    Receive<&WebGLFpsProfile::BeginModuleCall>(FpsHooks::BeginModuleCall);
    Receive<&WebGLFpsProfile::EndModuleCall>(FpsHooks::EndModuleCall);
}

void WebGLFpsProfile::Start() {
    watch.Restart();
    GraphProfile::Start();
}

void WebGLFpsProfile::BeginModuleCall(FPSModuleType module) {
    moduleCalls[size_t(module)].since = watch.Ticks();
}
void WebGLFpsProfile::EndModuleCall(FPSModuleType module) {
    ModuleCall& call = moduleCalls[size_t(module)];
    call.totalCostTime += Stopwatch::Between(call.since, watch.Ticks());
}

void WebGLFpsProfile::Update() {
    if (!IsOpen()) return;
    const float delta = engine::Current().time.delta;
    frames.Add(delta);
    ++frameCounter;
    timer += delta;
    current.maxFrameTime = std::max(current.maxFrameTime, delta);
    // Taking the sum and setting it to 0 in one step makes the maximum one of single frames and
    // not of the whole second.
    const int32_t luaTime = std::exchange(moduleCalls[size_t(FPSModuleType::Lua)].totalCostTime, 0);
    current.maxLuaFrameTime = std::max(current.maxLuaFrameTime, luaTime);

    const int32_t second = CurrentSecond();
    if (current.time <= 0) {
        current.time = second;
    } else if (second > current.time) {
        // A frame that skips seconds closes only one record: from 4 to 7 there is one, stamped 7.
        // With 30 frames in 1.2 seconds its average is 25.
        current.time = second;
        current.avgFps = base::SafeRatio(float(frameCounter), timer);
        recordList.push_back(current);
        maxLuaFrameTime = std::max(maxLuaFrameTime, current.maxLuaFrameTime);
        current = {.time = second};
        timer = 0;
        frameCounter = 0;
    }
}

// ---- the report ---------------------------------------------------------------------------------

float WebGLFpsProfile::GetLuaAvgCost() const {
    // Averages the worst frame of each record, not all frames. Whole milliseconds are divided, so
    // 4 and 7 give 11 / 2, cut to 5.
    int64_t total = 0;
    for (const RecordItem& record : recordList) total += Stopwatch::Milliseconds(record.maxLuaFrameTime);
    return recordList.empty() ? 0 : float(total / int64_t(recordList.size()));
}

std::string WebGLFpsProfile::WriteGraph() {
    std::string text = "AvgFPS, FrameTime(ms), LuaTime(ms), Event\n";
    for (const RecordItem& record : recordList) {
        text += base::Format("{0:0.0},{1},{2},", record.avgFps, record.maxFrameTime * 1000,
                             Stopwatch::Milliseconds(record.maxLuaFrameTime));
        events.AppendTo(text, record.time);
        // Without records this is not reached, and the summary keeps its earlier values.
        if (&record == &recordList.front()) {
            summary = {frames.AverageFps(), frames.LowFps(), GetLuaAvgCost()};
            text += base::Format("Show{{AvgFps:{0} 1%Low:{1}}}", summary.avgFps, summary.lowFps);
        }
        text += '\n';
    }
    return text;
}

void WebGLFpsProfile::Stop(const Callback& callback) {
    Collect(false);
    Upload({{"fps_graph.csv", WriteGraph(), "application/txt"}}, callback);
}

void WebGLFpsProfile::GenerateReport(const std::shared_ptr<std::string>& to, const Callback& callBack) {
    std::string graph = WriteGraph();
    *to += "\n【CPU性能】\n" +
           base::Format("平均帧率: {0:0.0}f,  1%Low：{1:0.0}f\n", summary.avgFps, summary.lowFps) +
           base::Format("Lua平均耗时: {0}ms,  最大耗时：{1}ms\n", summary.luaAvgCost,
                        Stopwatch::Milliseconds(maxLuaFrameTime));
    Upload({{"fps_graph.csv", std::move(graph), "application/txt"}}, callBack);
}

}  // namespace QelEngine::WebGL
