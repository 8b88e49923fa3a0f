/*
 * Collects samples in ticks and, after Stop, writes them as trace JSON, one slice per Update.
 * Begin adds a record and puts its index on callStacks; End takes the last index off and fills in
 * the cost, so the two have to be called in pairs. Once the last record is written, CompleteReport
 * uploads the text and answers those who asked.
 */
#include "diagnostics/profiles/WebGLCpuProfile.h"

#include <algorithm>

namespace QelEngine::WebGL {

void WebGLCpuProfile::ReceiveHooks() {
    Receive<&WebGLCpuProfile::Begin>(CpuHooks::Begin);
    Receive<&WebGLCpuProfile::End>(CpuHooks::End);
}

void WebGLCpuProfile::Start() {
    watch.Restart();
    ReportingProfile::Start();
}

void WebGLCpuProfile::Begin(std::string_view name) {
    const auto known = std::find(namePool.begin(), namePool.end(), name);
    // For a new name this is the pool's size, the place that emplace_back fills next. Taken first,
    // since growing the pool invalidates known.
    const int32_t index = int32_t(known - namePool.begin());
    if (known == namePool.end()) namePool.emplace_back(name);
    callStacks.push_back(records.size());
    records.push_back({index, watch.Ticks(), 0});
}

void WebGLCpuProfile::End() {
    // Stop empties the stack, so an End may come for a sample that is no longer open.
    if (callStacks.empty()) return;
    Record& record = records[callStacks.back()];
    callStacks.pop_back();
    record.cost = Stopwatch::Between(record.start, watch.Ticks());
}

// ---- the report ---------------------------------------------------------------------------------

void WebGLCpuProfile::Stop(const Callback& callback) {
    Collect(false);
    callStacks.clear();
    waiting.push_back(callback);
    // A Stop during a report starts the text again; the earlier callback stays in waiting and gets
    // the same answer.
    writer = SlicedWriter{"{\n\"traceEvents\": [\n"};
}

// Answers what it cost of a frame's budget. Short samples would only swell the file.
int32_t WebGLCpuProfile::WriteRecord(const Record& record, std::string& text) const {
    const int64_t cost = Stopwatch::Microseconds(record.cost);
    // In microseconds. This also leaves out samples that never ended, whose cost is still 0.
    if (cost <= 1000) return 1;
    text += base::Format("{{\"name\": \"{0}\", \"ph\": \"X\", \"dur\": {1}, \"ts\": {2}, \"pid\": 1}},\n",
                         namePool[size_t(record.name)], cost, Stopwatch::Microseconds(record.start));
    return 11;
}

void WebGLCpuProfile::Update() {
    if (!writer) return;
    auto write = [this](size_t index, std::string& text) { return WriteRecord(records[index], text); };
    // At 11 for a written record and 1 for a skipped one, a budget of 1000 covers about 90 long
    // samples or 1000 short ones.
    if (writer->WriteSlice(records.size(), 1000, write)) CompleteReport();
}

void WebGLCpuProfile::CompleteReport() {
    std::string text = std::move(writer->text);
    writer.reset();
    // JSON allows no comma after the last element. If no sample was written, there is none to cut.
    if (text.ends_with(",\n")) text.resize(text.size() - 2);
    text += "]}";
    auto done = [this, keep = shared_from_this(), asked = std::exchange(waiting, {})](
                    bool succ, const std::string& info) {
        if (succ) {
            // After a failure the records stay for the next report. callStacks holds indexes into
            // them, so both are emptied together.
            records.clear();
            callStacks.clear();
        }
        AnswerAll(asked, succ, info);
    };
    Upload({{"cpuprofile.json", std::move(text), "application/json"}}, done);
}

}  // namespace QelEngine::WebGL
