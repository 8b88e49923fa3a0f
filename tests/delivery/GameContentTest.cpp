// What the scripts have the loader fetch once they run.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/WebGLLoginLog.h"
#include "delivery/WebGLBundleCache.h"
#include "root/WebGLLoader.h"
#include "script/LuaState.h"
#include "support/TestClient.h"

using namespace QelEngine::WebGL;
using testing::ElementsAre;
using testing::IsEmpty;

namespace game_content_test {

class GameContentTest : public testing::Test {
protected:
    GameContentTest() : client(""), server(client.server) {
        server.AddScript("xinshou", "hero", "print_log('hero')");
        server.AddScript("misc", "tools", "return 1");
        server.AddScript("gamecfg", "cfg_items", "print_log('items')");
        server.AddScript("gamecfg", "cfg_broken", "error('broken')");
        server.AddScript("gamecfg", "cfg_skills", "print_log('skills')");
        server.AddScript("game", "hero", "print_log('hero of the game')");
    }

    void Start() {
        server.Publish();
        client.StepUntilPlaying();
    }
    void Run(const std::string& code) { GameRoot::Instance->State()->DoString(code, "test"); }

    // Every script pack that the game needs, or only the one for new players. Steps until it is told the end.
    bool Download(bool isXinshou) {
        progress.clear();
        std::optional<bool> end;
        Callback_float tell([this](float part) { progress.push_back(part); });
        Callback_bool complete([&](bool ok) {
            EXPECT_FALSE(end);
            end = ok;
        });
        GameRoot& root = *GameRoot::Instance;
        isXinshou ? root.DownloadLuaBundles(tell, complete) : root.DownloadGameLuaBundles(tell, complete);
        for (int i = 0; i < 1000 && !end; ++i) client.Step();
        client.Steps(3);
        return end.value();
    }

    test::TestClient client;
    test::UpdateServer& server;
    std::vector<float> progress;
};

TEST_F(GameContentTest, ScriptPacksComeInTheirOrderAndServeEachScriptOnce) {
    Start();
    EXPECT_TRUE(Download(true));
    EXPECT_THAT(progress, ElementsAre(1, 1));  // fetched, read
    Run("require('hero')");
    EXPECT_TRUE(client.Logged("[info] hero"));

    EXPECT_TRUE(Download(false));
    EXPECT_THAT(progress, ElementsAre(0.5, 0.75, 1, 0.5, 0.75, 1));
    EXPECT_TRUE(client.Logged("items"));
    EXPECT_TRUE(client.Logged("broken"));
    EXPECT_TRUE(client.Logged("skills"));
    std::vector<std::string> asked;
    for (const auto& call : server.Calls())
        if (call.target.find("/lua_") != call.target.npos) asked.push_back(call.target);
    EXPECT_THAT(
        asked, ElementsAre(server.PathOf("lua_login"), server.PathOf("lua_xinshou"),
                           server.PathOf("lua_misc"), server.PathOf("lua_gamecfg"), server.PathOf("lua_game"),
                           server.PathOf("lua_gamecfg")));  // compared once: a script in it is broken

    Run("package.loaded.hero = nil require('Game/UI/Hero')");
    EXPECT_TRUE(client.Logged("hero of the game"));
    EXPECT_THROW(Run("package.loaded.hero = nil require('hero')"), ScriptError);
    EXPECT_TRUE(client.Logged("[LuaBundleLoader] ReadFile, 不存在luaAbItem hero , lua/h, hero"));
    EXPECT_TRUE(Download(false));  // nothing left to do
    EXPECT_THAT(progress, ElementsAre(1, 1));
}

TEST_F(GameContentTest, AScriptPackThatFailedIsFetchedAgain) {
    Start();
    const std::string path = server.PathOf("lua_xinshou"), good = server.PathOf("lua_xinshou").substr(6);
    const content::Bytes bytes = server.files.at(good);
    server.On(path, {.status = 503});
    EXPECT_FALSE(Download(true));
    EXPECT_THAT(progress, IsEmpty());

    std::string damaged(bytes.begin(), bytes.end());
    server.On(path, {.body = damaged.replace(12, 8, "damaged!")});
    EXPECT_FALSE(Download(true));
    server.On(path, {.body = std::string(bytes.begin(), bytes.end())});
    EXPECT_TRUE(Download(true));
    Run("require('hero')");
}

TEST_F(GameContentTest, AScriptPackIsAskedForAtBothAddressesEachTime) {
    server.answer["param_list"]["update_url2"] = server.Url("/backup");
    server.Publish();
    const std::string pack = server.PathOf("lua_xinshou").substr(6);
    server.On("/game/" + pack, {.status = 404});
    client.StepUntilPlaying();
    const content::Bytes& bytes = server.files.at(pack);
    EXPECT_FALSE(Download(true));
    EXPECT_EQ(GameRoot::GetUpdateUrl(), server.Url("/backup"));
    server.On("/game/" + pack, {.body = std::string(bytes.begin(), bytes.end())});
    EXPECT_TRUE(Download(true));
}

TEST_F(GameContentTest, ADamagedCopyOfAScriptPackCostsNoFailure) {
    Start();
    EXPECT_TRUE(Download(true));
    EXPECT_TRUE(Download(false));
    for (const char* pack : {"lua_xinshou", "lua_game"}) {
        const std::string file = "persistent/" + server.PathOf(pack).substr(6);
        client.folder.Write(file, client.folder.Read(file).replace(12, 8, "damaged!"));
    }
    GameRoot::Instance->Restart();
    client.Steps(2);
    client.StepUntilPlaying();
    EXPECT_TRUE(Download(true));
    EXPECT_TRUE(Download(false));
    Run("require('hero')");
}

// The player enters while the packs are still loading in the background.
TEST_F(GameContentTest, EveryoneWhoWaitsForAScriptPackIsAnswered) {
    server.Publish();
    const std::string path = server.PathOf("lua_xinshou");
    const content::Bytes& bytes = server.files.at(path.substr(6));
    server.On(path, {.body = std::string(bytes.begin(), bytes.end()), .withholdAfter = 4});
    client.StepUntilPlaying();
    while (!server.CountCalls(path)) client.Step();
    WebGLLoginLog::Open();
    WebGLLoginLog::isConsole = true;
    std::string told;
    auto tell = [&](const char* who) {
        return Callback_bool([&told, who](bool ok) { told += std::string(who) + (ok ? "+ " : "- "); });
    };
    GameRoot& root = *GameRoot::Instance;
    root.DownloadLuaBundles({}, tell("first"));
    root.PreDownloadGameLuaBundles({}, {});
    client.Steps(20);
    root.DownloadLuaBundles({}, tell("second"));
    root.DownloadGameLuaBundles({}, tell("game"));
    EXPECT_EQ(told, "");
    server.Release();
    client.Steps(200);
    EXPECT_EQ(told, "first+ second+ game+ ");
    for (const char* step : {"XinshouLuaLzma", "GameLuaLzma", "FontDefaultTTF", "SmallGameLzma"})
        EXPECT_EQ(client.CountLogged(std::string("OnCompletePreloadStep: ") + step), 1) << step;
}

// One stage fetches a damaged copy again while the other needs the same pack.
TEST_F(GameContentTest, ADamagedScriptPackHoldsNobodyUp) {
    Start();
    EXPECT_TRUE(Download(true));
    const std::string path = server.PathOf("lua_xinshou"), file = "persistent/" + path.substr(6);
    const content::Bytes& bytes = server.files.at(path.substr(6));
    for (bool isServed : {true, false}) {
        client.folder.Write(file, std::string(bytes.begin(), bytes.end()).replace(12, 8, "damaged!"));
        test::HttpReply reply{.status = isServed ? 200 : 404,
                              .body = std::string(bytes.begin(), bytes.end())},
            late = reply;
        late.withholdAfter = 4;
        server.OnEach(path, {late, reply});
        GameRoot::Instance->Restart();
        client.Steps(2);
        client.StepUntilPlaying();
        std::string told;
        GameRoot& root = *GameRoot::Instance;
        const size_t before = server.CountCalls(path);
        root.DownloadLuaBundles({}, Callback_bool([&](bool ok) { told += ok ? "first+ " : "first- "; }));
        while (server.CountCalls(path) == before) client.Step();
        root.DownloadGameLuaBundles({}, Callback_bool([&](bool ok) { told += ok ? "game+ " : "game- "; }));
        client.Steps(5);
        EXPECT_EQ(told, "");
        server.Release();
        client.Steps(200);
        EXPECT_EQ(told, isServed ? "first+ game+ " : "first- game- ");
    }
}

TEST_F(GameContentTest, LoginScriptsGoWhenTheGameSceneIsEntered) {
    server.AddScript("login", "login_view", "");
    Start();
    GameRoot::OnEnterGameScene();
    EXPECT_THROW(Run("require('login_view')"), ScriptError);
    client.Step(31);
    client.Step();
    EXPECT_FALSE(client.Logged("优化失效"));
}

TEST_F(GameContentTest, PreloadsOneStepAfterTheOther) {
    server.packs = {{"game_baseres", {"base/a", "base/b"}}, {"xinshou0", {"start/a"}}};
    Start();
    client.Steps(30);
    WebGLLoginLog::Open();
    WebGLLoginLog::isConsole = true;
    GameRoot& root = *GameRoot::Instance;
    int told = 0;
    root.RegisterGameBaseLzmaLoadSuccCallback(Callback([&] { ++told; }));
    root.PreDownloadGameScene(101, "", "");
    root.PreDownloadLuaBundles({}, {});
    client.log.clear();
    client.Steps(120);
    std::vector<std::string> steps;
    constexpr std::string_view mark = "[WebGLLoader] OnCompletePreloadStep: ";
    for (const std::string& line : client.log)
        if (size_t at = line.find(mark); at != line.npos) steps.push_back(line.substr(at + mark.size()));
    EXPECT_THAT(steps, ElementsAre("GamebaseLzma", "GamebaseXinshouLzma", "FontDefaultTTF", "GameAttachLzma",
                                   "GameAttachXinshouLzma", "SmallGameLzma", "MainUIAliasSpriteAtlas",
                                   "XinshouSceneLzma", "Xinshou0Lzma", "Xinshou1Lzma", "StealXinshou"));
    EXPECT_EQ(told, 1);
    for (const char* archive : {"base/a", "base/b", "start/a"})
        EXPECT_TRUE(WebGLBundleCache::IsExistsBundle(archive));
    EXPECT_EQ(server.CountCalls(server.PathOf("game_baseres")), 1u);
}

}  // namespace game_content_test
