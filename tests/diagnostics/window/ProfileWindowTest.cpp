// The whole client in profile mode, with a tester at the panel.
#include "diagnostics/window/ProfileWindow.h"

#include <gmock/gmock.h>

#include <random>

#include "base/Format.h"
#include "content/ArchiveWriter.h"
#include "core/QELTime.h"
#include "core/SystemInfos.h"
#include "core/WebGLGameEngineEvent.h"
#include "core/WebGLProfiles.h"
#include "diagnostics/window/WebGLAutomatedProfile.h"
#include "platform/JsToGame.h"
#include "platform/WebGLPlayerPrefs.h"
#include "support/ProfilePanel.h"
#include "support/ScriptState.h"
#include "support/Soak.h"
#include "support/TestClient.h"

using namespace QelEngine::WebGL;
using nlohmann::json;

namespace {

// Builds the JSON of one scene object. Without a component the components list stays empty rather
// than missing, so a caller can push onto it, as SceneWithPanel does for its root.
json Node(const char* name, const char* component = nullptr, json children = json::array()) {
    json components = json::array();
    if (component) components.push_back({{"type", std::string("Engine.UI.") + component}});
    return {{"name", name}, {"components", components}, {"children", children}};
}

// The names and the nesting are a contract with the tests, which look up GameRoot/ProfileWindow
// and, below that, BackGround/ConsoleTxt. The root's profileViewGo refers to the window by name,
// so renaming a node means changing these places together.
std::string SceneWithPanel() {
    const json label = json::array({Node("Text", "Text")});
    const json panel =
        Node("Panel", nullptr,
             json::array({Node("CommonBtn1", "Button", label), Node("CommonBtn2", "Button", label),
                          Node("GenerateReportsBtn", "Button", label)}));
    json window =
        Node("ProfileWindow", nullptr,
             json::array({Node("Toggle", "Toggle"),
                          Node("BackGround", nullptr, json::array({Node("ConsoleTxt", "Text"), panel}))}));
    // The window starts inactive; showing it is left to Open, once the client is playing.
    window["active"] = false;
    json root = Node("GameRoot", nullptr, json::array({Node("UILayer"), Node("UICamera"), window}));
    root["components"].push_back({{"type", "GameRoot"}, {"profileViewGo", "ProfileWindow"}});
    return json{{"objects", json::array({root})}}.dump();
}

class ProfileWindows : public testing::Test {
protected:
    // The scripts stand in for a game's own profiler. The global profiling is set exactly while it
    // runs, which ExpectTrueLabels reads back, and isFull decides whether it reports itself
    // complete. Start, stop and info each go through MayLeave, so a restart can come from inside
    // any of the three.
    ProfileWindows()
        : client(R"(
            function GetLuaProfileName() return "hero" end
            local function MayLeave()
                if WebGLPlayerPrefs.GetInt("leave", 0) == 1 then GameRoot.Instance:Restart() end
            end
            function StartLuaProfile(kind)
                profiling = kind
                print_log("profiling " .. kind)
                MayLeave()
            end
            function StopLuaProfile()
                profiling = nil
                MayLeave()
                return "ui,Bag.open,1,2,3,4,5"
            end
            function GetLuaProfileInfo()
                MayLeave()
                return "ui,Bag.open,1,2,3,4,5"
            end
            function CheckProfileIsNeedComplete() return isFull end)",
                 R"("useProfile": true, "reportUrl": ")" + reports.Url("/profile/report") + "\"") {
        // The scene, the extra archive and addContent must be in place before Publish, and the
        // replies before Open, because Open already runs the client up to playing.
        client.folder.Write("packaged/scenes/first.json", SceneWithPanel());
        client.server.addContent = [](content::Release& release) {
            content::ArchiveWriter writer("actors/boar_prefab");
            writer.AddAuthored("boar.prefab", R"({"name":"boar"})");
            release.AddArchive("actors/boar_prefab", writer.Write(),
                               {{"boar.prefab", "actors/boar_prefab/boar.prefab"}});
        };
        client.server.Publish();
        // In profile mode the scripts come from a folder of their own.
        const std::string pack = client.server.PathOf("lua_login");
        // The server keeps its files without the leading /game/, so that prefix is cut off for the
        // lookup. The reply below keeps just the last part of the path, slash included: /game/a/b
        // would be served as /game/lzmas/profile/b.
        const content::Bytes& bytes = client.server.files.at(pack.substr(std::string("/game/").size()));
        client.server.On("/game/lzmas/profile" + pack.substr(pack.rfind('/')),
                         {.body = std::string(bytes.begin(), bytes.end())});
        reports.On("/profile/report", {.body = "thanks"});
        // Called from a constructor, this runs ProfileWindows::Open even when a RandomPresses is
        // being built, since the derived part doesn't exist yet.
        Open();
    }

    // Their profiler asks for a restart whenever it is called.
    static void MakeScriptsLeave(bool value) { WebGLPlayerPrefs::SetInt("leave", value); }
    // Also used to come back after a restart. The wish to leave is withdrawn first, or the scripts
    // would restart the client again while it starts. The window is looked up anew, as the panel
    // held so far belongs to the client before the restart.
    virtual void Open() {
        MakeScriptsLeave(false);
        client.StepUntilPlaying();
        client.Step();
        panel = test::ProfilePanel(client.engine.Find("GameRoot/ProfileWindow"));
        panel.Show(true);
    }
    std::vector<std::string> Labels() const { return panel.Labels(); }
    bool Click(const std::string& label) const { return panel.Click(label); }
    std::string Console() const { return panel.Console(); }
    // Tells combined reports from single uploads by the end of the file name; the closing quote in
    // the pattern keeps longer names out. It covers the whole test, so callers compare counts
    // before and after.
    std::vector<std::string> CombinedReports() const {
        std::vector<std::string> found;
        for (const auto& call : reports.Calls())
            if (call.body.find("_reports.txt\"") != std::string::npos) found.push_back(call.body);
        return found;
    }

    // Must stay above client: the constructor asks reports for its address while it builds
    // client's settings, and members are built in the order of their declaration.
    test::HttpServer reports;
    test::TestClient client;
    test::ProfilePanel panel;
};

TEST_F(ProfileWindows, ProfilesStartWithTheScriptsAndUploadWhenStopped) {
    // 结束 (stop) or 关闭 (close) in front of a kind means that it is collecting, 开始 (start) or 打开
    // (open) that it isn't. The order here is that of the buttons and differs from the order of
    // the kinds in collectingProfiles.
    EXPECT_THAT(Labels(), testing::ElementsAre(
                              "生成分析报告", "结束ErrorLog", "打开LuaProfile", "结束FpsProfile",
                              "开始CpuProfile", "结束GLRenderInfo", "结束MemProfile", "结束Download",
                              "结束Load", "结束AssetBundle", "结束Asset", "结束SceneObject", "结束Login",
                              "打开Power", "结束ParticleSystem", "结束Skin", "结束Effect", "结束Scene",
                              "结束UI", "开始FrameDebug", "打开Verify", "结束Socket", "开始Shader"));
    EXPECT_TRUE(client.Logged("profiling 1"));

    ASSERT_TRUE(Click("结束Login"));
    EXPECT_EQ(Console(), "正在上传，请稍候...");
    // The button can still be pressed while its upload is under way, but that press must not send
    // anything: the count below stays at one.
    EXPECT_TRUE(Click("上传中"));
    client.Steps(3);
    ASSERT_EQ(reports.CountCalls("/profile/report"), 1u);
    // The hero in the file name is what the scripts' GetLuaProfileName returns.
    EXPECT_THAT(reports.Calls()[0].body, testing::HasSubstr("\"hero_login_alllog.txt\""));
    EXPECT_EQ(Console(), "Login上传成功");

    reports.On("/profile/report", {.status = 500});
    ASSERT_TRUE(Click("结束Skin"));
    client.Steps(3);
    EXPECT_THAT(Console(), testing::StartsWith("Skin上传失败，原因："));
    // A failed upload doesn't lock the button. It offers to start again, and pressing it really
    // sets the kind collecting.
    EXPECT_TRUE(Click("开始Skin"));
    EXPECT_TRUE(collectingProfiles[size_t(WebGLProfileType::WebGLSkinProfile)]);
}

TEST_F(ProfileWindows, SubViewsOpenBehindTheirButton) {
    ASSERT_TRUE(Click("打开LuaProfile"));
    const auto labels = Labels();
    // Opening puts the view's own buttons right behind its button and pushes the others down:
    // index 2 is the button itself, 3 to 5 are the view's, and 6 is the next kind. The third of
    // them offers to stop, because the scripts' profiler has been running since the start.
    EXPECT_THAT(std::vector(labels.begin() + 2, labels.begin() + 7),
                testing::ElementsAre("关闭LuaProfile", "开始Cpu", "开始Mem", "结束监测", "结束FpsProfile"));
    ASSERT_TRUE(Click("结束监测"));
    client.Steps(10);
    EXPECT_EQ(Console(), "上传成功");
    EXPECT_EQ(reports.CountCalls("/profile/report"), 3u);  // its own, and the two of all devices
    ASSERT_TRUE(Click("关闭LuaProfile"));
    // With the view closed its buttons are gone, so the click finds nothing to press.
    EXPECT_FALSE(Click("开始Cpu"));
}

TEST_F(ProfileWindows, OneReportAsksAllProfilesInTurn) {
    // Gives the report's level range an upper end that can be recognised: Lv.0 - Lv.7.
    WebGLGameEngineEvent::roleLevel = 7;
    ASSERT_TRUE(Click("生成分析报告"));
    EXPECT_TRUE(Click("正在分析..."));  // changes nothing
    client.Steps(60);
    EXPECT_EQ(Console(), "分析完成");
    EXPECT_EQ(Labels()[0], "生成分析报告");
    const auto combined = CombinedReports();
    // One report although the button was pressed twice, so the press during the analysis started
    // no second one.
    ASSERT_EQ(combined.size(), 1u);
    EXPECT_THAT(combined[0], testing::HasSubstr("hero_reports.txt"));
    EXPECT_THAT(combined[0], testing::ContainsRegex("游戏在线时长:0min, -[0-9:]+ , 等级:Lv.0 - Lv.7\n"
                                                    "功耗:0.0格电，0.0格电/分钟\n"));
    // Carries the place of the previous title, so the loop checks the order as well as the
    // presence. The separate check for npos is needed because npos is larger than any position and
    // would pass as being further on.
    size_t last = 0;
    for (const char* title : {"【UI】", "【Scene】", "【Effect】", "【Login】", "【GLRenderInfo】",
                              "【ErrorLog】", "【CPU性能】", "【LuaSummaryProfile】"}) {
        const size_t at = combined[0].find(title);
        EXPECT_GT(at, last) << title;
        EXPECT_NE(at, std::string::npos) << title;
        last = at;
    }
}

TEST_F(ProfileWindows, TestersGetThreeReportsByThemselves) {
    // Advances the clock in half seconds up to the given time and returns how many combined
    // reports have arrived since the test began.
    const auto playUntil = [&](float end) {
        while (QelEngine::QELTime::GetFrameTime() < end) client.Step(0.5f);
        return CombinedReports().size();
    };
    QelEngine::SystemInfos::s_isInsideNetWork = true;
    // The second run shows that a restart sets the count of three back.
    for (int run = 0; run < 2; ++run) {
        const float entered = std::floor(QelEngine::QELTime::GetFrameTime());
        WebGLProfiles::OnEnterGameScene();
        // The count just before the first report is due, which in the second run includes the
        // three of the first. The differences below are therefore those of the current run.
        const size_t before = playUntil(entered + 599);
        // The checks come at 640, 1240 and 1840 seconds after entering, one more report each time.
        for (const size_t expected : {1, 2, 3})
            EXPECT_EQ(playUntil(entered + 640 + 600 * float(expected - 1)) - before, expected);
        // At the same pace a fourth report would have come before 2440 seconds, so by 2600 its
        // absence is certain.
        EXPECT_EQ(playUntil(entered + 2600) - before, 3u);
        GameRoot::Instance->Restart();
        Open();
    }
}

// Archives that are there already answer at once, and must not keep a frame from its end.
TEST_F(ProfileWindows, DownloadsGoOnWithoutEnd) {
    ASSERT_TRUE(Click("打开Power"));
    ASSERT_TRUE(Click("开始下载"));
    client.Steps(20);
    // The pattern asks for two digits or more, so at least ten downloads must have been counted
    // within the twenty steps.
    EXPECT_THAT(Console(), testing::ContainsRegex("下载总个数：[1-9][0-9]+个"));
    ASSERT_TRUE(Click("停止下载"));
}

TEST_F(ProfileWindows, ARestartClosesThePanelAtOnce) {
    ASSERT_TRUE(Click("打开Power"));
    GameRoot::Instance->Restart();
    // No frame has passed since the restart, so these are still the old panel's buttons. Pressing
    // every one of them must neither open the profiles again nor set anything collecting.
    for (const std::string& label : Labels()) Click(label);
    EXPECT_FALSE(WebGLProfiles::isOpen);
    EXPECT_THAT(collectingProfiles, testing::Each(false));
    Open();
    EXPECT_TRUE(WebGLProfiles::isOpen);
    EXPECT_TRUE(Click("结束FpsProfile"));

    GameRoot::Instance->Restart();
    // Set after the restart, so that it meets the new client: its panel starts the scripts'
    // profiler, and that asks for yet another restart from within the start.
    MakeScriptsLeave(true);
    client.Step();
    client.StepUntilPlaying();  // and its panel starts the scripts' profiler
    EXPECT_FALSE(WebGLProfiles::isOpen);
    EXPECT_THAT(collectingProfiles, testing::Each(false));
}

// A tester who presses anything, while uploads and downloads fail, hang or break off, the page says nothing,
// minutes pass at once and the client restarts. No button waits for ever, and what collects has a button
// that says so.
class RandomPresses : public ProfileWindows {
protected:
    // Each round changes the servers' moods, presses one button, lets up to two frames pass and
    // then compares the labels with the state. It stops at the first failure, so the printed list
    // of presses ends close to its cause.
    void Run(int presses) {
        for (int press = 0; press < presses && !HasFailure(); ++press) {
            SetMoods();
            PressAny();
            // About one frame in 300 lasts 130 seconds, which makes timeouts and other waits run
            // out in a single step.
            for (size_t frames = Next(3); frames > 0; --frames) client.Step(Next(300) ? 1.0f / 60 : 130);
            if (Next(4) == 0) ReleaseAll();
            if (!WebGLProfiles::isOpen || !panel.window) Open();  // the scripts have asked for a restart
            if (Next(60) == 0) Restart();
            ExpectTrueLabels();
        }
        ComeToRest();
        // Labels returns a copy, so the loop walks through the buttons as they were at rest while
        // the clicks change the panel. Closing a view may remove buttons still to come in the
        // copy; those clicks just find nothing.
        for (const std::string& label : Labels())
            if (label.starts_with("结束") || label.starts_with("关闭")) Click(label);
        ComeToRest();
        auto collecting = collectingProfiles;
        // A verification leaves the error log collecting, so that kind is set aside before all the
        // others must be off.
        if (hasVerified) collecting[size_t(WebGLProfileType::WebGLErrorLogProfile)] = false;
        EXPECT_THAT(collecting, testing::Each(false));
    }

private:
    void Open() override {
        ProfileWindows::Open();
        hasVerified = false;
    }
    // Takes a remainder, so below must not be zero; callers that pick a label rely on the panel
    // having at least one.
    size_t Next(size_t below) { return random() % below; }

    // Draws one of four replies for each address: the whole body, an error, a body held back until
    // ReleaseAll, or one that breaks off after two bytes.
    void SetMoods() {
        const auto answer = [&](const std::string& body) {
            const test::HttpReply moods[] = {{.body = body},
                                             {.status = 500},
                                             {.body = body, .withholdAfter = 0},
                                             {.body = body, .cutAfter = 2}};
            return moods[Next(std::size(moods))];
        };
        reports.On("/profile/report", answer("thanks"));
        GameRoot::ReportUrl = Next(10) ? reports.Url("/profile/report") : "";
        for (const char* table : {"errorlog_ignore", "errorlog_summary", "lua_ignore", "lua_summary"})
            reports.On(base::Format("/json/alldevice_{0}_px19_cn_dev.csv", table), answer("header\n"));
        // Just the archives under actors/ get a mood. The others keep answering properly, so that
        // a restarted client can still reach playing.
        for (const auto& [name, bytes] : client.server.files)
            if (name.starts_with("actors/"))
                client.server.On("/game/" + name, answer(std::string(bytes.begin(), bytes.end())));
    }
    // Lets the withheld replies of both servers go and answers for the page, which otherwise says
    // nothing. The page's answer is given just when a JsToGame exists to take it.
    void ReleaseAll() {
        reports.Release();
        client.server.Release();
        if (JsToGame::InstanceExisted()) JsToGame::Instance()->OnCaptureFrameDebugCmdData("1000;3,1;1005");
    }
    static std::string Eval(const std::string& code) {
        return test::Eval(GameRoot::Instance->State()->L, code);
    }
    void PressAny() {
        const auto labels = Labels();
        const std::string& label = labels[Next(labels.size())];
        // Noted before the click, whatever comes of it, and cleared by Open alone.
        hasVerified |= label == "开始Template检测" || label == "开始Template";
        // Recorded before the click, so that a failure inside it already shows this press.
        pressed.push_back(label);
        MakeScriptsLeave(Next(20) == 0);
        Eval(Next(10) ? "isFull = false" : "isFull = true");
        Click(label);
    }
    // Covers the ways into a restart: at rest or with requests under way, with or without a press
    // on the panel that has just been closed.
    void Restart() {
        pressed.push_back("(restart)");
        if (Next(2)) ComeToRest();
        GameRoot::Instance->Restart();
        if (Next(2)) {
            const auto labels = Labels();
            Click(labels[Next(labels.size())]);
        }
        if (Next(2)) JsToGame::CheckInstance();
        Open();
    }

    // At any time.
    void ExpectTrueLabels() {
        // By kind.
        static constexpr const char* Names[] = {
            "LuaProfile", "FpsProfile",     "ErrorLog", "CpuProfile",  "GLRenderInfo", "MemProfile",
            "Download",   "Load",           "Asset",    "SceneObject", "AssetBundle",  "Login",
            "Power",      "ParticleSystem", "Skin",     "Effect",      "Scene",        "UI",
            "FrameDebug", "Verify",         "Socket",   "Shader"};
        const auto labels = Labels();
        // A label shown twice counts as not shown, so a doubled button fails the check too.
        const auto has = [&](const std::string& label) { return std::ranges::count(labels, label) == 1; };
        // The index is the kind's number in collectingProfiles, so Names must follow the order of
        // the kinds, not that of the buttons.
        for (size_t kind = 0; kind < std::size(Names); ++kind) {
            const std::string name = Names[kind];
            if (hasVerified && name == "ErrorLog") continue;
            EXPECT_EQ(collectingProfiles[kind], has("结束" + name) || has("关闭" + name))
                << name << testing::PrintToString(pressed);
        }
        // The buttons of the scripts' profiler exist while its view is open, so with the view
        // closed there is nothing to compare with.
        if (!has("关闭LuaProfile")) return;
        const bool isProfiling = Eval("return profiling ~= nil") == "true";
        EXPECT_EQ(isProfiling, has("结束Cpu") || has("结束Mem") || has("结束监测"))
            << testing::PrintToString(pressed);
    }
    // Once everything is answered.
    void ComeToRest() {
        MakeScriptsLeave(false);
        for (int frame = 0; frame < 60; ++frame) {
            ReleaseAll();
            client.Step();
        }
        const auto labels = Labels();
        for (const char* waiting : {"上传中", "上报中", "正在分析..."})
            EXPECT_THAT(labels, testing::Not(testing::Contains(waiting))) << testing::PrintToString(pressed);
    }

    // With the same seed the presses repeat, so a failure can be replayed; SOAK_SEED chooses
    // another course and 1 is the default.
    std::mt19937 random{uint32_t(test::FromEnvironment("SOAK_SEED", 1))};
    bool hasVerified = false;  // which leaves the error log collecting
    std::vector<std::string> pressed;
};

TEST_F(RandomPresses, LeaveNothingBehind) { Run(1000); }

TEST_F(ProfileWindows, ClicksAreRecordedOutsideThePanel) {
    using Recorder = WebGLAutomatedProfile;
    const auto top = engine::SceneObject::Create("Top");
    const auto bar = engine::SceneObject::Create("Bar", top);
    // Takes index 0 under Bar, so that the button's own index is 1 and the number in the path
    // means something.
    engine::SceneObject::Create("first", bar);
    const auto button = engine::SceneObject::Create("Btn", bar);
    // Pressed before recording is open, so it leaves no record. Of the calls that follow, the
    // repeated press adds no second one, and neither the panel's window nor null is recorded.
    Recorder::TrackClick(button);
    Recorder::isOpen = true;
    Recorder::TrackClick(button);
    Recorder::TrackClick(button);
    Recorder::TrackClick(panel.window);
    Recorder::TrackClick(nullptr);
    ASSERT_EQ(Recorder::recordList.size(), 1u);
    // Each part of the path is a name and its index among its siblings. The part for Top is left
    // out, as its index depends on what else is in the scene.
    EXPECT_THAT(Recorder::recordList[0].path, testing::EndsWith("/Bar|0/Btn|1"));
}

TEST_F(ProfileWindows, CodeThatThePageFetchesIsCountedWhileSomebodyCollects) {
    GameRoot& root = *GameRoot::Instance;
    WebGLWasmSplitWindow& split = root.wasmSplitWindow;
    // Points the window's text at the panel's console, so that Console() can read it.
    split.infoTxt = panel.window->FindChild("BackGround/ConsoleTxt")->Get<Text>();
    split.state = WebGLWasmSplitWindow::State::Collecting;
    root.OnWasmSplitFetchJs("17");
    // The state alone isn't enough: until isOpenWasmSplit is set, a fetched code isn't counted.
    EXPECT_TRUE(split.newCodeIndexSet.empty());
    split.isOpenWasmSplit = true;
    // 17 comes twice but the codes are kept as a set, hence two new ones.
    for (const char* code : {"17", "4", "17"}) root.OnWasmSplitFetchJs(code);
    EXPECT_EQ(Console(), "Total:0   New: 2");
}

}  // namespace
