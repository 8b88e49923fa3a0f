/*
 * Uploads the files of a report in turn and holds what table profiles do when they stop or join
 * the combined report. Both ways lead through Report to Upload, and from there UploadNext calls
 * itself out of each file's callback until the list is through.
 */
#include "diagnostics/profiles/ReportingProfile.h"

#include "base/Format.h"
#include "delivery/WebGLLoadUtility.h"
#include "engine/Log.h"

namespace QelEngine::WebGL {

static void UploadNext(std::shared_ptr<std::vector<ReportFile>> files, size_t next,
                       const WebGLBaseProfile::ReportCallback& callback) {
    const auto& host = WebGLLoadUtility::WebGlLoadInterface();
    // An empty list ends here as well, and so does a host that goes away between two files: the
    // caller hears a failure instead of waiting forever.
    if (next >= files->size() || !host) {
        if (callback) callback(false, "");
        return;
    }
    const ReportFile& file = (*files)[next];
    host->UploadFile(base::Format("{0}_{1}", WebGLProfiles::GetTitle(), file.suffix), file.text,
                     file.mimeType, [=](bool succ, const std::string& info) {
                         if (next + 1 < files->size()) return UploadNext(files, next + 1, callback);
                         if (callback) callback(succ, info);
                     });
}

void ReportingProfile::Upload(std::vector<ReportFile> files, const ReportCallback& callback) {
    UploadNext(std::make_shared<std::vector<ReportFile>>(std::move(files)), 0, callback);
}

void ReportingProfile::AnswerAll(const Waiting& waiting, bool succ, const std::string& info) {
    for (const ReportCallback& callback : waiting)
        if (callback) engine::Guarded([&] { callback(succ, info); });
}

void ReportingProfile::AddSection(std::string& to, std::string_view title) {
    to += base::Format("\n【{0}】\n待完善\n", title);
}

void TableProfile::Stop(const Callback& callback) {
    // The flag falls before the table is written, so IsOpen is already false by then.
    Collect(false);
    Report(callback);
}

void TableProfile::GenerateReport(const std::shared_ptr<std::string>& to, const Callback& callBack) {
    // Copies the title's pointer instead of holding `this`, so the answer doesn't need the
    // profile.
    Report([to, callBack, title = title](bool succ, const std::string& info) {
        AddSection(*to, title);
        callBack(succ, info);
    });
}

}  // namespace QelEngine::WebGL
