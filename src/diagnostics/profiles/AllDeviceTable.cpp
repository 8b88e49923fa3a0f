/*
 * Runs reports one at a time and merges a device's lines into the two shared files of a table.
 * AllDeviceTable::Update fetches the ignore file, then the summary, lets the caller's function
 * change the lines in memory and uploads both. Each step starts in the callback of the one before.
 * ReadLines drops the header, and Send writes it anew.
 */
#include "diagnostics/profiles/AllDeviceTable.h"

#include "base/Format.h"
#include "delivery/WebGLLoadUtility.h"
#include "engine/Http.h"
#include "engine/Log.h"

namespace QelEngine::WebGL {

using Callback = WebGLBaseProfile::ReportCallback;

// ---- one after the other ------------------------------------------------------------------------

void ReportTurns::Add(const std::shared_ptr<void>& owner, Report report, Callback callback) {
    waiting.emplace_back(std::move(report), std::move(callback));
    if (!isBusy) Next(owner);
}

void ReportTurns::Next(const std::shared_ptr<void>& owner) {
    if (waiting.empty()) return;
    isBusy = true;
    // Moved out of the queue before the call, since a report may answer at once and Next then runs
    // again from inside it.
    const auto [report, callback] = std::move(waiting.front());
    waiting.pop_front();
    // `this` is captured bare; the owner held beside it keeps it valid only if these turns belong
    // to that owner.
    report([this, owner, callback = callback](bool succ, const std::string& info) {
        isBusy = false;
        if (callback) engine::Guarded([&] { callback(succ, info); });
        // The callback may have added a report, which Add started at once because isBusy was
        // already false. Going on regardless would run two together.
        if (!isBusy) Next(owner);
    });
}

// ---- the files ----------------------------------------------------------------------------------

static constexpr const char* MergeFailed = "合并汇总记录失败，{0}";

// Those below the header that aren't blank; nothing for a file that couldn't be fetched.
static std::optional<std::vector<std::string>> ReadLines(const engine::HttpResponse& response) {
    std::vector<std::string> lines;
    if (response.status == 404) return lines;  // nobody has reported yet
    if (!response.Ok()) return std::nullopt;
    const std::string text = base::ReplaceAll(response.Text(), "\r");  // of a tester's editor
    // A line of blanks becomes empty here, so that one erase below removes both sorts.
    for (const std::string_view line : base::Split(text, '\n'))
        lines.emplace_back(line.find_first_not_of(" \t") == line.npos ? std::string_view() : line);
    lines.erase(lines.begin());
    std::erase(lines, "");
    return lines;
}

static void Fetch(const std::string& name, const Callback& failed,
                  std::function<void(std::vector<std::string>)> then) {
    // Everything is captured by value, as the answer may come when the caller's references are
    // gone.
    WebGLProfiles::DownloadFile(name + ".csv", [=](const engine::HttpResponse& response) {
        if (auto lines = ReadLines(response))
            then(std::move(*lines));
        else
            failed(false, base::Format(MergeFailed, response.error));
    });
}

static void Send(const std::string& name, std::string text, const std::vector<std::string>& lines,
                 const Callback& done) {
    const auto& host = WebGLLoadUtility::WebGlLoadInterface();
    // Answering here too lets SendBoth's count come down to 0 without a host.
    if (!host) return done(false, "");
    text += '\n';
    for (const std::string& line : lines) (text += line) += '\n';
    host->UploadFile(base::Format("{0}_{1}.csv", name, WebGLProfiles::gameId), text, "application/csv", done);
}

// Answers with the summary's outcome, but only when both have arrived: the next merge must not fetch what is
// about to be replaced.
static void SendBoth(const AllDeviceTable& table, const AllDeviceLines& lines, const Callback& callback) {
    struct Sending {
        int left = 2;
        bool succ = false;
        std::string info;
    };
    // Shared by both callbacks, as the uploads may end in either order: left goes from 2 to 1 to
    // 0, and whichever is last answers.
    const auto sending = std::make_shared<Sending>();
    const auto end = [=] {
        if (--sending->left == 0) callback(sending->succ, sending->info);
    };
    Send(base::Format("{0}_summary", table.name), table.header, lines.summary,
         [=](bool succ, const std::string& info) {
             sending->succ = succ;
             sending->info = succ ? info : base::Format(MergeFailed, info);
             end();
         });
    Send(base::Format("{0}_ignore", table.name), table.ignoreHeader, lines.ignored,
         [=](bool, const std::string&) { end(); });
}

void AllDeviceTable::Update(std::function<void(AllDeviceLines&)> merge, const Callback& callback) const {
    // `*this` is copied, so the table itself may be gone before the answers come, but the texts
    // its pointers lead to must still be there.
    Fetch(base::Format("{0}_ignore", name), callback, [=, *this](std::vector<std::string> ignored) {
        Fetch(base::Format("{0}_summary", name), callback, [=, *this](std::vector<std::string> summary) {
            AllDeviceLines lines{std::move(summary), ignored};
            merge(lines);
            SendBoth(*this, lines, callback);
        });
    });
}

}  // namespace QelEngine::WebGL
