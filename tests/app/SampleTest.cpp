// The sample as a player gets it, from its folders to the drawn frame.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdlib>

#include "app/Client.h"
#include "app/DeveloperTools.h"
#include "app/FrameTrace.h"
#include "base/Files.h"
#include "content/SourceFolder.h"
#include "content/VillageGame.h"
#include "engine/Graphics.h"
#include "root/LuaBinder.h"
#include "support/HttpServer.h"
#include "support/TestEngine.h"

namespace {

namespace fs = std::filesystem;

class Sample : public test::TestEngine {
public:
    Sample() {
        fs::copy("sample/packaged", folder.path / "packaged",
                 fs::copy_options::recursive | fs::copy_options::overwrite_existing);
        content::Release release("v1");
        content::AddFolder(release, "sample/content");
        files = release.Files();
        Serve();
        server.On("/query", {.body = R"({"param_list": {"update_url": ")" + server.Url("/content") +
                                     R"(", "game_port": )" + std::to_string(game.Port()) +
                                     R"(}, "version_info": {"assets_info": {"version": "v1_"}}})"});
        LuaBinder::hostLibraries = {BindDeveloperTools};
        client.emplace(engine,
                       R"({"type": "WebGLPlatSetting", "platType": 2, "isDebug": true, "queryUrl": ")" +
                           server.Url("/query") + "\"}");
    }
    ~Sample() { client.reset(); }

    void Serve() {
        for (const auto& [path, bytes] : files)
            server.On("/content/" + path, {.body = std::string(bytes.begin(), bytes.end())});
    }
    void StopServingArchives() {
        for (const auto& [path, bytes] : files)
            if (!path.starts_with("lzmas/")) server.On("/content/" + path, {.status = 500});
    }

    void StepUntilLogged(std::string_view text, float secondsAFrame = 1.0f / 60) {
        for (int frame = 0; frame < 3000 && !Logged(text); ++frame) Step(secondsAFrame);
        ASSERT_TRUE(Logged(text)) << text;
    }
    // Of the next frame in which this was done, for some things rest between frames.
    std::string TraceFrameWith(std::string_view part) {
        std::string frame;
        engine.graphics->tracing = true;
        for (int i = 0; i < 5 && frame.find(part) == frame.npos; ++i) {
            Step();
            frame = app::DescribeFrame(engine.graphics->trace);
        }
        engine.graphics->tracing = false;
        return frame;
    }

    content::GameServer game{content::PlayVillage};
    std::map<std::string, content::Bytes> files;
    test::HttpServer server;
    std::optional<app::Client> client;
};

// With UPDATE_EXPECTED set, the file is written anew instead.
void ExpectFile(const fs::path& file, const std::string& text) {
    if (std::getenv("UPDATE_EXPECTED")) base::WriteFile(file, text);
    EXPECT_EQ(base::ReadFile(file).value_or(""), text) << "UPDATE_EXPECTED=1 accepts the new frame";
}

TEST(Sample, DrawsItsVillageAsExpected) {
    Sample sample;
    ASSERT_NO_FATAL_FAILURE(sample.StepUntilLogged("after they left"));
    sample.Steps(120);
    const size_t steady = sample.log.size();
    const std::string high = sample.TraceFrameWith("Bloom:");
    ASSERT_NO_FATAL_FAILURE(sample.StepUntilLogged("quality:"));
    sample.Steps(120);
    const std::string low = sample.TraceFrameWith("camera");
    ExpectFile("tests/app/sample-frames.txt",
               "==== high quality ====\n" + high + "\n==== low quality ====\n" + low);
    for (size_t i = steady; i < sample.log.size(); ++i)
        EXPECT_THAT(sample.log[i], testing::StartsWith("[info]"));
}

TEST(Sample, ItsPlayerGetsHomeOnASlowMachine) {
    Sample sample;
    sample.StepUntilLogged("the hero is home", 0.06f);
}

TEST(Sample, ItsPlayerGetsHomeAfterAnOutage) {
    Sample sample;
    sample.StopServingArchives();
    for (int second = 0; second < 600; ++second) sample.Step(1);
    sample.Serve();
    sample.StepUntilLogged("the hero is home");
    EXPECT_EQ(sample.CountLogged("[exception]"), 0);
}

}  // namespace
