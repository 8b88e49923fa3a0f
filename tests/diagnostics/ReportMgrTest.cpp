/*
 * Checks how steps are posted to a report server and how a channel's name becomes a number. The
 * address comes from ReportMgr::queryTab, which all tests share. While it is null, a step logs
 * that the url is empty, and the first part of the posting test relies on that. The fixture
 * therefore resets it after each test.
 */
#include "diagnostics/ReportMgr.h"

#include <gtest/gtest.h>

#include "app/JavaSide.h"
#include "core/JsonConvert.h"
#include "core/QELEngine.h"
#include "core/RegisterTypes.h"
#include "platform/WebGLChannelAgent.h"
#include "support/HttpServer.h"
#include "support/TestEngine.h"

namespace {

class ReportMgrTest : public testing::Test {
protected:
    ReportMgrTest() {
        java.Register(*world.engine.java);
        core::RegisterTypes(world.engine.types);
        QelEngine::QELEngine::CheckRuntimeInstance();
        WebGLChannelAgent::platSetting = engine::CreateAsset<WebGLPlatSetting>();
    }
    ~ReportMgrTest() override { ReportMgr::queryTab = nullptr; }

    app::JavaSide java;
    test::HttpServer server;
    test::TestEngine world;
};

TEST_F(ReportMgrTest, ReadsAChannelAsANumber) {
    // The first four bytes are read as a little-endian number: dev is 0x766564, or 7759204, and of
    // android just andr counts.
    struct {
        const char* channel;
        int32_t number;
    } cases[] = {{"dev", 7759204}, {"android", 1919184481}, {"", 0}, {"\xff\xff\xff\xff", -1}};
    for (const auto& c : cases) EXPECT_EQ(ReportMgr::StrToInt32(c.channel), c.number) << c.channel;
}

TEST_F(ReportMgrTest, PostsALineForEachStep) {
    ReportMgr::Step(9001);
    EXPECT_TRUE(world.Logged("[ReportMgr] url为空，请补上！！！"));

    std::string url = server.Url("/step");
    // Puts a backslash before the last slash, so the JSON holds an escaped slash that must be read
    // as a plain one.
    url.insert(url.rfind('/'), "\\");
    ReportMgr::queryTab =
        std::dynamic_pointer_cast<Json::Analysis::JsonObject>(Json::Analysis::JsonConvert::AnalysisJson(
            R"({"param_list": {"agent_id": "77", "report_url": ")" + url +
            R"("}, "version_info": {"assets_info": {"version": "5.1"}}})"));
    server.On("/step", {});
    world.engine.device.model = "M1";
    world.engine.device.operatingSystem = "OS 9";
    ReportMgr::Step(9005);
    world.Steps(2);
    ASSERT_EQ(server.Calls().size(), 1u);
    EXPECT_EQ(server.Calls()[0].body,
              "12%09px19%09cn%0977%09-%097759204%09-%09-%09-%09-%099005%09OS+9%09M1%09desktop%09%095.1%"
              "09android_app");
}

}  // namespace
