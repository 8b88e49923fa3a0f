/*
 * Keeps a timed list of entries while the log is open and not yet complete. Each Log method checks
 * that, stamps its entry with the engine's real time and hands it to Add; the address table pairs
 * a finished download with its request. TryCompleteLoginLog stops the recording but leaves the
 * entries, so Report can still send them, and OnGameStop drops them. Nothing here takes a lock, so
 * the calls must not overlap between threads.
 */
#include "core/WebGLLoginLog.h"

#include <unordered_map>

#include "base/Format.h"
#include "base/Parse.h"
#include "core/WebGLProfiles.h"
#include "engine/Engine.h"

namespace QelEngine::WebGL {

namespace {

struct State {
    std::vector<WebGLLoginLog::LogItem> allLogList;
    std::unordered_map<std::string, float> downloadLogDic;  // when each address was first asked for
};
State state;

// Both flags count: after completion, Open sets `isOpenLog` again, but nothing is recorded until
// OnGameStop clears `IsAllStepComplete`.
bool IsRecording() { return WebGLLoginLog::isOpenLog && !WebGLLoginLog::IsAllStepComplete; }
float Now() { return engine::Current().time.Realtime(); }

void Add(WebGLLoginLog::LogItem item) {
    if (WebGLLoginLog::isConsole) engine::LogError(item.log);
    state.allLogList.push_back(std::move(item));
}

}  // namespace

void WebGLLoginLog::TryCompleteLoginLog() {
    // A log that was never opened isn't marked complete, so it can still be opened later.
    if (!IsRecording()) return;
    isOpenLog = false;
    IsAllStepComplete = true;
}

void WebGLLoginLog::OnGameStop() {
    isOpenLog = IsAllStepComplete = false;
    auto old = std::exchange(state, {});
}

void WebGLLoginLog::LogStep(const std::string& stepName) {
    if (!IsRecording()) return;
    const float now = Now();
    Add({LogType::Step, base::Format("【Step {0}】{1}", now, stepName), now});
}

void WebGLLoginLog::LogReqDownload(const std::string& url, int32_t size) {
    if (!IsRecording()) return;
    const float now = Now();
    // Keeps the first time if the address is asked for again, so a retry counts the wait from the
    // first request.
    state.downloadLogDic.try_emplace(url, now);
    Add({LogType::Download,
         base::Format("【ReqDownload {0}】{1}, size={2}kb", now, base::WithoutQuery(url), size / 1024), now});
}

void WebGLLoginLog::LogDownloadComplete(const std::string& url, int32_t size) {
    if (!IsRecording()) return;
    const float now = Now();
    const auto request = state.downloadLogDic.find(url);
    // Asked for at 12.5 and done at 14 gives 1.5; a download whose request wasn't recorded, such
    // as one begun before Open, costs 0.
    const float cost = request == state.downloadLogDic.end() ? 0 : now - request->second;
    Add({LogType::Download,
         base::Format("【DownloadEnd {0}】{1}, size={2}kb, time={3}", now, base::WithoutQuery(url),
                      size / 1024, cost),
         now, size, cost});
}

void WebGLLoginLog::LogWWW(const std::string& url, int32_t size) {
    if (!IsRecording()) return;
    const float now = Now();
    Add({LogType::WWW, base::Format("【WWW {0}】{1}, size={2}kb", now, url, size / 1024), now});
}

void WebGLLoginLog::LogSocketMsg(const std::string& msg) {
    if (!IsRecording()) return;
    const float now = Now();
    Add({LogType::Socket, base::Format("【Socket {0}】{1}", now, msg), now});
}

std::string WebGLLoginLog::GetSummaryLog() {
    struct {
        int count = 0;
        int64_t size = 0;
        float cost = 0;
    } sums[int(LogType::Socket) + 1];
    // Only entries from LogDownloadComplete carry a size and a cost; the others add the defaults
    // of 0.
    for (const LogItem& item : state.allLogList) {
        auto& sum = sums[int(item.logType)];
        ++sum.count;
        sum.size += item.size;
        sum.cost += item.costTime;
    }
    const auto& downloads = sums[int(LogType::Download)];
    // The size is in whole units of 1048576 bytes, rounded down: 3000000 bytes show as 2.
    return base::Format("下载总数:{0}, 总大小:{1}M, 总时间:{2}\n", downloads.count, downloads.size / 1048576,
                        downloads.cost) +
           base::Format("WWW总数:{0}\n", sums[int(LogType::WWW)].count) +
           base::Format("CPU耗时:{0}\n", sums[int(LogType::Call)].cost);
}

std::string WebGLLoginLog::GetLogContent(const std::vector<LogItem>& list) {
    std::string content;
    for (const LogItem& item : list) content += item.log + '\n';
    return content;
}

void WebGLLoginLog::Report(const ReportCallback& callback) {
    if (!uploadFile) return callback(false, "");
    uploadFile(base::Format("{0}_login_alllog.txt", WebGLProfiles::GetTitle()),
               GetSummaryLog() + GetLogContent(state.allLogList), "application/txt", callback);
}

void WebGLLoginLog::GenerateReport(const std::shared_ptr<std::string>& sb, const ReportCallback& callBack) {
    // The upload may answer late, so the lambda holds a share of the text. This log's part is
    // added before `callBack` hears, whether or not the upload succeeded.
    Report([sb, callBack](bool ok, const std::string& info) {
        AnalyzeReport(*sb);
        callBack(ok, info);
    });
}

void WebGLLoginLog::AnalyzeReport(std::string& sb) { sb += "\n【Login】\n待完善\n"; }

}  // namespace QelEngine::WebGL
