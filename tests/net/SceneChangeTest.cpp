// The game server in the whole client: its order to change the scene, and a restart.
#include "net/NetClient.h"
#include "root/GameRoot.h"
#include "scene/SceneWorld.h"
#include "support/GameServer.h"
#include "support/ScriptState.h"

using content::Frame;
using content::Message;

namespace {

// Two servers are at work here: `server` is the game server that the script talks to, and
// `client.server` answers the downloads of scenes.
class SceneChangeTest : public test::SceneWorld {
protected:
    SceneChangeTest() {
        AddScene("a_main", 3);
        AddScene("b_main", 3);
        Start();
    }
    // Looks up the instance and its state at each call, so that code after a restart runs in the
    // state that is current then.
    std::string Eval(const std::string& code) { return test::Eval(GameRoot::Instance->State()->L, code); }

    // As the game's scripts do it. Notes the ids of the messages in `heard`.
    void Join() {
        // The server's count goes on from one connection to the next, so a second Join must wait
        // for more than the number it found.
        const int before = server.Joined();
        Eval("port = " + std::to_string(server.Port()));
        // The id is in the first two bytes, low byte first: 1100 comes as 76 and 4, and 76 + 256 *
        // 4 = 1100. Receiving begins in the connect callback, after the listener is in place.
        Eval(R"(
            heard = ""
            client = WebGLSocketNetClient.CreateNetClient()
            WebGLSocketNetClient.ListenMessage(client, function(message)
                heard = heard .. (message:byte(1) + 256 * message:byte(2)) .. " "
            end)
            client:Connect("127.0.0.1", port, false, function(ok) client:StartReceive() end))");
        EXPECT_TRUE(Soon([&] { return server.Joined() > before; }, 10'000));
    }

    test::GameServer server;
};

TEST_F(SceneChangeTest, MessagesWaitForTheSceneThatTheServerNames) {
    EXPECT_TRUE(LoadNow("a_main"));
    Eval("RSceneEngine.SetGetSceneNameAction(function(id) return id == 7 and 'b_main' or '' end)");
    Join();
    test::HttpReply reply = Reply("lzmas/b_main");
    // The reply hangs until Release, which keeps the scene loading while the test looks at what
    // was held back.
    reply.withholdAfter = 0;
    client.server.On(PathOf("lzmas/b_main"), reply);
    // The 7 in here is the id that the script's function turns into b_main. The length is given
    // because a literal that begins with a zero byte would otherwise make an empty string.
    const std::string order = Message(1100, std::string("\0\0\7\0\0\0", 6));
    server.Send(Frame(Message(1)) + Frame(Message(1100)) + Frame(order) + Frame(Message(2)));
    EXPECT_TRUE(Soon([&] { return client.server.CountCalls(PathOf("lzmas/b_main")) > 0; }, 10'000));
    // Gives the held messages ten frames in which they could wrongly slip through before `heard`
    // is compared.
    client.Steps(10);
    EXPECT_EQ(Eval("return heard"), "1 1100 ");  // one without a scene passes
    client.server.Release();
    // Message 2 has to wait behind the held 1100, although it names no scene itself, so the order
    // of sending is kept.
    EXPECT_TRUE(Soon([&] { return Eval("return heard") == "1 1100 1100 2 "; }));
}

TEST_F(SceneChangeTest, MessagesDontWaitForASilentUpdateServer) {
    EXPECT_TRUE(LoadNow("a_main"));
    Eval("RSceneEngine.SetGetSceneNameAction(function(id) return 'b_main' end)");
    Join();
    test::HttpReply reply = Reply("lzmas/b_main");
    reply.withholdAfter = 0;
    client.server.On(PathOf("lzmas/b_main"), reply);
    server.Send(Frame(Message(1100, std::string("\0\0\7\0\0\0", 6))) + Frame(Message(2)));
    EXPECT_TRUE(Soon([&] { return client.server.CountCalls(PathOf("lzmas/b_main")) > 0; }, 10'000));
    // The reply is never released here. After 25 steps of a second the messages are still held,
    // and after 35 they have gone through without the scene, so the limit on waiting lies between
    // the two.
    for (int i = 0; i < 25; ++i) client.Step(1);
    EXPECT_EQ(Eval("return heard"), "");
    for (int i = 0; i < 10; ++i) client.Step(1);
    EXPECT_EQ(Eval("return heard"), "1100 2 ");
}

// The download fails, and who asked for the scene begins it anew before the message's turn comes.
TEST_F(SceneChangeTest, AMessageIsHeldOnce) {
    EXPECT_TRUE(LoadNow("a_main"));
    Eval("RSceneEngine.SetGetSceneNameAction(function(id) return 'b_main' end)");
    Join();
    client.server.On(PathOf("lzmas/b_main"), {.status = 404});
    // The function hands itself over as the callback, so each load that ends begins the next and
    // the scene never comes to rest.
    Eval("function again() RSceneLoads.LoadScene('b_main', again) end again()");
    server.Send(Frame(Message(1100, std::string("\0\0\7\0\0\0", 6))));
    EXPECT_TRUE(Soon([&] { return Eval("return heard") == "1100 "; }, 1000));
    // The load under way still has the old function, but that one looks up the global `again` when
    // it runs. It passes on the empty function, and the chain ends there.
    Eval("function again() end");
}

TEST_F(SceneChangeTest, ARestartEndsTheConnection) {
    Join();
    server.Send(Frame(Message(1)));
    EXPECT_TRUE(Soon([&] { return Eval("return heard") == "1 "; }, 10'000));
    GameRoot::Instance->Restart();
    client.StepUntilPlaying();
    // The script never closes its client, so it is the restart that has to do it.
    EXPECT_TRUE(Soon([&] { return !server.HasClient(); }, 10'000));
    Join();
    server.Send(Frame(Message(2)));
    // Join has set `heard` to empty in the new state, so "1 " from before the restart must not
    // show up again.
    EXPECT_TRUE(Soon([&] { return Eval("return heard") == "2 "; }, 10'000));
}

}  // namespace
