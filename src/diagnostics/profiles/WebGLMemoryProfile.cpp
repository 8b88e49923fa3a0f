/*
 * Samples the memory figures once a second, keeps their peaks and writes the samples as a CSV
 * graph in slices over several frames. Report only notes the caller and sets up the writer; later
 * calls of Update carry the writing on, and the last slice starts the upload that answers everyone
 * waiting. Update therefore has to keep running after Stop.
 */
#include "diagnostics/profiles/WebGLMemoryProfile.h"

#include "delivery/WebGLMemory.h"

namespace QelEngine::WebGL {

void WebGLMemoryProfile::ReceiveHooks() {
    Receive<&WebGLMemoryProfile::AddMemoryLog>(MemoryHooks::AddMemoryLog);
}

void WebGLMemoryProfile::AddMemoryLog(std::string_view log) { (memLog += log) += '\n'; }

void WebGLMemoryProfile::Update() {
    // This comes before the IsOpen check so that a graph asked for by Stop is still finished once
    // collecting has ended.
    if (writer) WriteGraph();
    if (IsOpen()) Sample();
}

void WebGLMemoryProfile::Sample() {
    const int32_t second = CurrentSecond();
    // exchange stores the new second and returns the old one, so further frames within the same
    // second add nothing.
    if (second == std::exchange(lastCalcMemTime, second)) return;
    auto mebibytes = [](int64_t bytes) { return float(bytes) / 1024 / 1024; };
    const Figures now{mebibytes(WebGLMemory::monoMem), mebibytes(WebGLMemory::reserveMem),
                      mebibytes(WebGLMemory::graphicMem), float(WebGLProfiles::GetLuaMem() / 1024)};
    memList.push_back({now, second});
    // Each figure peaks by itself, so the four peaks may come from different seconds.
    for (const auto figure : {&Figures::mono, &Figures::reserve, &Figures::graphic, &Figures::lua})
        peaks.*figure = std::max(peaks.*figure, now.*figure);
}

// ---- the report ---------------------------------------------------------------------------------

void WebGLMemoryProfile::Stop(const Callback& callback) {
    Collect(false);
    Report(callback);
}

// Who asks while a graph is being written gets one that begins where that one began.
void WebGLMemoryProfile::Report(const Callback& callback) {
    waiting.push_back(callback);
    // reported moves on only when a graph is complete, so a new writer set up halfway starts again
    // from the same sample and serves the earlier callers too.
    writer = SlicedWriter{"Mono,Reserve,Graphic,Lua,Event\n", reported};
    Upload({{"memlog.txt", memLog, "application/txt"}}, nullptr);
}

void WebGLMemoryProfile::WriteGraph() {
    auto write = [this](size_t index, std::string& text) {
        const MemItem& item = memList[index];
        text +=
            base::Format("{0:0.0},{1:0.0},{2:0.0},{3:0.0},", item.mono, item.reserve, item.graphic, item.lua);
        events.AppendTo(text, item.time);
        text += '\n';
        return 1;
    };
    if (!writer->WriteSlice(memList.size(), 1001, write)) return;
    // Update samples after this call, so the size is still the one that WriteSlice was given and
    // no sample is skipped.
    reported = memList.size();
    std::string text = std::move(writer->text);
    writer.reset();
    // waiting is emptied here, so whoever asks during the upload is answered by the next graph.
    // keep holds the profile alive until the answer comes.
    auto done = [keep = shared_from_this(), asked = std::exchange(waiting, {})](
                    bool succ, const std::string& info) { AnswerAll(asked, succ, info); };
    Upload({{"mem_graph.csv", std::move(text), "application/txt"}}, done);
}

void WebGLMemoryProfile::GenerateReport(const std::shared_ptr<std::string>& to, const Callback& callBack) {
    Report([this, to, callBack](bool succ, const std::string& info) {
        *to += "\n【内存】\n" +
               base::Format("内存峰值：Reserve:{0:0.0}, Mono:{1:0.0}, Graphic:{2:0.0}, Lua:{3:0.0}\n",
                            peaks.reserve, peaks.mono, peaks.graphic, peaks.lua);
        callBack(succ, info);
    });
}

}  // namespace QelEngine::WebGL
