// The profiles in an engine of their own, and a host that takes their reports.
#pragma once

#include <gtest/gtest.h>

#include <map>

#include "core/QELTime.h"
#include "core/WebGLProfiles.h"
#include "delivery/IWebGLLoad.h"
#include "delivery/WebGLLoadUtility.h"
#include "support/TestEngine.h"

namespace test {

// Stands in for the host that takes uploads: it keeps each text under its name and reports success
// or failure as the test has set it. A second upload of the same name replaces the text in files,
// but adds another entry to names.
struct ReportHost : engine::Component, QelEngine::WebGL::IWebGLLoad {
    TYPED(ReportHost, engine::Component, "Test.ReportHost")

    void UploadFile(const std::string& name, const std::string& text, const std::string&,
                    const Callback_bool_string& callback) override {
        files[name] = text;
        names.push_back(name);
        if (isSlow)
            unanswered.push_back(callback);
        else
            callback(isWorking, "answer");
    }
    std::string GetReportTitle() override { return "hero"; }
    void Answer() {
        // The list is emptied before the first callback runs, so one that uploads again adds to a
        // fresh list and not to the one being walked. The result is isWorking as it is now, not as
        // it was at the upload.
        for (const auto& callback : std::exchange(unanswered, {})) callback(isWorking, "answer");
    }

    std::map<std::string, std::string> files;  // the last ones
    std::vector<std::string> names;            // in the order in which they came
    std::vector<Callback_bool_string> unanswered;
    bool isWorking = true, isSlow = false;
};

class ProfileWorld : public testing::Test {
protected:
    using Kind = QelEngine::WebGL::WebGLProfileType;
    using Registry = QelEngine::WebGL::WebGLProfiles;

    ProfileWorld() {
        // The type has to be known to the engine before a component of it is added.
        world.engine.types.Add<ReportHost>();
        host = engine::SceneObject::Create("host")->AddComponent<ReportHost>();
        QelEngine::WebGL::WebGLLoadUtility::SetWebGlLoadInterface(host);
        Registry::OpenProfile();
        Frame();
    }
    ~ProfileWorld() override {
        // The body runs before the members go, so the profiles stop while the engine and the host
        // still exist.
        Registry::OnGameStop();
        QelEngine::WebGL::WebGLLoadUtility::SetWebGlLoadInterface(nullptr);
    }

    void Frame(float seconds = 1.0f / 60) {
        // The engine's clock moves first, then QELTime follows it, and only then do the profiles
        // update, so that they see the time of this frame.
        world.Step(seconds);
        QelEngine::QELTime::Update();
        Registry::Update();
    }
    static void Start(Kind kind) { Registry::GetProfile(kind)->Start(); }
    void Stop(Kind kind) { Registry::GetProfile(kind)->Stop(Note()); }
    // Its part of the combined report.
    std::string Section(Kind kind) {
        // The text is shared with the report, which may be filled in during later frames. Five are
        // run before it is read.
        auto text = std::make_shared<std::string>();
        Registry::GetProfile(kind)->GenerateReport(text, Note());
        for (int i = 0; i < 5; ++i) Frame();
        return *text;
    }
    QelEngine::WebGL::WebGLBaseProfile::ReportCallback Note() {
        // Holds a pointer to the fixture, so it may not be called after the test has ended.
        return [this](bool succ, const std::string&) { answers.push_back(succ); };
    }

    test::TestEngine world;
    engine::Ref<ReportHost> host;
    std::vector<bool> answers;
};

}  // namespace test
