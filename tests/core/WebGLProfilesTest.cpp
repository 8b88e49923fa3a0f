/*
 * Checks the registry of profiles: when it creates and replaces them, which calls reach them, and
 * how it finds titles and files. A Noting profile takes the place of the scene profile, and it
 * writes to the same `calls` list as the scene hook's receiver, so the list shows their order.
 * Events need an open registry; the profile's own hooks also need its collecting flag. The
 * registry is static, so the fixture stops it before each test.
 */
#include "core/WebGLProfiles.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/QELEngine.h"
#include "core/RegisterTypes.h"
#include "engine/Http.h"
#include "render/RegisterTypes.h"
#include "support/HttpServer.h"
#include "support/TestEngine.h"

using namespace QelEngine::WebGL;
using testing::ElementsAre;

namespace {

// Global because the factory builds the profiles without knowing the fixture.
std::vector<std::string> calls;

struct Noting final : WebGLBaseProfile {
    void OnGameStop() override { calls.push_back("OnGameStop"); }
    void AddEventName(const std::string& eventName) override { calls.push_back(eventName); }
    void OnEnterGameScene() override { calls.push_back("OnEnterGameScene"); }
};

class Profiles : public testing::Test {
protected:
    Profiles() {
        // Stopped before the list is emptied, since a profile left from the last test may note its
        // own stop.
        WebGLProfiles::OnGameStop();
        calls.clear();
        WebGLProfiles::SetFactory(WebGLProfileType::WebGLSceneProfile,
                                  []() -> WebGLProfiles::Profile { return std::make_shared<Noting>(); });
        // Notes the hook under another word than the event, so that the two can be told apart.
        SceneHooks::OnLoadSceneBegin.receiver = [](std::string_view name) {
            calls.push_back("begin " + std::string(name));
        };
    }
    // Declared before the engine and so destroyed after it.
    test::HttpServer server;
    test::TestEngine world;
    static void Collect(WebGLProfileType kind) { collectingProfiles[size_t(kind)] = true; }
};

TEST_F(Profiles, HearNothingWhileTheRegistryIsClosed) {
    // A closed registry still hands out a profile; it just passes nothing on to it, whatever the
    // flag says.
    const auto idle = WebGLProfiles::GetProfile(WebGLProfileType::WebGLSceneProfile);
    ASSERT_TRUE(idle);
    Collect(WebGLProfileType::WebGLSceneProfile);
    WebGLProfiles::OnLoadSceneBegin("town");
    WebGLProfiles::OnRoleLevelUp(35);
    WebGLProfiles::OnEnterGameScene();
    EXPECT_THAT(calls, ElementsAre());
    WebGLProfiles::OpenProfile();
    // Opening builds the profiles anew, so one fetched earlier is out of date.
    EXPECT_NE(WebGLProfiles::GetProfile(WebGLProfileType::WebGLSceneProfile), idle);
    EXPECT_FALSE(SceneHooks::OnLoadSceneBegin);  // the new one hasn't started
}

TEST_F(Profiles, GetEventsBeforeTheirOwnHooks) {
    WebGLProfiles::OpenProfile();
    // Not collecting yet, so "town" arrives as an event only. "hill" arrives twice, with the event
    // ahead of the hook.
    WebGLProfiles::OnLoadSceneBegin("town");
    Collect(WebGLProfileType::WebGLSceneProfile);
    WebGLProfiles::OnLoadSceneBegin("hill");
    WebGLProfiles::OnRoleLevelUp(35);
    EXPECT_THAT(calls, ElementsAre("OnLoadScene town", "OnLoadScene hill", "begin hill", "OnRoleLevelUp 35"));
}

TEST_F(Profiles, EndWithTheGame) {
    WebGLProfiles::OpenProfile();
    Collect(WebGLProfileType::WebGLSceneProfile);
    WebGLProfiles::OnGameStop();
    EXPECT_THAT(calls, ElementsAre("OnGameStop"));
    EXPECT_FALSE(WebGLProfiles::isOpen);
    // Raised directly, past the registry: the stop must have unhooked the profile as well.
    SceneHooks::OnLoadSceneBegin("town");
    // A second stop has no profile left to tell.
    WebGLProfiles::OnGameStop();
    EXPECT_THAT(calls, ElementsAre("OnGameStop"));
}

TEST_F(Profiles, AskForTheTitleUntilThereIsOne) {
    // Static, so that the action can use them without a capture.
    static std::string title;
    static int asked = 0;
    WebGLProfiles::SetReportTitleAction([] {
        ++asked;
        return title;
    });
    // An empty answer isn't kept, so the next call asks again. "hero" is kept, even over a stop,
    // which makes two questions for three calls.
    EXPECT_EQ(WebGLProfiles::GetTitle(), "");
    title = "hero";
    EXPECT_EQ(WebGLProfiles::GetTitle(), "hero");
    WebGLProfiles::OnGameStop();
    EXPECT_EQ(WebGLProfiles::GetTitle(), "hero");
    EXPECT_EQ(asked, 2);
}

TEST_F(Profiles, FetchFilesOfEarlierRuns) {
    // Downloads run on real components, so the types have to be registered and the engine started
    // first.
    core::RegisterTypes(world.engine.types);
    render::RegisterTypes(world.engine.types);
    QelEngine::QELEngine::OnFirstSceneLoaded();
    QelEngine::QELEngine::StartUpEngine();
    // The tag goes in front of each dot: all.lua.csv with px19 becomes all_px19.lua_px19.csv. It
    // is looked for under /json on the report's server, not beside the report.
    server.On("/json/all_px19.lua_px19.csv", {.body = "a, b"});
    WebGLProfiles::SetReportUrl(server.Url("/profile/report"), "px19");
    auto note = [](const engine::HttpResponse& response) {
        calls.push_back(std::to_string(response.status) + " " + response.Text());
    };
    WebGLProfiles::DownloadFile("all.lua.csv", note);
    WebGLProfiles::DownloadFile("none.csv", note);
    // Both requests are under way together and may finish in either order.
    world.Steps(3);
    EXPECT_THAT(calls, testing::UnorderedElementsAre("200 a, b", testing::StartsWith("404")));
}

TEST_F(Profiles, UnknownKindsAndMissingHostActionsAreHarmless) {
    // A cast turns any number into a kind, so the registry has to check the range before it uses
    // one as an index.
    WebGLProfiles::CreateProfile(WebGLProfileType(22));
    WebGLProfiles::CreateProfile(WebGLProfileType(-1));
    EXPECT_FALSE(WebGLProfiles::GetProfile(WebGLProfileType::MaxCount));
    EXPECT_EQ(WebGLProfiles::GetLuaMem(), 0);
    // Starts at -1, so that the 0 proves the callback was called even without a host action.
    int32_t battery = -1;
    WebGLProfiles::GetSystemBatteryAsync([&](int32_t level) { battery = level; });
    EXPECT_EQ(battery, 0);
}

}  // namespace
