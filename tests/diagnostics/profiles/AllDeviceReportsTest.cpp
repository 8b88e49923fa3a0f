// What devices merge into common tables on the report server: errors, and the scripts' hot functions.
#include <gmock/gmock.h>

#include "core/QELEngine.h"
#include "core/RegisterTypes.h"
#include "diagnostics/profiles/Profiles.h"
#include "diagnostics/profiles/WebGLErrorLogProfile.h"
#include "diagnostics/profiles/WebGLLuaProfile.h"
#include "engine/AuthoredData.h"
#include "render/RegisterTypes.h"
#include "support/HttpServer.h"
#include "support/ProfileWorld.h"
#include "ui/RegisterTypes.h"
#include "ui/controls/Button.h"

using namespace QelEngine::WebGL;
using testing::ElementsAre;

namespace {

// Plays several devices one after another against one host and one server. A profile fetches the
// common table, merges its own rows into it and uploads the result, which Publish then makes the
// answer to the next fetch.
class AllDeviceReports : public test::ProfileWorld {
protected:
    AllDeviceReports() {
        core::RegisterTypes(world.engine.types);
        render::RegisterTypes(world.engine.types);
        ui::RegisterTypes(world.engine.types);
        QelEngine::QELEngine::OnFirstSceneLoaded();
        QelEngine::QELEngine::StartUpEngine();
        diagnostics::ConnectProfiles();
        Registry::SetReportUrl(server.Url("/profile/report"), "px");
        NewDevice();
    }

    // Restarting the registry drops what the profiles collected, while the host's files and the
    // server's answers stay. The next run thus looks like another device.
    void NewDevice() {
        Registry::OnGameStop();
        Registry::OpenProfile();
    }
    void Finish() {
        for (int i = 0; i < 10; ++i) Frame();
    }
    // The server hands out what was uploaded.
    void Publish() {
        for (const auto& [name, text] : host->files) server.On("/json/" + name, {.body = text});
    }
    static std::string Stamp() { return QelEngine::QELTime::GetLogerTimeStr(); }

    test::HttpServer server;
};

constexpr auto ErrorLog = WebGLProfileType::WebGLErrorLogProfile;
constexpr const char* Errors = "alldevice_errorlog_summary_px.csv";
constexpr const char* IgnoredErrors = "alldevice_errorlog_ignore_px.csv";

TEST_F(AllDeviceReports, ErrorsAreWrittenInOneLineEach) {
    engine::LogError("before the start");
    Start(ErrorLog);
    // A second start must not record messages twice. Five are expected, without the one logged
    // before the start and the info.
    Start(ErrorLog);
    const std::string now = Stamp();
    engine::LogInfo("not this");
    // Leading blanks go, and the comma becomes a full-width one. Time stamps inside a message, as
    // in the next one, are removed because the line gets its own in front.
    engine::LogWarning("  a, b");
    engine::LogError(now + " c" + now);
    // The tag stands twice in this one message, and the Lua count is 2. The line break before the
    // second goes, and "stack traceback:" turns into "stackTrace:".
    engine::LogException("[Lua报错] d\r\n[Lua报错]stack traceback:\n\tmain, chunk");
    ErrorLogHooks::ConsoleErrorLog("e");
    ProfileOf<WebGLErrorLogProfile>()->SetUseStackTrace(false);
    ErrorLogHooks::ConsoleErrorLog("f");
    EXPECT_EQ(Section(ErrorLog), "\n【ErrorLog】\n日志数: 5,  Lua报错：2, \n");
    EXPECT_EQ(host->files["hero_errorlog.txt"], now + " a， b\n" + now + " c\n" + now +
                                                    " [Lua报错] d[Lua报错] stackTrace: \n\tmain， chunk\n" +
                                                    now + " e stackTrace: [Console.JS]\n" + now + " f\n");
}

TEST_F(AllDeviceReports, ErrorsAreCountedOverAllDevices) {
    std::string first;
    for (int device = 0; device < 3; ++device) {
        NewDevice();
        Start(ErrorLog);
        // The merged row keeps the time of the first device. The count goes 1, 2, 3, as each
        // device fetches the table that the one before it left.
        if (first.empty()) first = Stamp();
        engine::LogError("two\nlines");
        Stop(ErrorLog);
        Finish();
        Publish();
    }
    EXPECT_EQ(host->files[Errors],
              "time,message,stacktrace,reportTimes\n" + first + ",two【换行】lines,,3\n");

    // A row marked 【ignore】 leaves the table and its message moves to the list of ignored ones, so
    // the same error logged next adds no row. The other row passes through unchanged, and lines
    // may end in \r\n.
    server.On(std::string("/json/") + Errors,
              {.body = "head\r\n【ignore】1,two【换行】lines,,3\r\n2,other,,4\r\n"});
    Start(ErrorLog);
    engine::LogError("two\nlines");
    Stop(ErrorLog);
    Finish();
    EXPECT_EQ(host->files[Errors], "time,message,stacktrace,reportTimes\n2,other,,4\n");
    EXPECT_EQ(host->files[IgnoredErrors], "ignoreMessage\ntwo【换行】lines\n");
    EXPECT_THAT(answers, ElementsAre(true, true, true, true));
}

TEST_F(AllDeviceReports, ATableThatCouldNotBeFetchedStaysAsItIs) {
    // After a 500 nobody knows what the table holds, so it is not written over and the answer is
    // false. Just the device's own file is uploaded.
    server.On(std::string("/json/") + Errors, {.status = 500});
    Start(ErrorLog);
    engine::LogError("a");
    Stop(ErrorLog);
    Finish();
    EXPECT_THAT(answers, ElementsAre(false));
    EXPECT_THAT(host->names, ElementsAre("hero_errorlog.txt"));

    // A 404 means that there is no table yet, so a new one is begun. The error from the failed try
    // is still there and counts once.
    server.On(std::string("/json/") + Errors, {.status = 404});
    Stop(ErrorLog);
    Finish();
    EXPECT_THAT(answers, ElementsAre(false, true));
    EXPECT_THAT(host->files[Errors], testing::HasSubstr(",a,,1\n"));
}

TEST_F(AllDeviceReports, ReportsAtOnceLoseAndDoubleNothing) {
    Start(ErrorLog);
    engine::LogError("early");
    // The slow host holds its answers back until Answer is called, so the second report starts
    // while the first is under way.
    host->isSlow = true;
    auto text = std::make_shared<std::string>();
    Registry::GetProfile(ErrorLog)->GenerateReport(text, Note());
    engine::LogError("late");
    Stop(ErrorLog);
    // Rounds of answering, merging and publishing let the later report fetch what the earlier one
    // wrote. The error early lies before both reports and must still count once.
    for (int i = 0; i < 8; ++i) {
        host->Answer();
        Finish();
        Publish();
    }
    EXPECT_THAT(answers, ElementsAre(true, true));
    EXPECT_THAT(host->files[Errors],
                testing::AllOf(testing::HasSubstr(",early,,1\n"), testing::HasSubstr(",late,,1\n")));
}

TEST_F(AllDeviceReports, ErrorsAreRecordedUpToALimitAndNotAfterARestart) {
    Start(ErrorLog);
    // Held here so that the profile can be asked after the registry was stopped. Of 10001 errors
    // 10000 are recorded, and the one logged after the stop is not.
    const auto old = Registry::GetProfile(ErrorLog);
    for (int i = 0; i < 10001; ++i) engine::LogError("x");
    Registry::OnGameStop();
    engine::LogError("after");
    auto text = std::make_shared<std::string>();
    old->GenerateReport(text, Note());
    const std::string& report = host->files["hero_errorlog.txt"];
    EXPECT_EQ(std::count(report.begin(), report.end(), '\n'), 10000);
    EXPECT_THAT(report, testing::Not(testing::HasSubstr("after")));
}

// ---- the scripts' functions ---------------------------------------------------------------------

class ScriptProfile : public AllDeviceReports {
protected:
    // With the button of the profile in a window.
    std::shared_ptr<WebGLLuaProfile> Open() {
        const auto profile = ProfileOf<WebGLLuaProfile>();
        // The template becomes child 0 and LuaProfile child 1. The view's buttons start at 2,
        // which Click and Label count on.
        panel = engine::SceneObject::Create("panel");
        const auto button = engine::SceneObject::Create("template", panel);
        button->AddComponent<Button>();
        engine::SceneObject::Create("label", button)->AddComponent<Text>();
        profile->SetView(button, nullptr, engine::SceneObject::Create("LuaProfile", panel));
        // The actions read result and isComplete when they are called, so a test can change both
        // between two clicks.
        profile->SetLuaAction(
            {.start = [this](int32_t type) { calls.push_back("start " + std::to_string(type)); },
             .stop =
                 [this] {
                     calls.push_back("stop");
                     return result;
                 },
             .getInfo = [this] { return result; },
             .isNeedComplete = [this] { return isComplete; }});
        return profile;
    }
    // Of the view's buttons, which follow the profile's own.
    void Click(size_t button) { panel->Children()[2 + button]->Get<Button>()->OnSubmit({}); }
    std::string Label(size_t button) {
        return panel->Children()[2 + button]->GetInChildren<Text>(true)[0]->GetText();
    }

    engine::Ref<engine::SceneObject> panel;
    std::vector<std::string> calls;
    std::string result;
    bool isComplete = false;
};
// Places of the buttons, not the numbers passed to start: Memory is button 1 but starts as 2.
enum { Cpu, Memory, Summary };

TEST_F(ScriptProfile, OnlyOneKindRunsAtATime) {
    const auto profile = Open();
    profile->SetIsAutoLuaProfile(true, true, false);
    profile->Start();
    EXPECT_EQ(Label(Cpu) + Label(Memory) + Label(Summary), "结束Cpu开始Mem开始监测");
    result = "{}";
    // Over these two frames the finished run is stopped once and begun again once, which gives
    // hero_luacpu0.json.
    isComplete = true;
    Frame();
    Frame();
    isComplete = false;
    // Cpu is running again, so it is stopped and saved as hero_luacpu1.json before Memory starts.
    Click(Memory);
    EXPECT_EQ(Label(Cpu) + Label(Memory) + Label(Summary), "开始Cpu结束Mem开始监测");
    result = "a,b,1,2,3,4,5";
    Click(Memory);
    EXPECT_THAT(calls, ElementsAre("start 0", "stop", "start 0", "stop", "start 2", "stop"));
    EXPECT_THAT(host->names, ElementsAre("hero_luacpu0.json", "hero_luacpu1.json", "hero_luamem.csv"));
    EXPECT_EQ(Section(WebGLProfileType::WebGLLuaProfile), "");
    profile->Stop(Note());
    EXPECT_FALSE(panel->Children()[2]->IsActive());
}

TEST_F(ScriptProfile, HotFunctionsAreMergedOverAllDevices) {
    // Each column keeps its largest figure and is not summed: costTime is 1, 10 and 5 on the three
    // devices and ends as 10. The number of reports goes into reportTimes.
    for (const char* figures : {"1,20,3,40,5", "10,2,30,4,50", "5,5,5,5,5"}) {
        NewDevice();
        Open()->Start();
        Click(Summary);
        result = std::string("ui,Bag.open,") + figures + "\n";
        EXPECT_EQ(Section(WebGLProfileType::WebGLLuaProfile), "\n【LuaSummaryProfile】\n热点函数个数：2, \n");
        Publish();
    }
    constexpr const char* Header =
        "tag, name, costTime(ms), totalCostTime(ms), costMem, totalCostMem(ms), totalCount, reportTimes\n";
    // Being a reference, it shows the new table after the next report.
    const std::string& summary = host->files["alldevice_lua_summary_px.csv"];
    EXPECT_EQ(summary, std::string(Header) + "ui,Bag.open,10,20,30,40,50,3\n");

    // Tag and name together make a row, so net,Bag.open does not add to ui,Bag.open, whose count
    // stays 3.
    result = "【ignore】,Bag.close,1,1,1,1,1\nnet,Bag.open,1,1,1,1,1";
    Section(WebGLProfileType::WebGLLuaProfile);
    EXPECT_EQ(summary, std::string(Header) + "ui,Bag.open,10,20,30,40,50,3\nnet,Bag.open,1,1,1,1,1,1\n");
    EXPECT_EQ(host->files["alldevice_lua_ignore_px.csv"], "ignoreFunction\nBag.close\n");
}

}  // namespace
