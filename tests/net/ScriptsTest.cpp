// The whole road from a script to the game server and back.
#include "net/NetWorld.h"
#include "root/LuaBinder.h"
#include "script/DelegateFactory.h"
#include "support/ScriptState.h"

using content::Frame;

namespace {

// Binds the classes and the delegate factory before the scripts start. The destructor disposes of
// the scripts while the server and the engine in the base class still exist.
class NetScriptsTest : public test::NetWorld {
protected:
    NetScriptsTest() {
        LuaBinder::Bind(scripts);
        DelegateFactory::Init();
        scripts.Start();
    }
    ~NetScriptsTest() override { scripts.Dispose(); }
    std::string Eval(const std::string& code) { return test::Eval(scripts.L, code); }

    LuaState scripts;
    test::GameServer server;
};

TEST_F(NetScriptsTest, TalkToTheGameServer) {
    Eval("port = " + std::to_string(server.Port()));
    // The same function listens twice, so each message is logged twice. ListenMessage returns a
    // handle for one registration, which later lets the script remove the first and keep the
    // second.
    EXPECT_EQ(Eval(R"(
        log = {}
        client = WebGLSocketNetClient.CreateNetClient()
        local function hear(message, length) log[#log + 1] = message .. length end
        first = WebGLSocketNetClient.ListenMessage(client, hear)
        WebGLSocketNetClient.ListenMessage(client, hear)
        WebGLSocketNetClient.ListenDisconnect(client, function() log[#log + 1] = "lost" end)
        client:Connect("127.0.0.1", port, false, function(ok)
            log[#log + 1] = tostring(ok)
            client:StartReceive()
            client:SendMsg("\1\0a\0b")
        end)
        return WebGLSocketNetClient.IsUseWebSocket())"),
              "false");
    StepUntil([&] { return !server.Received().empty(); });
    EXPECT_EQ(server.Received().front(), std::string("\1\0a\0b", 5));
    server.Send(Frame("a long one") + Frame(std::string("s\0t", 3)));
    // One entry for the connection and two for each of the two messages make five.
    StepUntil([&] { return Eval("return #log") == "5"; });
    // Each entry is the text with its length, so "a long one" ends in 10. gsub turns zero bytes
    // into a visible 0 and also returns how many it replaced: one in each of the two "s\0t"
    // entries, hence the 2 at the end.
    EXPECT_EQ(Eval("return table.concat(log, ' '):gsub('%z', '0')"),
              "true a long one10 a long one10 s0t3 s0t3,2");
    Eval("WebGLSocketNetClient.UnlistenMessage(client, first)");
    server.Send(Frame("once"));
    server.Cut();
    // With one listener left, "once" adds a single entry and the cut connection adds "lost": 5 + 1
    // + 1 = 7.
    StepUntil([&] { return Eval("return #log") == "7"; });
    EXPECT_EQ(Eval("client:Clear() client = nil collectgarbage() return #log"), "7");
}

// The client holds the callback and the callback holds the client, a ring that runs through both
// Lua and C++. Clear is called from within that very callback and has to break it.
TEST_F(NetScriptsTest, DropAClientThatItsOwnCallbackKnows) {
    Eval("port = " + std::to_string(server.Port()));
    Eval(R"(
        local client = WebGLSocketNetClient.CreateNetClient()
        client:Connect("127.0.0.1", port, false, function()
            client:StartReceive()
            client:Clear()
        end))");
    // Without this wait the next one could end at once, as the server has no client before the
    // connection is made either.
    StepUntil([&] { return server.Joined() > 0; });
    StepUntil([&] {
        Eval("collectgarbage()");
        scripts.Collect();
        return !server.HasClient();
    });
}

}  // namespace
