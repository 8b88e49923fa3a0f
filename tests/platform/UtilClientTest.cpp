/*
 * Runs the static helpers of UtilClient and GameLayers against a stepped engine and a local HTTP
 * server. A request is started by a static call, moves on as the test steps the world, and reports
 * through a callback that writes into the fixture's list. The log is checked as closely as the
 * results, since it must name addresses without their queries or payloads. Login log and console
 * flag are static state, so the fixture puts them back after a test.
 */
#include "platform/UtilClient.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <unordered_map>

#include "app/JavaSide.h"
#include "app/ObjectLayers.h"
#include "core/GameLayers.h"
#include "core/QELEngine.h"
#include "core/RegisterTypes.h"
#include "core/String_Int_Key.h"
#include "core/WebGLLoginLog.h"
#include "engine/Collider.h"
#include "engine/Engine.h"
#include "support/HttpServer.h"
#include "support/TestEngine.h"

using QelEngine::WebGL::WebGLLoginLog;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class UtilClientTest : public testing::Test {
protected:
    // The engine's Java side and the type table are filled before CheckRuntimeInstance runs, so
    // the runtime starts with both in place.
    UtilClientTest() {
        java.Register(*world.engine.java);
        core::RegisterTypes(world.engine.types);
        QelEngine::QELEngine::CheckRuntimeInstance();
    }
    // Both are static and would carry an opened log or console output into the next test.
    ~UtilClientTest() override {
        WebGLLoginLog::OnGameStop();
        WebGLLoginLog::isConsole = false;
    }

    Callback_bool_string Note() {
        // The prefix keeps success and failure apart in one list: true with "text" becomes "ok
        // text". The callback holds this, so it must not be called after the fixture is gone.
        return [this](bool ok, const std::string& text) { heard.push_back((ok ? "ok " : "failed ") + text); };
    }

    // Declared before world and so destroyed after it: the engine that java is registered with
    // goes first.
    app::JavaSide java;
    test::HttpServer server;
    test::TestEngine world;
    std::vector<std::string> heard;
};

TEST_F(UtilClientTest, TellsHowARequestEnded) {
    server.On("/a", {.body = "text"});
    UtilClient::RequestGet(server.Url("/a"), Note());
    world.Steps(2);
    UtilClient::RequestGet(server.Url("/missing"), Note());
    world.Steps(2);
    // The server holds the body back, so the limit of 5 has to end this request. Stepping 4 leaves
    // the list at two entries; 2 more make 6, past the limit, and one further step precedes the
    // check for the third.
    server.On("/slow", {.body = "late", .withholdAfter = 0});
    UtilClient::RequestGet(server.Url("/slow"), Note(), 5);
    world.Step(4);
    ASSERT_EQ(heard.size(), 2u);
    world.Step(2);
    world.Step();
    ASSERT_EQ(heard.size(), 3u);
    EXPECT_EQ(heard[0], "ok text");
    EXPECT_THAT(heard[1], HasSubstr("failed HTTP"));
    EXPECT_THAT(heard[2], testing::StartsWith("failed "));
    // The wording of a timeout is left open, but the callback must get some reason after the
    // prefix.
    EXPECT_NE(heard[2], "failed ");
}

TEST_F(UtilClientTest, PostsTextsAndFormsAndKeepsThemOutOfTheLog) {
    WebGLLoginLog::Open();
    WebGLLoginLog::isConsole = true;
    server.On("/post", {.body = "thanks"});
    // The whole text is encoded as one value, so its own = and & become %3D and %26. The space
    // turns into +, the tab into %09 and the last character into its three UTF-8 bytes.
    UtilClient::RequestPost(server.Url("/post"), "pass=a b&c\t王");
    UtilClient::RequestPostForm(server.Url("/post"), {{"file", "r.csv", "application/csv", "secret,1"}},
                                Note());
    world.Steps(2);
    EXPECT_THAT(heard, ElementsAre("ok thanks"));
    auto calls = server.Calls();
    ASSERT_EQ(calls.size(), 2u);
    // Both requests are under way together and may arrive in either order. The form is recognised
    // by its content and moved to second place.
    if (calls[0].body.find("secret") != std::string::npos) std::swap(calls[0], calls[1]);
    EXPECT_EQ(calls[0].body, "pass%3Da+b%26c%09%E7%8E%8B");
    EXPECT_EQ(calls[0].headers["content-type"], "application/x-www-form-urlencoded");
    EXPECT_THAT(calls[1].body, HasSubstr("filename=\"r.csv\""));

    EXPECT_EQ(world.CountLogged("[UtilClient] WWW : " + server.Url("/post")), 2);
    EXPECT_FALSE(world.Logged("pass") || world.Logged("secret"));
}

TEST_F(UtilClientTest, KeepsTheQueriesOfAddressesOutOfTheLog) {
    WebGLLoginLog::Open();
    // Console output is on so that the missing "secret" means something; the count of 2 proves
    // that lines do reach the log. They are there before the first step, at the call itself.
    WebGLLoginLog::isConsole = true;
    UtilClient::RequestGet(server.Url("/login") + "?token=secret");
    UtilClient::RequestPost(server.Url("/login") + "?token=secret", "");
    EXPECT_EQ(world.CountLogged("[UtilClient] WWW : " + server.Url("/login")), 2);
    EXPECT_FALSE(world.Logged("secret"));
}

TEST_F(UtilClientTest, ARequestEndsWithItsHost) {
    server.On("/slow", {.body = "late", .withholdAfter = 0});
    UtilClient::RequestGet(server.Url("/slow"), Note());
    world.Step();
    QelEngine::QELEngine::ExecuteStopAllRoutines();
    // Releasing the held answer after the stop gives it a chance to arrive late. It must reach no
    // callback, and no request may still be working.
    server.Release();
    world.Steps(2);
    EXPECT_TRUE(heard.empty());
    EXPECT_EQ(world.engine.http->Working(), 0u);
}

TEST_F(UtilClientTest, RefusesFileTransfers) {
    UtilClient::Download("http://u/d", "/tmp/x", Note());
    // A refusal is told by the return value and the log; the callback stays silent even after two
    // steps.
    EXPECT_FALSE(UtilClient::Upload("http://u/u", "/tmp/x", Note()));
    world.Steps(2);
    EXPECT_TRUE(world.Logged("[Util3D]Download不支持, http://u/d"));
    EXPECT_TRUE(world.Logged("[Util3D]Upload不支持, http://u/u"));
    EXPECT_TRUE(heard.empty());
}

TEST_F(UtilClientTest, KeepsTheLastValue) {
    // An unknown key gives the variant's first alternative, index 0. A later write replaces value
    // and type together, so reading a string after the double doesn't throw.
    EXPECT_EQ(UtilClient::GetCacheData("k").index(), 0u);
    UtilClient::CacheData("k", 1.0);
    UtilClient::CacheData("k", std::string("two"));
    EXPECT_EQ(std::get<std::string>(UtilClient::GetCacheData("k")), "two");
}

TEST_F(UtilClientTest, ReadsPicturesOutOfTexts) {
    const std::string png =  // 2 x 1
        "iVBORw0KGgoAAAANSUhEUgAAAAIAAAABCAYAAAD0In+KAAAADklEQVR4nGP4z8DwH4QBEfcD/ePF9e8AAAAASUVORK5CYII=";
    // The bare text and the data URL must give the same picture. The requested 7 x 7 has no effect
    // once a picture is read: the texture is 2 x 1.
    for (const std::string& text : {png, "data:image/png;base64," + png}) {
        auto texture = UtilClient::Base64StringToTexture(text, 7, 7);
        ASSERT_TRUE(texture);
        EXPECT_EQ(texture->width, 2);
        EXPECT_EQ(texture->height, 1);
    }
    // Valid Base64 that holds no picture still gives a texture, with the requested width. Text
    // that isn't Base64, such as "*", gives none and is logged.
    auto noPicture = UtilClient::Base64StringToTexture("aGVsbG8=", 7, 5);
    ASSERT_TRUE(noPicture);
    EXPECT_EQ(noPicture->width, 7);
    EXPECT_FALSE(UtilClient::Base64StringToTexture("*", 7, 7));
    EXPECT_TRUE(world.Logged("[Base64StringToTexture] Fail "));
}

TEST_F(UtilClientTest, FindsTheFloorWithinHalfTheHeight) {
    auto floor = engine::SceneObject::Create("floor");
    floor->AddComponent<engine::BoxCollider>()->size = {10, 0, 10};
    floor->Transform().SetPlace({0, 3, 0});
    // The collider was moved after it was created, so physics must take over the new place before
    // a query can find it.
    world.engine.physics.SyncTransforms();
    // Half of 10 is 5. From y = 4 the floor at 3 is 1 away and found, with x and z kept; from y =
    // 9 it is 6 away, and the answer is the zero vector.
    EXPECT_EQ(UtilClient::GetFloorY({1, 4, 1}, 10), (engine::Vector3{1, 3, 1}));
    EXPECT_EQ(UtilClient::GetFloorY({1, 9, 1}, 10), engine::Vector3());
}

TEST_F(UtilClientTest, LayersAreLookedUpOnce) {
    world.engine.layers = app::ObjectLayers();
    EXPECT_EQ(GameLayers::Water(), 4);
    EXPECT_GT(GameLayers::ImportantCulling2(), 0);
    EXPECT_EQ(GameLayers::FlyRoad(), GameLayers::Invisible());
    // Water was looked up before the table is emptied and keeps its 4. Role is asked for only now
    // and gets -1, while Default is 0 even without a table.
    world.engine.layers.clear();
    EXPECT_EQ(GameLayers::Water(), 4);
    EXPECT_EQ(GameLayers::Role(), -1);
    EXPECT_EQ(GameLayers::Default(), 0);
}

}  // namespace
