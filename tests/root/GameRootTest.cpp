/*
 * Runs the whole client with short entry scripts and checks how the game starts, plays, restarts
 * and fails. A test gives its script to TestClient, steps until the client is playing, and then
 * reads the script's globals or searches the log. Restart stops the scripts at once, but the old
 * GameRoot lives on until the next run replaces it, so tests keep the first Instance and step
 * until it is gone. The log lasts over restarts while globals begin anew, and the tests tell the
 * runs apart by that.
 */
#include "root/GameRoot.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "assets/SceneObjects.h"
#include "assets/WebGLAssetPools.h"
#include "core/RunNumber.h"
#include "core/WebGLLoginLog.h"
#include "delivery/WebGLLoadUtility.h"
#include "render/Executers.h"
#include "script/ScriptCall.h"
#include "script/WebGLLuaConfuse.h"
#include "support/HttpServer.h"
#include "support/TestClient.h"
#include "ui/controls/Button.h"

using testing::HasSubstr;

namespace game_root_test {

// Reads from the state of the current Instance, so after a restart it sees the new run's globals.
// The client must be playing.
std::string Global(const char* name) {
    lua_State* L = GameRoot::Instance->State()->L;
    lua_getglobal(L, name);
    // lua_tostring returns null for booleans and tables, so scripts keep such values as text, as
    // with tostring(ok) further down. The text is copied before the pop, after which Lua may free
    // it.
    std::string text = lua_isnil(L, -1) ? "nil" : lua_tostring(L, -1);
    lua_pop(L, 1);
    return text;
}

// The first line runs again with each new state, which sets the counters back. GameStop also
// writes to the log, since its global is lost together with the state.
constexpr const char* Counting = R"(
    updates, calls = 0, ""
    function GameUpdate() updates = updates + 1 end
    function GameStop() calls = calls .. "stop " print_log("script stopped") end
    function GameFocus(on) calls = calls .. "focus:" .. tostring(on) .. " " end
    function GetMainRoleLevel() return 12 end
)";

TEST(GameRoot, RunsTheEntryScriptEveryFrame) {
    test::TestClient client(Counting);
    client.StepUntilPlaying();
    // The client counts as playing before the first GameUpdate, so three steps later the counter
    // is exactly 3.
    EXPECT_EQ(Global("updates"), "0");
    client.Steps(3);
    EXPECT_EQ(Global("updates"), "3");
    // The hook runs inside SetFocus; no frame is needed before the script has heard of it.
    client.engine.SetFocus(false);
    EXPECT_EQ(Global("calls"), "focus:false ");
    EXPECT_EQ(GameRoot::Instance->GetMainRoleLevel(), 12);
    EXPECT_EQ(GameRoot::Instance->Collectgarbage("x"), 0);
    // The script defines no ExecuteGm. A missing hook is told in the log and the game plays on.
    EXPECT_TRUE(client.Logged("Lua function ExecuteGm not exists"));
}

TEST(GameRoot, RestartsInPlace) {
    test::TestClient client(Counting);
    client.StepUntilPlaying();
    client.Steps(2);
    auto first = GameRoot::Instance;
    int stops = 0, run = RunNumber::Current();
    first->StopEvent += Callback([&] { ++stops; });
    first->Restart();
    // A second request while the first is under way must change nothing: one StopEvent, one
    // GameStop and one new run number.
    first->Restart();
    EXPECT_EQ(stops, 1);
    EXPECT_EQ(client.CountLogged("script stopped"), 1);
    EXPECT_EQ(RunNumber::Current(), run + 1);
    client.engine.SetFocus(true);  // reaches no script
    EXPECT_TRUE(first);
    client.StepUntilPlaying();
    EXPECT_FALSE(first);
    EXPECT_EQ(client.CountLogged("[QELEngine] StartUp"), 2);
    client.Steps(2);
    // The answer is 2 and not 4, because the new state began to count from 0. The empty calls
    // below show that the focus change didn't reach the new script either.
    EXPECT_EQ(Global("updates"), "2");
    EXPECT_EQ(Global("calls"), "");
    GameRoot::Instance->Restart();
    client.StepUntilPlaying();
    EXPECT_EQ(client.CountLogged("script stopped"), 2);
}

// A state is made before the new names have come, and so it must be in every run.
TEST(GameRoot, ObjectsHaveTheirNamesAlsoAfterARestart) {
    test::TestClient client("named = GameRoot.Instance.name");
    client.StepUntilPlaying();
    EXPECT_EQ(Global("named"), "GameRoot");
    // The second run starts with a map that spells "name" differently, and the script must still
    // read the same value.
    QelEngine::WebGL::WebGLLuaConfuse::oldNewDic = {{"name", "a1"}};
    GameRoot::Instance->Restart();
    client.Steps(2);
    client.StepUntilPlaying();
    EXPECT_EQ(Global("named"), "GameRoot");
}

// Each run subscribes, asks the network, waits and restarts from inside its own frame; nothing of it stays.
TEST(GameRoot, HundredRestartsLeaveNothingBehind) {
    // Both print_error calls are traps. The coroutine would wake after an hour and the requests
    // may answer late, so anything that outlives its run shows up as an error in the log.
    test::TestClient client(R"(
        ChannelAgent.LogoutEvent = ChannelAgent.LogoutEvent + function() print_log("heard") end
        StartCoroutine(function() WaitForSeconds(3600) print_error("woken after the end") end)
        local frames = 0
        function GameUpdate()
            frames = frames + 1
            UtilClient.RequestGet("http://127.0.0.1:9/", function() print_error("answered after the end") end)
            if frames == 2 then GameRoot.Instance:Restart() end
        end)");
    for (int i = 0; i < 100; ++i) {
        // During the change there may be no Instance at all, so the loop waits until there is one
        // and it isn't the old one.
        auto before = GameRoot::Instance;
        while (GameRoot::Instance == before || !GameRoot::Instance) client.Step();
    }
    client.StepUntilPlaying();
    // The error that the device's Initialize writes is expected. Comparing the two counts lets it
    // pass however often it comes, while any other error makes the first count larger.
    EXPECT_EQ(client.CountLogged("[error]"), client.CountLogged("[error] [WebGLDevice] Initialize"));
    EXPECT_FALSE(client.Logged("[exception]"));
    // One object left behind by each run would make a hundred roots.
    EXPECT_LT(client.engine.Roots().size(), 10u);
}

TEST(GameRoot, RestartMayBeAskedForAnywhere) {
    double now = 1;  // goes on, as in one process
    for (const char* place :
         {"restart()", "UpdateBeat:Add(restart)", "LateUpdateBeat:Add(restart)",
          "FixedUpdateBeat:Add(restart)", "function GameFocus() restart() end",
          "function GameStop() restart() end restart()",
          "StartCoroutine(function() WaitForNextFrame() restart() end)",
          "StartCoroutine(function() WaitForEndOfFrame() restart() end)",
          "UtilClient.RequestGet('http://127.0.0.1:9/', restart)", "Scheduler.Delay(restart)",
          "Scheduler.Delay(function() restart() Scheduler.Clear() end, 0)"}) {
        // The cached value outlives the Lua state, so the second run finds it and doesn't restart
        // again. Without it each run would ask for the next, and there would be more than the two
        // start-ups expected below.
        test::TestClient client(std::string(R"(
            local function restart()
                if UtilClient.GetCacheData("restarted") then return end
                UtilClient.CacheData("restarted", true)
                GameRoot.Instance:Restart()
            end )") + place);
        client.now = now;
        client.StepUntilPlaying();
        auto first = GameRoot::Instance;
        for (int frame = 0; first && frame < 20; ++frame) {
            // Sent in each frame for the script that restarts from GameFocus; for the others it is
            // one more call that arrives in the middle of a restart.
            client.engine.SetFocus(true);
            client.Step();
        }
        EXPECT_FALSE(first) << place;
        client.StepUntilPlaying();
        client.Steps(3);
        EXPECT_FALSE(client.Logged("[exception]")) << place;
        EXPECT_EQ(client.CountLogged("[QELEngine] StartUp"), 2) << place;
        now = client.now;
    }
}

TEST(GameRoot, ViewsEndWithTheirRun) {
    // Both scripts open views when the run is already ending: the first from GameStop, the second
    // right after its own call of Restart has returned.
    for (const char* script : {"function GameStop() open() end",
                               "Scheduler.Delay(function() GameRoot.Instance:Restart() open() end)"}) {
        test::TestClient client(std::string(R"(
            local function open()
                WebGLGameEngineEvent.SetIsInFullScreenView(true)
                WebGLGameEngineEvent.OnOpenLoadingSceneView()
            end )") + script);
        client.StepUntilPlaying();
        const auto first = GameRoot::Instance;
        // The first script waits for the test to restart the game, the second asks for it from its
        // scheduled call.
        if (std::string_view(script).starts_with("function")) first->Restart();
        for (int frame = 0; frame < 20 && (first || !GameRoot::Instance); ++frame) client.Step();
        client.Step();
        EXPECT_FALSE(first);
        // These switches are static and not part of a run, so a view opened by the old script
        // would still count in the new run if its end didn't put them back.
        EXPECT_FALSE(QelEngine::WebGL::WebGLLoadUtility::IsUseUIHighPriority()) << script;
        EXPECT_TRUE(QelEngine::WebGL::SceneObjects::isUseBudgetLimit) << script;
        EXPECT_TRUE(QelEngine::WebGL::WebGLAssetPools::isUseBudgetLimit) << script;
    }
}

TEST(GameRoot, RestartDuringTheLoadCallsNoScript) {
    test::TestClient client(Counting);
    // One step is enough for GameRoot and its Lua state to exist, but the entry script hasn't run.
    // So there is nobody to tell of the stop, yet the state must be destroyed.
    client.Step();
    int stops = 0;
    GameRoot::Instance->StopEvent += Callback([&] { ++stops; });
    GameRoot::Instance->Restart();
    client.StepUntilPlaying();
    EXPECT_EQ(stops, 0);
    EXPECT_FALSE(client.Logged("script stopped"));
    EXPECT_TRUE(client.Logged("LuaState destroy"));
}

TEST(GameRoot, ScriptErrorsAreToldAndDontStopTheClient) {
    // The entry script defines its hooks first and fails on its last line, so GameUpdate is there
    // to be called although the start broke off.
    test::TestClient client(R"(
        function GameUpdate() updates = (updates or 0) + 1 if updates == 2 then error("in the frame") end end
        function GameStop() print_error("hook of a broken start") end
        local function deep() error("in the entry") end
        deep())");
    client.StepUntilPlaying();
    EXPECT_TRUE(client.Logged("in the entry"));
    EXPECT_TRUE(client.Logged("stack traceback"));
    client.Steps(4);
    // The second update raises its error after counting, and the later ones are still called,
    // which makes 4.
    EXPECT_EQ(Global("updates"), "4");
    EXPECT_EQ(client.CountLogged("[exception]"), 1);
    GameRoot::Instance->Restart();
    EXPECT_FALSE(client.Logged("hook of a broken start"));  // the look-up never came so far
}

TEST(GameRoot, DownloadsGoOnWhileScriptsFailInEveryFrame) {
    // The two scripts fail on different ways into a frame, the global hook and a handler of
    // UpdateBeat. Neither may keep the download from reporting its end.
    for (const char* failing :
         {"function GameUpdate() error('again') end", "UpdateBeat:Add(function() error('again') end)"}) {
        test::TestClient client(std::string(R"(
            GameRoot.Instance:DownloadGameLuaBundles(function() end, function(ok) answer = tostring(ok) end) )") +
                                failing);
        client.StepUntilPlaying();
        client.Steps(30);
        EXPECT_EQ(Global("answer"), "true") << failing;
        EXPECT_GT(client.CountLogged("again"), 0) << failing;
    }
}

// The crash reports would tell the channel; the game doesn't depend on that.
TEST(GameRoot, StartsWithoutAChannelSdk) {
    test::TestClient client("");
    // With its methods gone, the channel agent can answer nothing. Reaching the playing state is
    // the whole test, so no check follows.
    client.client->java.channelAgent->methods.clear();
    client.StepUntilPlaying();
}

TEST(GameRoot, TellsAStartThatBrokeOff) {
    test::TestClient client("");
    auto& java = client.client->java;
    auto& getDeviceID = java.deviceTool.statics["getDeviceID"];
    // getDeviceID is a reference into the map, so the exchange puts the failing function in place
    // and keeps the working one for later. Register is called after both changes to hand the
    // altered class to the engine.
    const auto working = std::exchange(
        getDeviceID, [](const auto&) -> engine::JavaValue { throw engine::JavaException("not now"); });
    java.Register(*client.engine.java);
    client.StepUntilFailed();
    auto screen = client.engine.Find("GameRoot/UILayer/Loading");
    EXPECT_TRUE(screen->FindChild("MessageBox")->IsActive());
    getDeviceID = working;
    java.Register(*client.engine.java);
    // Raising the click asks for another attempt in the same client, which gets through now that
    // getDeviceID answers again.
    screen->FindChild("box_btn")->Get<Button>()->onClick.Raise();
    client.StepUntilPlaying();
}

TEST(GameRoot, UploadsReportsToTheReportAddress) {
    test::HttpServer server;
    server.On("/report", {.body = "thanks"});
    test::TestClient client("", "\"reportUrl\": \"" + server.Url("/report") + "\"");
    client.StepUntilPlaying();
    std::string answer;
    GameRoot::Instance->UploadFile("a.csv", "1,2", "text/csv",
                                   Callback_bool_string([&](bool ok, const std::string& text) {
                                       answer = (ok ? "ok " : "failed ") + text;
                                   }));
    // The answer comes over the network and is delivered in a later frame, hence the steps.
    client.Steps(3);
    EXPECT_EQ(answer, "ok thanks");
    EXPECT_THAT(server.Calls().back().body, HasSubstr("name=\"file\"; filename=\"a.csv\""));
    GameRoot::ReportUrl = "";
    // This time the callback has to come from within UploadFile: no step lies between the call and
    // the check.
    GameRoot::Instance->UploadFile("b.csv", "", "",
                                   Callback_bool_string([&](bool ok, const std::string& text) {
                                       answer = (ok ? "ok " : "failed ") + text;
                                   }));
    EXPECT_EQ(answer, "failed ");
}

TEST(GameRoot, ScriptLogWritesTablesToADepth) {
    test::TestClient client(
        "print_log(1, nil, true, {a = 1}) print_log({{{{{1}}}}}) local t = {10} print_log(t) "
        "print_log(next(t))");
    client.StepUntilPlaying();
    EXPECT_TRUE(client.Logged("1    nil    true    {a = 1}"));
    // Four tables are written out and the fifth is shortened to {...}, which also puts an end to
    // tables that contain themselves.
    EXPECT_TRUE(client.Logged("{1 = {1 = {1 = {1 = {...}}}}}"));
    // next(t) returns the key 1 and the value 10, and print_log writes both results on one line.
    EXPECT_TRUE(client.Logged("1    10"));
}

}  // namespace game_root_test
