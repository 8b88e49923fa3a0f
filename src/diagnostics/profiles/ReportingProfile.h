// Base of the profiles that collect from Start to Stop: their flag, the way of the client's hooks to them,
// and the upload of what they have found.
#pragma once

#include <vector>

#include "core/WebGLProfiles.h"

namespace QelEngine::WebGL {

// One file of a report; its name begins with the report's title.
struct ReportFile {
    std::string suffix;  // "ab.csv"
    std::string text;
    std::string mimeType = "application/csv";
};

// What waits for an upload may hold the profile by `shared_from_this()`.
class ReportingProfile : public WebGLBaseProfile, public std::enable_shared_from_this<ReportingProfile> {
public:
    using Callback = ReportCallback;

    void Start() override { Collect(true); }

    // Answers exactly once, also without a host. One file after the other; the last one's outcome counts.
    static void Upload(std::vector<ReportFile> files, const ReportCallback& callback);

protected:
    explicit ReportingProfile(WebGLProfileType type) : kind(type) {}

    bool IsOpen() const { return collectingProfiles[size_t(kind)]; }
    void Collect(bool value) { collectingProfiles[size_t(kind)] = value; }

    // For a report that takes a while: who asks again meanwhile waits with the others.
    using Waiting = std::vector<ReportCallback>;
    static void AnswerAll(const Waiting& waiting, bool succ, const std::string& info);

    // A part of the combined report that has a title only: its figures stand in the files.
    static void AddSection(std::string& to, std::string_view title);

private:
    const WebGLProfileType kind;
};

// One whose whole report is a table.
class TableProfile : public ReportingProfile {
public:
    void Stop(const Callback& callback) final;
    void GenerateReport(const std::shared_ptr<std::string>& to, const Callback& callBack) final;

protected:
    TableProfile(WebGLProfileType type, const char* fileSuffix, const char* sectionTitle)
        : ReportingProfile(type), suffix(fileSuffix), title(sectionTitle) {}

private:
    virtual std::string WriteTable() = 0;
    void Report(const Callback& callback) { Upload({{suffix, WriteTable()}}, callback); }

    const char *const suffix, *const title;
};

// The profile of that kind in the registry; P tells its kind as `P::Kind`.
template <class P>
std::shared_ptr<P> ProfileOf() {
    return std::dynamic_pointer_cast<P>(WebGLProfiles::GetProfile(P::Kind));
}

// Brings what a hook tells to a member of the profile:
//     Receive<&WebGLABProfile::OnUseBundle>(ABHooks::OnUseBundle);
template <auto member, class Hook>
void Receive(Hook& hook) {
    hook.receiver = []<class P, class... A>(void (P::*)(A...)) -> void (*)(A...) {
        return [](A... args) {
            if (const auto profile = ProfileOf<P>()) ((*profile).*member)(args...);
        };
    }(member);
}

}  // namespace QelEngine::WebGL
