/*
 * Turns log lines into records of time, message and stack trace, keeps them in a list and uploads
 * them as text. Lines reach Record from the engine's log listener and from the page's console
 * hook; ReportLog later sends the whole list. After a successful upload the same records are
 * merged into the table of all devices, and only when that has succeeded too do they leave the
 * list, so records of a failed report go out again with the next one.
 */
#include "diagnostics/profiles/WebGLErrorLogProfile.h"

#include "base/Format.h"
#include "core/QELTime.h"
#include "core/StringUtiltiy.h"

namespace QelEngine::WebGL {

static constexpr int32_t MaxCount = 10000;

void WebGLErrorLogProfile::ReceiveHooks() {
    Receive<&WebGLErrorLogProfile::ConsoleErrorLog>(ErrorLogHooks::ConsoleErrorLog);
}

void WebGLErrorLogProfile::Start() {
    ReportingProfile::Start();
    // The listener hands over no stack trace, so these records only get one that Record finds in
    // the text itself.
    listener.emplace([this](engine::LogLevel level, std::string_view text) {
        if (level >= engine::LogLevel::Warning) Record(text, {});
    });
}

void WebGLErrorLogProfile::Stop(const Callback& callback) {
    listener.reset();
    Collect(false);
    ReportLog(callback);
}

// ---- recording ----------------------------------------------------------------------------------

void WebGLErrorLogProfile::ConsoleErrorLog(std::string_view errorLog) { Record(errorLog, "[Console.JS]"); }

static std::string TrimStart(std::string text) {
    // For a text of nothing but blanks min turns npos into the size, so all of it is erased.
    return text.erase(0, std::min(text.find_first_not_of(" \t\r\n\v\f"), text.size()));
}

void WebGLErrorLogProfile::Record(std::string_view condition, std::string_view stackTrace) {
    static constexpr std::string_view Traceback = "stack traceback:";
    // The count does not go down when reported records leave the list, so after 10000 lines
    // nothing more is recorded.
    if (count >= MaxCount) return;
    ++count;
    LogReportData& record = newRecordList.emplace_back();
    record.timeStr = QELTime::GetLogerTimeStr();
    // The files separate their fields by commas.
    std::string message = base::ReplaceAll(std::string(condition), ",", "，");
    // A message that already begins with the current time string loses it, since the record holds
    // it separately, and the stack trace passed in is then left out.
    if (!record.timeStr.empty() && message.starts_with(record.timeStr))
        message = base::ReplaceAll(message, record.timeStr);
    else if (isUseStackTrace)
        record.stackTrace = base::ReplaceAll(std::string(stackTrace), ",", "，");
    message = TrimStart(std::move(message));

    if (const size_t at = message.find(Traceback); at != message.npos) {
        const size_t begin = at + Traceback.size();
        // Without a second marker find gives npos and substr runs to the end. With "E stack
        // traceback: A stack traceback: B" the message becomes "E " and the trace begins with " A
        // ", while B is dropped.
        record.stackTrace = message.substr(begin, message.find(Traceback, begin) - begin) + record.stackTrace;
        message = base::ReplaceAll(base::ReplaceAll(message.substr(0, at), "\n"), "\r");
    }
    record.logMsg = std::move(message);
}

// ---- reports ------------------------------------------------------------------------------------

// A line of the table of all devices.
struct WebGLErrorLogProfile::SummaryRecord {
    static constexpr size_t FewestFields = 3;

    static SummaryRecord Read(const std::vector<std::string_view>& fields) {
        // A line of three fields, or one whose count is not a number, reads as 0 times.
        const auto times = fields.size() > 3 ? base::ToInteger<int32_t>(fields[3]) : std::nullopt;
        return {std::string(fields[0]), std::string(fields[1]), std::string(fields[2]), times.value_or(0)};
    }
    static SummaryRecord Of(const LogReportData& data) {
        return {data.timeStr, OneLine(data.logMsg), OneLine(data.stackTrace), 1};
    }
    std::string Write() const {
        return base::Format("{0},{1},{2},{3}", timeStr, logMsg, stackTrace, reportTimes);
    }
    const std::string& Key() const { return logMsg; }
    const std::string& Name() const { return logMsg; }
    const std::string& Mark() const { return timeStr; }
    void Add(const SummaryRecord&) { ++reportTimes; }

    // A line break within a field would split the record over two lines of the table.
    static std::string OneLine(const std::string& text) {
        return base::ReplaceAll(base::ReplaceAll(text, "\n", "【换行】"), "\r", "【换行】");
    }

    std::string timeStr, logMsg, stackTrace;
    int32_t reportTimes;
};

static constexpr AllDeviceTable AllDevices{"alldevice_errorlog", "time,message,stacktrace,reportTimes",
                                           "ignoreMessage"};

std::string WebGLErrorLogProfile::WriteReport() const {
    std::string text;
    for (const LogReportData& record : newRecordList)
        text += base::Format(record.stackTrace.empty() ? "{0} {1}\n" : "{0} {1} stackTrace: {2}\n",
                             record.timeStr, record.logMsg, record.stackTrace);
    return text;
}

void WebGLErrorLogProfile::ReportLog(const Callback& callback) {
    turns.Add(
        shared_from_this(), [this](const Callback& done) { UploadLog(done); }, callback);
}

void WebGLErrorLogProfile::UploadLog(const Callback& callback) {
    if (newRecordList.empty()) return callback(true, "");
    std::string text = WriteReport();
    summaryCount = StringUtiltiy::GetMatchStrCount(text, "[Lua报错]");
    // More may be logged until the end.
    std::vector<SummaryRecord> fresh;
    for (const LogReportData& record : newRecordList) fresh.push_back(SummaryRecord::Of(record));
    // Only the records counted here are erased; lines logged during the upload stand behind them
    // in the list. This relies on no other report erasing from the front meanwhile, so reports go
    // through turns.
    const auto merged = [this, callback, reported = fresh.size()](bool succ, const std::string& info) {
        if (succ) newRecordList.erase(newRecordList.begin(), newRecordList.begin() + ptrdiff_t(reported));
        callback(succ, info);
    };
    Upload({{"errorlog.txt", std::move(text), "application/txt"}},
           [callback, merged, fresh = std::move(fresh)](bool succ, const std::string& info) {
               if (!succ) return callback(false, info);
               AllDevices.Update([fresh](AllDeviceLines& lines) { MergeRecords(lines, fresh); }, merged);
           });
}

void WebGLErrorLogProfile::GenerateReport(const std::shared_ptr<std::string>& to, const Callback& callBack) {
    ReportLog([this, to, callBack](bool succ, const std::string& info) {
        *to += base::Format("\n【ErrorLog】\n日志数: {0},  Lua报错：{1}, \n", count, summaryCount);
        // The number of lines covers everything recorded so far, that of script errors only the
        // last report that had records.
        callBack(succ, info);
    });
}

}  // namespace QelEngine::WebGL
