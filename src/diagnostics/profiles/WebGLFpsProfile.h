// The frame rate, second by second: its average, the longest frame, the scripts' share.
#pragma once

#include "diagnostics/profiles/GraphProfile.h"
#include "diagnostics/profiles/Stopwatch.h"

namespace QelEngine::WebGL {

class WebGLFpsProfile final : public GraphProfile {
public:
    static constexpr WebGLProfileType Kind = WebGLProfileType::WebGLFpsProfile;
    static void ReceiveHooks();
    WebGLFpsProfile() : GraphProfile(Kind) {}

    void Start() override;
    void Stop(const Callback& callback) override;
    void Update() override;
    void GenerateReport(const std::shared_ptr<std::string>& to, const Callback& callBack) override;

    void BeginModuleCall(FPSModuleType module);
    void EndModuleCall(FPSModuleType module);

private:
    // Of the frames since the last one; script times in ticks.
    struct RecordItem {
        int32_t time = 0;
        float avgFps = 0, maxFrameTime = 0;
        int32_t maxLuaFrameTime = 0;
    };
    struct ModuleCall {
        int32_t since = 0, totalCostTime = 0;  // of this frame
    };
    // As of the last report that had records.
    struct Summary {
        float avgFps = 0, lowFps = 0, luaAvgCost = 0;
    };

    float GetLuaAvgCost() const;  // milliseconds
    std::string WriteGraph();

    FrameRing frames;
    std::vector<RecordItem> recordList;
    RecordItem current;  // its time: of the last record, or of the first frame
    float timer = 0;
    int32_t frameCounter = 0;
    std::array<ModuleCall, size_t(FPSModuleType::MaxCount)> moduleCalls;
    int32_t maxLuaFrameTime = 0;  // of all records
    Stopwatch watch;
    Summary summary;
};

}  // namespace QelEngine::WebGL
