// Collects the errors and warnings of the client, its scripts and its page, and counts them over all devices.
#pragma once

#include <optional>

#include "diagnostics/profiles/AllDeviceTable.h"
#include "engine/LogListener.h"

namespace QelEngine::WebGL {

class WebGLErrorLogProfile final : public ReportingProfile {
public:
    static constexpr WebGLProfileType Kind = WebGLProfileType::WebGLErrorLogProfile;
    static void ReceiveHooks();
    WebGLErrorLogProfile() : ReportingProfile(Kind) {}

    void OnGameStop() override { listener.reset(); }
    void Start() override;
    void Stop(const Callback& callback) override;
    void GenerateReport(const std::shared_ptr<std::string>& to, const Callback& callBack) override;

    void ConsoleErrorLog(std::string_view errorLog);  // of the page
    void SetUseStackTrace(bool value) { isUseStackTrace = value; }
    void ReportLog(const Callback& callback);  // of what came since the last successful one

private:
    struct LogReportData {
        std::string timeStr, logMsg, stackTrace;
    };
    struct SummaryRecord;

    void Record(std::string_view condition, std::string_view stackTrace);
    std::string WriteReport() const;
    void UploadLog(const Callback& callback);

    std::optional<engine::LogListener> listener;
    std::vector<LogReportData> newRecordList;
    ReportTurns turns;
    int32_t count = 0;         // recorded so far
    int32_t summaryCount = 0;  // script errors in the last report
    bool isUseStackTrace = true;
};

}  // namespace QelEngine::WebGL
