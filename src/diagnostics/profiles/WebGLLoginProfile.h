// The start-up log as a profile.
#pragma once

#include "core/WebGLLoginLog.h"
#include "diagnostics/profiles/ReportingProfile.h"

namespace QelEngine::WebGL {

// Puts the start-up log behind the common profile interface: starting opens the log, and stopping
// or a combined report passes the callback on to it, so the log itself holds the data.
class WebGLLoginProfile final : public ReportingProfile {
public:
    static constexpr WebGLProfileType Kind = WebGLProfileType::WebGLLoginProfile;
    WebGLLoginProfile() : ReportingProfile(Kind) {}

    void OnGameStop() override { WebGLLoginLog::OnGameStop(); }
    void Start() override {
        ReportingProfile::Start();
        WebGLLoginLog::Open();
    }
    void Stop(const Callback& callback) override {
        // Collecting ends before the log is reported.
        Collect(false);
        WebGLLoginLog::Report(callback);
    }
    void GenerateReport(const std::shared_ptr<std::string>& sb, const Callback& callBack) override {
        WebGLLoginLog::GenerateReport(sb, callBack);
    }
};

}  // namespace QelEngine::WebGL
