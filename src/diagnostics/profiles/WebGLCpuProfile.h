// Times named samples, one inside the other, and reports them as a trace that browsers can show.
#pragma once

#include <optional>

#include "diagnostics/profiles/ReportingProfile.h"
#include "diagnostics/profiles/Stopwatch.h"
#include "diagnostics/profiles/Timeline.h"

namespace QelEngine::WebGL {

class WebGLCpuProfile final : public ReportingProfile {
public:
    static constexpr WebGLProfileType Kind = WebGLProfileType::WebGLCpuProfile;
    static void ReceiveHooks();
    WebGLCpuProfile() : ReportingProfile(Kind) {}

    void Start() override;
    void Stop(const Callback& callback) override;
    void Update() override;  // writes on at the report

    void Begin(std::string_view name);
    void End();  // of the sample begun last

private:
    struct Record {
        int32_t name, start, cost;  // index, ticks, ticks
    };

    int32_t WriteRecord(const Record& record, std::string& text) const;
    void CompleteReport();

    std::vector<std::string> namePool;
    std::vector<Record> records;     // until a report has arrived
    std::vector<size_t> callStacks;  // the open samples
    Stopwatch watch;
    std::optional<SlicedWriter> writer;  // while a report is being written
    Waiting waiting;
};

}  // namespace QelEngine::WebGL
