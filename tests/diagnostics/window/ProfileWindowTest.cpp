// The whole client in profile mode, with a tester at the panel.
#include "diagnostics/window/ProfileWindow.h"

#include <gmock/gmock.h>

#include "core/WebGLProfiles.h"
#include "diagnostics/window/WebGLAutomatedProfile.h"
#include "support/ProfilePanel.h"
#include "support/TestClient.h"

using namespace QelEngine::WebGL;
using nlohmann::json;

namespace {

json Node(const char* name, const char* component = nullptr, json children = json::array()) {
    json components = json::array();
    if (component) components.push_back({{"type", std::string("Engine.UI.") + component}});
    return {{"name", name}, {"components", components}, {"children", children}};
}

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
    window["active"] = false;
    json root = Node("GameRoot", nullptr, json::array({Node("UILayer"), Node("UICamera"), window}));
    root["components"].push_back({{"type", "GameRoot"}, {"profileViewGo", "ProfileWindow"}});
    return json{{"objects", json::array({root})}}.dump();
}

class ProfileWindows : public testing::Test {
protected:
    ProfileWindows()
        : client(R"(
            function GetLuaProfileName() return "hero" end
            function StartLuaProfile(kind) print_log("profiling " .. kind) end
            function StopLuaProfile() return "ui,Bag.open,1,2,3,4,5" end)",
                 R"("useProfile": true, "reportUrl": ")" + reports.Url("/profile/report") + "\"") {
        client.folder.Write("packaged/scenes/first.json", SceneWithPanel());
        // In profile mode the scripts come from a folder of their own.
        const std::string pack = client.server.PathOf("lua_login");
        const content::Bytes& bytes = client.server.files.at(pack.substr(std::string("/game/").size()));
        client.server.On("/game/lzmas/profile" + pack.substr(pack.rfind('/')),
                         {.body = std::string(bytes.begin(), bytes.end())});
        reports.On("/profile/report", {.body = "thanks"});
        Open();
    }

    void Open() {
        client.StepUntilPlaying();
        client.Step();
        panel = test::ProfilePanel(client.engine.Find("GameRoot/ProfileWindow"));
        panel.Show(true);
    }
    std::vector<std::string> Labels() const { return panel.Labels(); }
    bool Click(const std::string& label) const { return panel.Click(label); }
    std::string Console() const { return panel.Console(); }

    test::HttpServer reports;
    test::TestClient client;
    test::ProfilePanel panel;
};

TEST_F(ProfileWindows, ProfilesStartWithTheScriptsAndUploadWhenStopped) {
    EXPECT_THAT(Labels(), testing::ElementsAre(
                              "生成分析报告", "结束ErrorLog", "打开LuaProfile", "结束FpsProfile",
                              "开始CpuProfile", "结束GLRenderInfo", "结束MemProfile", "结束Download",
                              "结束Load", "结束AssetBundle", "结束Asset", "结束SceneObject", "结束Login",
                              "打开Power", "结束ParticleSystem", "结束Skin", "结束Effect", "结束Scene",
                              "结束UI", "开始FrameDebug", "打开Verify", "结束Socket", "开始Shader"));
    EXPECT_TRUE(client.Logged("profiling 1"));

    ASSERT_TRUE(Click("结束Login"));
    EXPECT_EQ(Console(), "正在上传，请稍候...");
    EXPECT_TRUE(Click("上传中"));
    client.Steps(3);
    ASSERT_EQ(reports.CountCalls("/profile/report"), 1u);
    EXPECT_THAT(reports.Calls()[0].body, testing::HasSubstr("\"hero_login_alllog.txt\""));
    EXPECT_EQ(Console(), "Login上传成功");

    reports.On("/profile/report", {.status = 500});
    ASSERT_TRUE(Click("结束Skin"));
    client.Steps(3);
    EXPECT_THAT(Console(), testing::StartsWith("Skin上传失败，原因："));
    EXPECT_TRUE(Click("开始Skin"));
    EXPECT_TRUE(collectingProfiles[size_t(WebGLProfileType::WebGLSkinProfile)]);
}

TEST_F(ProfileWindows, SubViewsOpenBehindTheirButton) {
    ASSERT_TRUE(Click("打开LuaProfile"));
    const auto labels = Labels();
    EXPECT_THAT(std::vector(labels.begin() + 2, labels.begin() + 7),
                testing::ElementsAre("关闭LuaProfile", "开始Cpu", "开始Mem", "结束监测", "结束FpsProfile"));
    ASSERT_TRUE(Click("结束监测"));
    client.Steps(10);
    EXPECT_EQ(Console(), "上传成功");
    EXPECT_EQ(reports.CountCalls("/profile/report"), 3u);  // its own, and the two of all devices
    ASSERT_TRUE(Click("关闭LuaProfile"));
    EXPECT_FALSE(Click("开始Cpu"));
}

// Archives that are there already answer at once, and must not keep a frame from its end.
TEST_F(ProfileWindows, DownloadsGoOnWithoutEnd) {
    ASSERT_TRUE(Click("打开Power"));
    ASSERT_TRUE(Click("开始下载"));
    client.Steps(20);
    EXPECT_THAT(Console(), testing::ContainsRegex("下载总个数：[1-9][0-9]+个"));
    ASSERT_TRUE(Click("停止下载"));
}

TEST_F(ProfileWindows, ARestartClosesThePanelAtOnce) {
    ASSERT_TRUE(Click("打开Power"));
    GameRoot::Instance->Restart();
    for (const std::string& label : Labels()) Click(label);
    EXPECT_FALSE(WebGLProfiles::isOpen);
    EXPECT_THAT(collectingProfiles, testing::Each(false));
    Open();
    EXPECT_TRUE(WebGLProfiles::isOpen);
    EXPECT_TRUE(Click("结束FpsProfile"));
}

// Failing and slow uploads, restarts, and a tester who presses anything: no button waits for ever, and
// what collects has a button that says so.
TEST_F(ProfileWindows, NothingStaysBehindAfterRandomPresses) {
    uint32_t random = 7;
    auto next = [&](size_t below) {
        random = random * 1664525 + 1013904223;
        return size_t(random >> 8) % below;
    };
    for (int press = 0; press < 300; ++press) {
        const size_t mood = next(3);
        reports.On("/profile/report", mood == 0   ? test::HttpReply{.status = 500}
                                      : mood == 1 ? test::HttpReply{.body = "slow", .withholdAfter = 0}
                                                  : test::HttpReply{.body = "thanks"});
        const auto labels = Labels();
        Click(labels[next(labels.size())]);
        client.Step();
        if (next(4) == 0) reports.Release();
        if (press % 100 == 99) {
            GameRoot::Instance->Restart();
            Open();
        }
    }
    reports.On("/profile/report", {});
    auto finish = [&] {
        for (int frame = 0; frame < 50; ++frame) {
            reports.Release();
            client.Step();
        }
    };
    finish();
    EXPECT_THAT(Labels(),
                testing::AllOf(testing::Not(testing::Contains("上传中")),
                               testing::Not(testing::Contains("上报中")), testing::Contains("生成分析报告")));
    for (const std::string& label : Labels())
        if (label.starts_with("结束") || label.starts_with("关闭")) Click(label);
    finish();
    auto collecting = collectingProfiles;
    collecting[size_t(WebGLProfileType::WebGLErrorLogProfile)] = false;  // a run over the content restarts it
    EXPECT_THAT(collecting, testing::Each(false));
}

TEST_F(ProfileWindows, ClicksAreRecordedOutsideThePanel) {
    using Recorder = WebGLAutomatedProfile;
    const auto top = engine::SceneObject::Create("Top");
    const auto bar = engine::SceneObject::Create("Bar", top);
    engine::SceneObject::Create("first", bar);
    const auto button = engine::SceneObject::Create("Btn", bar);
    Recorder::TrackClick(button);
    Recorder::isOpen = true;
    Recorder::TrackClick(button);
    Recorder::TrackClick(button);
    Recorder::TrackClick(panel.window);
    Recorder::TrackClick(nullptr);
    ASSERT_EQ(Recorder::recordList.size(), 1u);
    EXPECT_THAT(Recorder::recordList[0].path, testing::EndsWith("/Bar|0/Btn|1"));
}

}  // namespace
