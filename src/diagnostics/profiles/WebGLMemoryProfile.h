// The client's memory, second by second, with its peaks and what other services note about theirs.
#pragma once

#include <optional>

#include "diagnostics/profiles/GraphProfile.h"

namespace QelEngine::WebGL {

class WebGLMemoryProfile final : public GraphProfile {
public:
    static constexpr WebGLProfileType Kind = WebGLProfileType::WebGLMemoryProfile;
    static void ReceiveHooks();
    WebGLMemoryProfile() : GraphProfile(Kind) {}

    void Stop(const Callback& callback) override;
    void Update() override;
    void GenerateReport(const std::shared_ptr<std::string>& to, const Callback& callBack) override;

    void AddMemoryLog(std::string_view log);

private:
    struct Figures {
        float mono = 0, reserve = 0, graphic = 0, lua = 0;  // MiB
    };
    struct MemItem : Figures {
        int32_t time = 0;
    };

    void Sample();
    void Report(const Callback& callback);
    void WriteGraph();

    std::vector<MemItem> memList;
    Figures peaks;
    int32_t lastCalcMemTime = 0;
    std::string memLog;                  // lines
    std::optional<SlicedWriter> writer;  // while a graph is being written
    size_t reported = 0;                 // samples that earlier graphs hold
    Waiting waiting;
};

}  // namespace QelEngine::WebGL
