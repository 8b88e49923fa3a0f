// Start-up milestones with their times, kept until the game scene is entered and uploaded as one report.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace QelEngine::WebGL {

class WebGLLoginLog {
public:
    enum class LogType : int32_t { Step, Call, Download, WWW, Socket };
    struct LogItem {
        LogType logType;
        std::string log;
        float time = 0;  // seconds since the process began
        int32_t size = 0;
        float costTime = 0;
    };
    using ReportCallback = std::function<void(bool ok, const std::string& info)>;

    // Asked by callers before they build a text.
    static inline bool isOpenLog = false;
    static inline bool IsAllStepComplete = false;  // for good, until a restart
    static inline bool isConsole = false;          // writes each entry to the error log, too

    static void Open() { isOpenLog = true; }
    static void TryCompleteLoginLog();
    static void OnGameStop();

    static void LogStep(const std::string& stepName);
    static void LogReqDownload(const std::string& url, int32_t size);
    static void LogDownloadComplete(const std::string& url, int32_t size);
    static void LogWWW(const std::string& url, int32_t size);
    static void LogSocketMsg(const std::string& msg);

    // Sends a file; the client's host does it.
    static inline void (*uploadFile)(const std::string& fileName, const std::string& content,
                                     const std::string& mimeType, const ReportCallback& callback) = nullptr;

    static std::string GetSummaryLog();
    static std::string GetLogContent(const std::vector<LogItem>& list);
    static void Report(const ReportCallback& callback);
    // Uploads the report and adds this log's part to the text `sb` of the combined one.
    static void GenerateReport(const std::shared_ptr<std::string>& sb, const ReportCallback& callBack);
    static void AnalyzeReport(std::string& sb);
};

}  // namespace QelEngine::WebGL
