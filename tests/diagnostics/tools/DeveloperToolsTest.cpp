/*
 * Checks the developer tools and the live figures from outside: a test sets keys, the mouse, files
 * or script functions, lets frames pass, and then reads logs, preferences, texts or positions.
 * Tools that talk to scripts run in a whole client. There the tools call functions defined in the
 * client's start script, and Eval calls in the other direction. The scene tools and drawn panels
 * need only an engine with a clock and an input state. Input is read during a step, so it has to
 * be set before the step that should see it.
 */
#include <gmock/gmock.h>

#include "actors/GroundWorld.h"
#include "core/GameLayers.h"
#include "core/SystemInfos.h"
#include "diagnostics/RegisterTypes.h"
#include "diagnostics/ShowFPS.h"
#include "diagnostics/Statistics.h"
#include "diagnostics/tools/DeveloperGm.h"
#include "diagnostics/tools/DeveloperHotupdate.h"
#include "diagnostics/tools/DeveloperQuickLogin.h"
#include "diagnostics/tools/FlyCamera.h"
#include "diagnostics/tools/LuaConsole.h"
#include "diagnostics/tools/SceneDriver.h"
#include "engine/Graphics.h"
#include "engine/Input.h"
#include "engine/Preferences.h"
#include "support/ScriptState.h"
#include "support/TestClient.h"
#include "ui/RegisterTypes.h"
#include "ui/events/Gestures.h"

using engine::SceneObject;
using engine::Vector3;

namespace {

// Uses the state of the running game, so the client must have reached play before the first call.
std::string Eval(const std::string& code) { return test::Eval(GameRoot::Instance->State()->L, code); }

TEST(DeveloperTools, CommandsAreKeptAndReachTheScripts) {
    test::TestClient client("function ExecuteGm(gm) print_log('gm ' .. gm) end");
    engine::Preferences& stored = *client.engine.preferences;
    auto& keys = client.engine.input->releasedKeys;
    // Two entries are announced but only the first is stored; the gap must be passed over when the
    // history is read.
    stored.SetInt("history_gm_count", 2);
    stored.SetString("history_gm_0", "old");

    DeveloperGm::GmContent = "too early";
    DeveloperGm::ExecuteGm();  // after the stored ones, and only in memory
    EXPECT_EQ(stored.GetInt("history_gm_count"), 2);
    // Two releases in one call go back two entries, from "too early" to "old".
    keys = {engine::KeyCode::UpArrow, engine::KeyCode::UpArrow};
    EXPECT_TRUE(DeveloperGm::OnKeyUp());
    EXPECT_EQ(DeveloperGm::GmContent, "old");
    keys = {'x'};
    // The result tells whether a key was used, and 'x' means nothing here.
    EXPECT_FALSE(DeveloperGm::OnKeyUp());

    client.StepUntilPlaying();
    keys = {engine::KeyCode::Return};
    // "old" and "too early" take places 0 and 1, so "add 18" lands in 19 and "add 19" in 20. From
    // then on each new command replaces the one in place 20. That leaves 21 stored entries, with
    // "add 22" directly after "add 18".
    for (int i = 1; i <= 22; ++i) {
        DeveloperGm::GmContent = "add " + std::to_string(i);
        DeveloperGm::OnKeyUp();
    }
    DeveloperGm::ExecuteGm();  // again, but one entry
    // The repeated command reaches the scripts a second time although the history doesn't grow.
    EXPECT_EQ(client.CountLogged("gm add 22"), 2);
    EXPECT_EQ(DeveloperGm::GetLastGm(), "add 22");
    EXPECT_EQ(stored.GetInt("history_gm_count"), 21);
    EXPECT_EQ(stored.GetString("history_gm_20"), "add 22");
    EXPECT_EQ(stored.GetString("history_gm_19"), "add 18");

    EXPECT_EQ(std::string(DeveloperQuickLogin::ServerId), "1");
    DeveloperQuickLogin::ServerId = "7";
    EXPECT_EQ(std::string(DeveloperQuickLogin::ServerId), "7");
}

TEST(DeveloperTools, EditedScriptsAreHandedOverOnce) {
    test::TestClient client(R"(
        function ExecuteHotUpdate(module)
            print_log('hot ' .. module)
            if module == 'Bad' then error('broken') end
        end
        function ExecuteQuickRestart(modules) print_log('restart <' .. modules .. '>') end)");
    client.StepUntilPlaying();
    // The files are written after the client has started, so they count as changed since then.
    const auto write = [&](const std::string& name) { client.folder.Write("packaged/Game/Lua/" + name, ""); };
    write("Login/View.lua");
    // The extension is compared with its case, so this file is not handed over and just one "hot"
    // line appears.
    write("Other.LUA");
    // A link back to the folder that contains it. A search that followed it would go round in
    // circles or find the same script under several names.
    std::filesystem::create_directory_symlink(client.folder.path / "packaged/Game/Lua",
                                              client.folder.path / "packaged/Game/Lua/Login/Circle");
    DeveloperHotupdate::StartHotupdate();
    EXPECT_EQ(client.CountLogged("hot "), 1);
    EXPECT_TRUE(client.Logged("hot Login.View"));
    EXPECT_TRUE(client.Logged("Hotupdate Succ"));
    // Nothing has changed since the last call, and that is reported as a failure.
    DeveloperHotupdate::StartHotupdate();
    EXPECT_TRUE(client.Logged("Hotupdate Fail"));
    DeveloperQuickRestart::Restart();
    EXPECT_TRUE(client.Logged("restart <>"));

    // An error raised by the script's own function has to end up in the log instead of leaving the
    // call.
    write("Bad.lua");
    DeveloperHotupdate::StartHotupdate();
    EXPECT_TRUE(client.Logged("Hotupdate Error"));
    write("New.lua");
    // Takes the present state as known, so "New.lua" no longer counts as edited.
    DeveloperHotupdate::CacheAllFileModifyTime();
    DeveloperHotupdate::StartHotupdate();
    EXPECT_FALSE(client.Logged("hot New"));
}

TEST(DeveloperTools, ScriptsFindTheEditorsServices) {
    test::TestClient client("");
    client.StepUntilPlaying();
    // The full and the short name have to lead to the same manager. The editor's services answer
    // with fixed values here, even for empty names; several results are joined by commas.
    const std::pair<const char*, const char*> cases[] = {
        {"local m = Kestrel.Singleton_RuntimeGUIMgr.Instance return m:IsGUIOpening(), m:GetGameSpeed()",
         "false,-1"},
        {"return RuntimeGUIMgr.Instance:GetGameSpeed()", "-1"},
        {"return EditorResourceMgr.IsExistsAsset('', ''), EditorResourceMgr.LoadLevelSync('a', 'b', 0), "
         "EditorResourceMgr.LoadLevelAsync('a', 'b', 0)",
         "true,false,nil"},
        {"LuaConsole.SendLuaCmdToCSharp('hello')", ""}};
    for (const auto& [code, expected] : cases) EXPECT_EQ(Eval(code), expected) << code;
    EXPECT_EQ(LuaConsole::szContent, "Lua\nhello");
    // 100 texts of 1000 characters exceed the limit, so the content is cut to exactly 64 KiB, or
    // 65536 characters.
    for (int i = 0; i < 100; ++i) LuaConsole::SendLuaCmdToCSharp(std::string(1000, 'x'));
    EXPECT_EQ(LuaConsole::szContent.size(), 64u << 10);
}

TEST(Overlays, LiveFiguresShowWhileSwitchedOn) {
    // The overlay asks this function for the scripts' memory, so the client needs it even though
    // the test never calls it.
    test::TestClient client("function GetLuaMemoryInfo() return Vector2.New(2048, 4096) end");
    client.StepUntilPlaying();
    const auto screen = SceneObject::Create("screen");
    const auto canvas = screen->AddComponent<Canvas>();
    const auto overlay = screen->AddComponent<ShowFPS>();
    overlay->text = SceneObject::Create("text", screen)->AddComponent<Text>();
    overlay->isUseRecored = true;
    client.Steps(2);
    EXPECT_FALSE(canvas->IsEnabled());
    EXPECT_EQ(overlay->text->GetText(), "");

    Eval("ShowFPS.SetSwich('true')");
    // 40 frames of 0.03 s give the rate time to settle at 1 / 0.03, shown as 33. No battery level
    // is known yet, hence the zeros after "bl".
    for (int i = 0; i < 40; ++i) client.Step(0.03f);
    EXPECT_TRUE(canvas->IsEnabled());
    // The engine counts its draw work only while the overlay needs it; the end of the test checks
    // that this is switched off as well.
    EXPECT_TRUE(client.engine.graphics->countsWork);
    const std::string shown = overlay->text->GetText();
    for (const char* part : {"] 33, bl:0/0/0s/0s/0s, dc:", ", buffer:", "\nanim:0/0, skeleton:0/0, rt:",
                             ",  audio:0/0/0.0m/0.0m, asset:", ", uiLodStr:0/0m"})
        EXPECT_THAT(shown, testing::HasSubstr(part));

    // The text shows the present level, 47, and the first one, 50. The last drop is 2 points
    // within a step of 10 s, which is 5 s a point.
    for (const int32_t level : {50, 49, 47}) {
        QelEngine::SystemInfos::s_batteryLevel = level;
        client.Step(10);
    }
    EXPECT_THAT(overlay->text->GetText(), testing::HasSubstr(", bl:47/50/5s/5s/5s"));

    Eval("ShowFPS.SetSwich('True')");
    client.Step();
    EXPECT_FALSE(canvas->IsEnabled());
    EXPECT_FALSE(client.engine.graphics->countsWork);
}

TEST(Overlays, APanelCleansUpTheScripts) {
    test::ScriptState scripts;
    test::TestEngine& world = scripts.world;
    world.engine.types.Add<Kestrel::Statistics>();
    const auto panel = SceneObject::Create("panel")->AddComponent<Kestrel::Statistics>();
    const engine::Gui& gui = world.engine.graphics->gui;
    // Without a script state the panel has nothing to show and draws nothing.
    world.Step();
    EXPECT_TRUE(gui.drawn.empty());

    const std::shared_ptr<LuaState> state = std::move(scripts.state);
    panel->LuaState = state;
    // Frames of 0.15 s make 6.67 a second, of which the panel shows the whole part.
    for (int i = 0; i < 24; ++i) world.Step(0.15f);
    ASSERT_EQ(gui.drawn.size(), 3u);
    EXPECT_EQ(gui.drawn[2].text, "fps: 6");

    const auto garbage = [&] { return test::Eval(state->L, "return next(weak) ~= nil"); };
    // The table holds its only value weakly, and the collector is stopped. The value therefore
    // disappears only if the panel itself asks for a collection.
    test::Eval(state->L, "weak = setmetatable({{}}, {__mode = 'v'}) collectgarbage('stop')");
    engine::Mouse& mouse = world.engine.input->mouse;
    mouse = {.present = true, .released = true, .position = {1, 1}};  // on the label
    world.Step();
    EXPECT_EQ(garbage(), "true");
    // The second item drawn is the button, and a release on it collects the garbage; the release
    // on the label before had no effect.
    mouse.position.x = gui.drawn[1].place.x + 1;
    world.Step();
    EXPECT_EQ(garbage(), "false");
    engine::DestroyImmediate(&panel->Owner());
    world.Step();
    EXPECT_TRUE(gui.drawn.empty());
}

// Two draws with "bark" in a row need one material change, and "leaves" needs another. The
// triangles are a third of the indices: 12 + 12 + 2 = 26. With counting off, the same commands
// have to leave all the figures at 0.
TEST(Overlays, TheEngineCountsTheLastFramesWork) {
    test::TestEngine world;
    engine::Graphics& graphics = *world.engine.graphics;
    const auto mesh = engine::CreateAsset<engine::Mesh>("tree");
    mesh->indexCounts = {36, 6};
    const auto bark = engine::CreateAsset<engine::Material>("bark");
    const auto leaves = engine::CreateAsset<engine::Material>("leaves");
    for (const bool isCounted : {false, true}) {
        graphics.countsWork = isCounted;
        {
            const engine::Commands commands("trees");
            commands->SetRenderTarget(engine::TargetId::CameraTarget());
            commands->DrawMesh(mesh, {}, bark, 0);
            commands->DrawMesh(mesh, {}, bark, 0);
            commands->DrawMesh(mesh, {}, leaves, 1);
        }
        world.Step();
        EXPECT_EQ(graphics.lastWork.draws, isCounted ? 3 : 0);
        EXPECT_EQ(graphics.lastWork.setPasses, isCounted ? 2 : 0);
        EXPECT_EQ(graphics.lastWork.triangles, isCounted ? 26 : 0);
    }
}

TEST(SceneTools, ACameraFliesWhereItIsDragged) {
    test::TestEngine world;
    world.engine.types.Add<QelEngine::Analyze::FlyCamera>();
    const auto camera = SceneObject::Create("camera")->AddComponent<QelEngine::Analyze::FlyCamera>();
    engine::Input& input = *world.engine.input;
    const auto place = [&] { return camera->Transform().Position(); };
    input.heldKeys = {'w'};
    world.Step(0.1f);
    EXPECT_EQ(place().z, 0);  // no button
    // Keys move the camera only while the mouse button is held; 0.1 s then covers 10 units.
    input.mouse = {.present = true, .pressed = true, .held = true, .position = {500, 500}};
    world.Step(0.1f);
    EXPECT_NEAR(place().z, 10, 1e-3);
    input.mouse.pressed = false;
    // Dragging by 360 pixels turns the camera by 90 degrees, so "w" now leads along x.
    input.mouse.position = {860, 500};  // a quarter turn to the right
    world.Step(0.1f);
    EXPECT_NEAR(place().x, 10, 1e-3);
    input.heldKeys = {'w', engine::KeyCode::LeftShift};
    // With shift the speed grows from frame to frame; after 40 frames it has reached its limit of
    // 100 units in 0.1 s.
    for (int i = 0; i < 40; ++i) world.Step(0.1f);
    const float before = place().x;
    world.Step(0.1f);
    EXPECT_NEAR(place().x - before, 100, 0.1);  // the limit
}

// The driver is for scenes opened on their own. Once it finds a running game it destroys its
// object, and the reference then tests as false.
TEST(SceneTools, ADriverGoesBesideTheGame) {
    test::TestClient client("");
    client.StepUntilPlaying();
    const auto driver = SceneObject::Create("driver");
    driver->AddComponent<SceneDriver>();
    client.Step();
    EXPECT_FALSE(driver);
}

class SceneDriverTest : public test::GroundWorld {};

TEST_F(SceneDriverTest, KeysAndTapsMoveTheActorAsTheCameraLooks) {
    ui::RegisterTypes(world.engine.types);
    diagnostics::RegisterTypes(world.engine.types);
    const auto floor = Floor(GameLayers::Walkable(), 0);
    const auto camera = Add<engine::Camera>({0, 5, -5});
    camera->Owner().tag = "MainCamera";
    // From 5 up and 5 back, a pitch of 45 degrees points the middle of the view at the origin,
    // which the tap below relies on.
    camera->Transform().SetRotation(engine::Euler({45, 0, 0}));  // at the origin
    const auto driver = Add<SceneDriver>();
    EXPECT_TRUE(world.Logged("[exception]"));  // only an editor has the test actor
    const auto actor = SceneObject::Create("actor");
    // Replaces the actor that could not be loaded; without one the driver has nothing to move.
    driver->SetPlayer(actor);
    const auto at = [&] { return actor->Transform().Position(); };

    auto& keys = world.engine.input->heldKeys;
    keys = {'s'};
    Frames(10);
    EXPECT_LT(at().z, -2);
    EXPECT_NEAR(at().x, 0, 0.01);
    keys = {'w', 'd'};  // the last one counts
    Frames(10);
    EXPECT_GT(at().x, 2);
    // A key still held would go on steering the actor during the walk to the tapped place.
    keys.clear();

    const auto tap = std::make_shared<Gesture>();
    // The middle of the screen meets the floor at the origin, so that is where the actor has to
    // arrive.
    tap->position = {float(camera->PixelWidth()) / 2, float(camera->PixelHeight()) / 2};
    driver->OnSimpleTap(tap);
    Frames(40);
    test::ExpectNear(at(), {}, 0.05f);

    engine::DestroyImmediate(floor);
    keys = {'w'};
    Frames(5);
    test::ExpectNear(at(), {}, 0.05f);  // there is no ground to walk on
}

}  // namespace
