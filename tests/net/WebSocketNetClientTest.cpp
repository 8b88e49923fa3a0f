/*
 * Runs the web socket client against servers that behave, fall silent, break the protocol or show
 * a certificate, and compares what both ends noticed. Connect returns after the first event, which
 * is "+" on success and "x" on failure. From there a test steps frames until enough has been
 * heard, then mostly compares the whole list, so that a surplus event or a changed order shows.
 * What the server received tells how the connection ended on its side, such as a close with its
 * code or "lost".
 */
#include "net/WebSocketNetClient.h"

#include <stdlib.h>

#include "net/NetWorld.h"
#include "support/WebSocketServer.h"

using content::Frame;
using QelEngine::WebGL::WebSocketNetClient;
using testing::Contains;
using testing::ElementsAre;

namespace {

class WebSocketNetClientTest : public test::NetWorld {
protected:
    // Returns as soon as one event is in, so after a failure the second "x" may still be on its
    // way. If the caller assigns the result to a variable that holds an older client, that client
    // lives until the new one has connected.
    std::shared_ptr<WebSocketNetClient> Connect(int port, bool isWss = false,
                                                const std::string& host = "127.0.0.1") {
        heard.clear();
        auto client = std::make_shared<WebSocketNetClient>();
        Listen(*client);
        client->Connect(host, port, isWss, Connected());
        StepUntil([&] { return Heard(1); });
        return client;
    }
    void StepUntilHeard(size_t count) {
        StepUntil([&] { return Heard(count); });
    }
};

TEST_F(WebSocketNetClientTest, CutsMessagesWhereverTheyBeginAndEnd) {
    test::WebSocketServer server;
    auto client = Connect(server.Port());
    EXPECT_TRUE(SendsAtOnce(server.Port()));
    const std::string split = Frame("split");
    // One web socket message carries three whole frames and the first three bytes of a fourth. The
    // rest of the fourth comes in a later message, and the text message between them must neither
    // be heard nor disturb the half that is waiting.
    server.Send(Frame("a") + Frame("b") + Frame("c") + split.substr(0, 3));
    server.Send("a text", false);
    server.Send(split.substr(3));
    StepUntilHeard(5);
    EXPECT_THAT(heard, ElementsAre("+", "a", "b", "c", "split"));

    client->SendMsg(Bytes("one"));
    client->SendMsg(Bytes("two"));
    // Follows straight on the two sends, so both messages must still go out before the close.
    client->Disconnect();
    StepUntil([&] { return Heard(6) && server.Received().size() == 3; });  // the server notes it last
    EXPECT_THAT(server.Received(), ElementsAre(Frame("one"), Frame("two"), "closed 1000 Normal Closure"));
    EXPECT_EQ(heard.back(), "x");
    EXPECT_TRUE(world.Logged("StatusCode: Normal"));
}

TEST_F(WebSocketNetClientTest, TellsHowTheServerClosed) {
    test::WebSocketServer server;
    auto client = Connect(server.Port());
    server.Close(1008, "cheater");
    StepUntilHeard(2);
    EXPECT_THAT(heard, ElementsAre("+", "x"));
    EXPECT_TRUE(world.Logged("StatusCode: PolicyViolation, Reason: cheater"));
}

TEST_F(WebSocketNetClientTest, FailedConnectionsTellTwice) {
    // The temporary server is gone when the lambda returns, which leaves a port where nobody
    // listens.
    const int closed = [] { return test::GameServer().Port(); }();
    auto client = Connect(closed);
    StepUntilHeard(2);
    // The loss is told twice, and the connect callback isn't called at all, not even with false.
    EXPECT_THAT(heard, ElementsAre("x", "x"));
}

TEST_F(WebSocketNetClientTest, GivesUpAServerThatDoesntAnswer) {
    // Declared before the listener, so that it outlives the handler that writes to it.
    std::atomic<bool> hasCome = false;
    content::Listener mute([&](content::Connection& connection) {
        hasCome = true;
        // Takes the client's handshake and never answers it, until the connection ends.
        for (char byte; connection.Receive(&byte, 1);) continue;
    });
    // The first round leaves while the handshake is pending, the second just waits. Both must end
    // with the same two events.
    for (const bool isLeft : {true, false}) {
        heard.clear();
        hasCome = false;
        auto waiting = std::make_shared<WebSocketNetClient>();
        Listen(*waiting);
        waiting->Connect("127.0.0.1", mute.Port(), false, Connected());
        StepUntil([&] { return hasCome.load(); });
        if (isLeft) waiting->Disconnect();
        // Frames of a whole second let engine time run far ahead of the ten real seconds that
        // StepUntil allows.
        StepUntil([&] { return Heard(2); }, 1);
        EXPECT_THAT(heard, ElementsAre("x", "x"));
    }

    test::WebSocketServer server;
    auto client = Connect(server.Port());
    // The server reads one more message and then nothing, so the client's close stays unanswered
    // and it must give up by itself. As the connection had been open, the loss is told once.
    server.Ignore();
    client->SendMsg(Bytes("the last that is read"));
    client->Disconnect();
    StepUntil([&] { return Heard(2); }, 1);
    EXPECT_THAT(heard, ElementsAre("+", "x"));
}

TEST_F(WebSocketNetClientTest, DroppingTheClientEndsTheConnection) {
    test::WebSocketServer server;
    auto client = Connect(server.Port());
    // No Disconnect comes first, so the server sees the connection break off instead of a proper
    // close. The second half gets the same through Clear while the pointer is still held.
    client.reset();
    StepUntil([&] { return !server.Received().empty(); });
    client = Connect(server.Port());
    client->Clear();
    StepUntil([&] { return server.Received().size() == 2; });
    EXPECT_THAT(server.Received(), ElementsAre("lost", "lost"));
}

TEST_F(WebSocketNetClientTest, DamageEndsTheConnection) {
    test::WebSocketServer server;
    auto client = Connect(server.Port());
    // The four bytes stand where the next frame should begin. They arrive together with a good
    // frame, and the test asks only that the loss is told, not whether "good" was delivered before
    // it.
    server.Send(Frame("good") + std::string("\xff\xff\xff\xff", 4));
    StepUntilHeard(2);
    EXPECT_THAT(heard, Contains("x"));
    StepUntil([&] { return !server.Received().empty(); });
}

TEST_F(WebSocketNetClientTest, NoticesABreachOfTheProtocolThoughTheLineStaysOpen) {
    const test::Certificate certificate;
    world.folder.Write("authorities.pem", certificate.certificate);
    // SSL_CERT_FILE names the authorities that OpenSSL trusts by default. It has to be set before
    // the client connects, or the secure round would fail at the certificate.
    setenv("SSL_CERT_FILE", (world.folder.path / "authorities.pem").c_str(), 1);
    for (const bool isSecure : {false, true}) {
        test::WebSocketServer server(isSecure ? &certificate : nullptr);
        auto client = Connect(server.Port(), isSecure);
        server.Ignore();
        client->SendMsg(Bytes("the last that is read"));
        // Once this message is in, the server reads no more, so the client can't count on an
        // answer when it reacts to the nonsense.
        StepUntil([&] { return !server.Received().empty(); });
        server.SendNonsense();
        StepUntilHeard(3);
        EXPECT_THAT(heard, ElementsAre("+", "x", "x"));
    }
}

TEST_F(WebSocketNetClientTest, TellsOfMessagesThatAreTooLong) {
    test::WebSocketServer server;
    auto client = Connect(server.Port());
    // 512 << 10 is 524288, and the one byte more gives the 524289 in the log. Both messages are
    // still delivered whole, but only one of them causes the log entry.
    const std::string message((512 << 10) + 1, 'a');
    for (size_t i = 0; i < 2; ++i) server.Send(Frame(message));
    StepUntilHeard(3);
    EXPECT_EQ(world.CountLogged("receiveBuffer length too long, 524289 524289"), 1);
    EXPECT_EQ(heard.back(), message);
}

TEST_F(WebSocketNetClientTest, TrustsOnlyCertificatesThatAreValidForTheHost) {
    const test::Certificate certificate;
    test::WebSocketServer server(&certificate);
    auto client = Connect(server.Port(), true);
    StepUntilHeard(2);
    EXPECT_THAT(heard, ElementsAre("x", "x"));  // nobody vouches for it

    world.folder.Write("authorities.pem", certificate.certificate);
    setenv("SSL_CERT_FILE", (world.folder.path / "authorities.pem").c_str(), 1);
    // The certificate is now vouched for and the server is the same. Only the host name differs,
    // which shows that the name is checked as well as the signer.
    client = Connect(server.Port(), true, "localhost");
    StepUntilHeard(2);
    EXPECT_THAT(heard, ElementsAre("x", "x"));  // it is another's
    client = Connect(server.Port(), true);
    // Needs no further wait, because Connect returns only after the first event.
    EXPECT_THAT(heard, ElementsAre("+"));
    server.Send(Frame("secret"));
    StepUntilHeard(2);
    EXPECT_EQ(heard.back(), "secret");
}

}  // namespace
