// Has the scripts' own profiler measure, and turns what it finds into reports.
#pragma once

#include <optional>

#include "diagnostics/profiles/AllDeviceTable.h"
#include "diagnostics/profiles/SubViewProfile.h"

namespace QelEngine::WebGL {

enum class LuaProfileType : int32_t { CPU, Summary, Memory };  // as the scripts know them

class WebGLLuaProfile final : public SubViewProfile {
public:
    static constexpr WebGLProfileType Kind = WebGLProfileType::WebGLLuaProfile;
    WebGLLuaProfile() : SubViewProfile(Kind) {}

    struct LuaActions {
        std::function<void(int32_t)> start = [](int32_t) {};
        std::function<std::string()> stop = [] { return std::string(); };
        std::function<std::string()> getInfo = [] { return std::string(); };  // so far
        std::function<bool()> isNeedComplete = [] { return false; };
    };
    void SetLuaAction(LuaActions actions) { lua = std::move(actions); }
    // Which one starts by itself.
    void SetIsAutoLuaProfile(bool isCpu, bool isSummary, bool isMem);

    void Update() override;
    void OnEnterGameScene() override;
    void GenerateReport(const std::shared_ptr<std::string>& to, const Callback& callBack) override;

private:
    struct LuaRecordItem;

    void CreateView() override;
    void OnClick(LuaProfileType type);
    void ShowLabel(LuaProfileType type);
    void StopAndReport();
    void Report(const std::string& content, const Callback& callBack);
    void UploadReport(LuaProfileType type, const std::string& content, const Callback& callBack);
    void UploadSummary(const std::string& content, const Callback& callBack);

    LuaActions lua;
    std::optional<LuaProfileType> autoStart, running;
    LuaProfileType profileType = LuaProfileType::CPU;  // the last started
    ReportTurns turns;
    int32_t fileCount = 0;     // CPU traces written
    int32_t summaryCount = 0;  // lines of the last summary
    float nextCheckAutoReportTime = 0;
};

}  // namespace QelEngine::WebGL
