/*
 * Checks the two logs of the start-up: WebGLLogs, which thins out repeated errors and cuts off a
 * flood, and WebGLLoginLog, which records steps and downloads until the game begins and then
 * uploads them through a host. Both keep static state, so a test ends by calling OnGameStop. Time
 * is set by hand through `world.now`, which makes the times in the report exact.
 */
#include "core/WebGLLogs.h"

#include <gtest/gtest.h>

#include "core/QELTime.h"
#include "core/WebGLLoginLog.h"
#include "delivery/WebGLLoadUtility.h"
#include "engine/LogListener.h"
#include "support/TestEngine.h"

using namespace QelEngine;
using namespace QelEngine::WebGL;

namespace {

TEST(WebGLLogs, RepeatedErrorsAreWrittenOnceOrTenTimes) {
    test::TestEngine world;
    for (int i = 0; i < 12; ++i) {
        WebGLLogs::LogError(WebGLLogType::Error, "always");
        WebGLLogs::LogError(WebGLLogType::Error_More, "more");
        // The limit goes by the tag, not the text: twelve different texts under one tag leave a
        // single line.
        WebGLLogs::LogError(WebGLLogType::Error_One, "text " + std::to_string(i), "one tag");
    }
    EXPECT_EQ(world.CountLogged("[error] always"), 12);
    EXPECT_EQ(world.CountLogged("[error] more"), 10);
    EXPECT_EQ(world.CountLogged("[error] text "), 1);
    WebGLLogs::OnGameStop();
    WebGLLogs::LogError(WebGLLogType::Error_More, "more");
    // The stop forgets the counts, so the text that was used up is written again: 10 + 1.
    EXPECT_EQ(world.CountLogged("[error] more"), 11);
}

TEST(WebGLLogs, FloodOfMoreThanAHundredFramesSwitchesTheLogOff) {
    test::TestEngine world;
    // Passes on errors logged through the engine itself, which WebGLLogs would not otherwise be
    // told of here.
    engine::LogListener errors([](auto, auto) { WebGLLogs::OnEngineErrorMessageReceived(); });
    auto fail = [&](int frames) {
        while (frames--) {
            // Starts a new frame. Two errors follow in each, which shows that frames are counted
            // and not messages: 200 errors in 100 frames are still tolerated.
            QELTime::Update();
            engine::LogError("a");
            engine::LogError("b");
        }
        return world.engine.log.enabled;
    };
    EXPECT_TRUE(fail(100));
    // One frame without an error breaks the run, so the next 100 start from nothing; the single
    // frame after them is number 101 in a row.
    QELTime::Update();  // a quiet frame
    EXPECT_TRUE(fail(100));
    EXPECT_FALSE(fail(1));
    // The notice has to be written before the log goes off, and so it is the last line.
    EXPECT_EQ(
        world.log.back(),
        "[error] [WebGLLogs] 正在每帧狂刷日志或报错，为了防止崩溃和卡顿，将停止日志输出,  BigBug！！！！");
    WebGLLogs::OnGameStop();
}

struct Host : engine::Component, IWebGLLoad {
    TYPED(Host, engine::Component, "Test.Host")
    std::string fileName, content;
    // Answers at once and passes the MIME type back as the text, so that the test can see it
    // arrive.
    void UploadFile(const std::string& name, const std::string& text, const std::string& mimeType,
                    const Callback_bool_string& callback) override {
        fileName = name;
        content = text;
        callback(true, mimeType);
    }
    std::string GetReportTitle() override { return "title"; }
};

TEST(WebGLLoginLog, ReportsWhatWasRecordedUntilTheGameBegan) {
    test::TestEngine world;
    world.now = 1.5;
    // Not recorded, because the log isn't open yet.
    WebGLLoginLog::LogStep("closed");
    WebGLLoginLog::Open();
    WebGLLoginLog::LogStep("[Loader] step");
    // 3 << 20 bytes are 3072kb. The report shows the address without its query.
    WebGLLoginLog::LogReqDownload("u?token=1", 3 << 20);
    world.now = 2;
    WebGLLoginLog::LogReqDownload("u", 3 << 20);
    // Paired with the request made at 1.5 and not the one at 2 that reads the same in the report,
    // hence a time of 0.5.
    WebGLLoginLog::LogDownloadComplete("u?token=1", 3 << 20);
    // An end without a request is still listed, with a time of 0; 1023 bytes round down to 0kb.
    WebGLLoginLog::LogDownloadComplete("unasked", 1023);
    WebGLLoginLog::LogWWW("w", 2048);
    WebGLLoginLog::LogSocketMsg("m");
    WebGLLoginLog::TryCompleteLoginLog();
    // Once completed, the log can't be opened again, so "complete" is absent from the report.
    WebGLLoginLog::Open();
    WebGLLoginLog::LogStep("complete");

    bool told = false;
    // With nowhere to upload to, the callback still comes, with false.
    WebGLLoginLog::Report([&](bool ok, const std::string&) { told = !ok; });  // without a host
    EXPECT_TRUE(told);

    world.engine.types.Add<Host>();
    auto host = engine::SceneObject::Create("host")->AddComponent<Host>();
    WebGLLoadUtility::SetWebGlLoadInterface(host);
    auto sb = std::make_shared<std::string>("before");
    std::string info;
    WebGLLoginLog::GenerateReport(sb, [&](bool ok, const std::string& text) { info = ok ? text : ""; });
    EXPECT_EQ(info, "application/txt");
    // The caller's text only gets a short section added; the records themselves go into the
    // uploaded file.
    EXPECT_EQ(*sb, "before\n【Login】\n待完善\n");
    EXPECT_EQ(host->fileName, "title_login_alllog.txt");
    // The 4 equals two requests plus two ends, while 3M matches the finished downloads alone.
    EXPECT_EQ(host->content,
              "下载总数:4, 总大小:3M, 总时间:0.5\n"
              "WWW总数:1\n"
              "CPU耗时:0\n"
              "【Step 1.5】[Loader] step\n"
              "【ReqDownload 1.5】u, size=3072kb\n"
              "【ReqDownload 2】u, size=3072kb\n"
              "【DownloadEnd 2】u, size=3072kb, time=0.5\n"
              "【DownloadEnd 2】unasked, size=0kb, time=0\n"
              "【WWW 2】w, size=2kb\n"
              "【Socket 2】m\n");

    WebGLLoginLog::OnGameStop();
    EXPECT_EQ(WebGLLoginLog::GetSummaryLog(), "下载总数:0, 总大小:0M, 总时间:0\nWWW总数:0\nCPU耗时:0\n");
}

}  // namespace
