/*
 * Runs the client against servers in the same process and compares what it reports with what was
 * sent. The callbacks write to one list, `heard`: "+" for a connection, "-" for a failed attempt,
 * "x" for a loss, and otherwise the message itself. Time moves only when a test steps the world,
 * so the tests can decide what happens within one frame. They cover the limits for each frame,
 * order, closing, loss, memory and a server that misbehaves at random.
 */
#include "net/NetClient.h"

#include <random>

#include "net/NetWorld.h"
#include "support/Soak.h"

using content::Frame;
using content::Message;
using QelEngine::Modules::NetClient;
using QelEngine::WebGL::BaseNetClient;
using testing::ElementsAre;

namespace {

class NetClientTest : public test::NetWorld {
protected:
    std::shared_ptr<NetClient> Join(const test::GameServer& at) {
        auto client = NetClient::Create();
        Listen(*client);
        // Both counts are taken before connecting, so that an earlier client's entries aren't
        // mistaken for this one's.
        const size_t before = heard.size();
        const int joined = at.Joined();
        client->Connect("127.0.0.1", at.Port(), false, Connected());
        // Until then the server sends to the one before.
        StepUntil([&] { return Heard(before + 1) && at.Joined() > joined; });
        EXPECT_EQ(heard.back(), "+");
        // The "+" is taken out again, so the tests find in `heard` only what happens after
        // joining.
        heard.pop_back();
        client->StartReceive();
        return client;
    }
    // Stopped, with so many messages of one id waiting.
    std::shared_ptr<NetClient> Waiting(int count, uint16_t id = 5) {
        auto client = Join(server);
        // Stopped before the server sends; otherwise the first messages would be delivered while
        // the rest are on their way.
        client->SetStopProcess(true);
        std::string all;
        for (int i = 0; i < count; ++i) all += Frame(Message(id, std::to_string(i)));
        server.Send(all);
        StepUntil([&] { return client->ReadMessageCount() == count; });
        return client;
    }

    test::GameServer server;
};

// A message never waits for the acknowledgement of the one before.
TEST_F(NetClientTest, SendsAtOnce) {
    const auto client = Join(server);
    EXPECT_TRUE(NetWorld::SendsAtOnce(server.Port()));
}

TEST_F(NetClientTest, DeliversOnlySoManyAFrame) {
    // A frame takes a fifth of what waits, but at least 10 and at most 200: 54 gives 10, 55 gives
    // 11, and 2500 gives 200 instead of 500.
    struct {
        int waiting, first;
    } cases[] = {{9, 9}, {54, 10}, {55, 11}, {2500, 200}};
    for (auto [waiting, first] : cases) {
        auto client = Waiting(waiting);
        int warnedOf = -1;
        client->OnReadCountWarningEvent = [&](int32_t count) { warnedOf = count; };
        heard.clear();
        client->SetStopProcess(false);  // delivers at once
        EXPECT_EQ(heard.size(), size_t(first));
        // For 2500 the warning tells the 2300 left after delivery; -1 means that none came.
        EXPECT_EQ(warnedOf, waiting > 2000 ? waiting - first : -1);
        // The limit is shared by all clients, so it is set back before the next case. Without it
        // one frame delivers all the rest.
        BaseNetClient::SetUseProcessBudgetLimit(false);
        world.Step();
        BaseNetClient::SetUseProcessBudgetLimit(true);
        ASSERT_EQ(heard.size(), size_t(waiting));
        for (int i = 0; i < waiting; ++i) ASSERT_EQ(heard[size_t(i)], Message(5, std::to_string(i)));
        client->Clear();
    }
}

TEST_F(NetClientTest, ACappedMessageEndsItsFrame) {
    auto client = Waiting(6, 7);
    client->SetReadMsgMaxCount(7, 3);
    // The 5 doesn't replace the 3, or the first round would bring five messages.
    client->SetReadMsgMaxCount(7, 5);
    // No frame passes between the rounds, so the cap stays reached and each further round brings
    // just one message.
    for (size_t expected : {3u, 4u, 5u, 6u}) {
        client->SetStopProcess(false);
        EXPECT_EQ(heard.size(), expected);
        client->SetStopProcess(true);
    }
}

TEST_F(NetClientTest, HandlersMayDeliverWhatFollows) {
    auto client = Waiting(5);
    std::vector<std::string> second;
    // Delivers the next message from within the delivery of this one. The handler after it
    // therefore gets message 4 first and message 0 last, while `heard`, filled by the handler
    // before it, keeps the order of sending.
    client->ReceiveEvent +=
        ReceiveDelegate([&](const ByteArray&, int32_t) { client->SetStopProcess(false); });
    client->ReceiveEvent += ReceiveDelegate([&](const ByteArray& message, int32_t length) {
        // The first two bytes are the id, and the end comes from `length`, as the array may be
        // longer than the message.
        second.emplace_back(message->begin() + 2, message->begin() + length);
    });
    client->SetStopProcess(false);
    EXPECT_EQ(heard.size(), 5u);
    EXPECT_THAT(second, ElementsAre("4", "3", "2", "1", "0"));  // each its own message
    client->Clear();
}

TEST_F(NetClientTest, SendsInOrderAndEndsWithAllThatWasSent) {
    auto client = Join(server);
    std::vector<int> warnings;
    client->OnWriteCountWarningEvent = [&](int32_t count) { warnings.push_back(count); };
    server.Stall(true);
    const std::string body(100'000, 'b');  // more than the sockets hold
    std::vector<std::string> sent;
    for (int i = 0; i < 150; ++i) {
        sent.push_back(Message(uint16_t(i), body));
        client->SendMsg(Bytes(sent.back()));
    }
    // One of the 150 is already being sent and no longer counts as waiting.
    EXPECT_EQ(client->WriteMessageCount(), 149);
    EXPECT_EQ(warnings.front(), 100);
    client->Disconnect();
    // The loss is told at once, though nearly all the data is still unsent.
    EXPECT_THAT(heard, ElementsAre("x"));
    // Even the client itself may go now: what was sent before Disconnect() must still arrive,
    // complete and in order.
    client.reset();
    world.Step();
    server.Stall(false);
    StepUntil([&] { return !server.HasClient(); }, 0);
    EXPECT_TRUE(server.Received() == sent);
}

TEST_F(NetClientTest, DoesntWaitForAServerThatNeverTakesTheLastBytes) {
    auto client = Join(server);
    server.Stall(true);
    for (int i = 0; i < 200; ++i) client->SendMsg(Bytes(std::string(100'000, 'b')));
    client->Disconnect();
    // The closing must come to its end even though the scheduler has lost its tasks.
    QelEngine::QELScheduler::Instance().Clear();  // a restart at this moment
    world.Step(11);
    world.Step();
    server.Stall(false);
    StepUntil([&] { return !server.HasClient(); }, 0);
    // Fewer than were sent, so the connection was given up with the rest unsent.
    EXPECT_LT(server.Received().size(), 200u);
}

TEST_F(NetClientTest, FailsToConnect) {
    // The server lives only until its port is read, so nobody listens there afterwards.
    const int closed = [] { return test::GameServer().Port(); }();
    // A port where nobody listens, one above the highest possible 65535, and a name that can't be
    // resolved. All three must end in a single "-".
    for (auto [host, port] : {std::pair("127.0.0.1", closed), {"127.0.0.1", 70'000}, {"no host", 80}}) {
        auto client = NetClient::Create();
        Listen(*client);
        heard.clear();
        // Sending before connecting is ignored: it tells of no loss and doesn't disturb the
        // attempt.
        client->SendMsg(Bytes("too early"));
        client->Connect(host, port, false, Connected());
        StepUntil([&] { return Heard(1); });
        EXPECT_THAT(heard, ElementsAre("-")) << host << port;
    }
    EXPECT_TRUE(world.Logged("[NetClient]Connect failed: can not resolve DNS."));

    auto client = Join(server);
    // A connected client refuses a second attempt at once. The first "-" is from the last round of
    // the loop.
    client->Connect("127.0.0.1", server.Port(), false, Connected());
    EXPECT_THAT(heard, ElementsAre("-", "-"));
}

TEST_F(NetClientTest, TellsOfTheLossAndDeliversWhatCameBefore) {
    const std::string ends[] = {"", std::string("\xff\xff\xff\xff", 4)};  // cut, or damaged
    for (const std::string& end : ends) {
        auto client = Join(server);
        // Stopped, so the loss is told while the message still waits; it must be deliverable
        // afterwards.
        client->SetStopProcess(true);
        heard.clear();
        server.Send(Frame("last words") + end);
        if (end.empty()) server.Cut();
        StepUntil([&] { return Heard(1); });
        client->SetStopProcess(false);
        // Sending on a lost connection tells of the loss again, hence the second "x". After the
        // client's own Disconnect() below, sending stays silent.
        client->SendMsg(Bytes("nobody there"));
        EXPECT_THAT(heard, ElementsAre("x", "last words", "x"));
        client->Disconnect();
        client->Clear();
        client->SendMsg(Bytes("nobody there"));
        EXPECT_EQ(heard.size(), 3u);
    }
}

TEST_F(NetClientTest, DroppingTheClientEndsTheConnection) {
    auto client = Join(server);
    // Drops the last reference held here while the client is still calling, so it has to stay
    // alive until the callback returns.
    client->DisconnectEvent += DisconnectDelegate([&] { client.reset(); });  // in its own callback, too
    server.Cut();
    StepUntil([&] { return !client; });
    client = Join(server);
    client.reset();
    StepUntil([&] { return !server.HasClient(); });
}

TEST_F(NetClientTest, ALostClientNeedsNextToNoMemory) {
    // Keeps every client alive, so whatever a lost one still holds shows in the measurement.
    std::vector<std::shared_ptr<NetClient>> lost{Join(server)};
    const size_t before = test::HeapInUse();
    for (int i = 0; i < 20; ++i) {
        lost.push_back(Join(server));
        heard.clear();
        if (i % 2) {
            lost.back()->Disconnect();
        } else {
            server.Cut();
            StepUntil([&] { return Heard(1); });
        }
    }
    // Twenty more clients within 10 MiB leaves about half a MiB for each, so a lost one can't keep
    // a large buffer.
    EXPECT_LT(test::HeapInUse(), before + (10 << 20));
}

TEST_F(NetClientTest, AReceptionKeepsItsBufferWhoeverLetsGoOfIt) {
    TcpConnection connection;
    bool isConnected = false, isSent = false;
    connection.Open(
        "127.0.0.1", server.Port(), 1024, [](const std::string&) {},
        [&](const std::string&) { isConnected = true; });
    StepUntil([&] { return isConnected; });
    std::shared_ptr<uint8_t> buffer(new uint8_t[8], std::default_delete<uint8_t[]>());
    // Watches the buffer without keeping it alive.
    const std::weak_ptr<uint8_t> still = buffer;
    // Gives away the only reference, so from here on the connection alone decides how long the
    // buffer lives. It must last while bytes may still be written into it.
    connection.Receive(std::move(buffer), 8, [](int32_t, const std::string&) {});
    connection.Send({0, 0, 0, 0}, [&](const std::string&) { isSent = true; });
    StepUntil([&] { return isSent; });  // so the reception is under way
    EXPECT_FALSE(still.expired());
}

TEST_F(NetClientTest, TakesNoMoreThanItCanKeep) {
    constexpr int Count = 400'000;
    test::GameServer flooding([](content::Connection& connection, const std::string&) {
        std::string thousand;
        for (int i = 0; i < 1000; ++i) thousand += Frame("12345678");
        for (int i = 0; i < Count / 1000; ++i) connection.Send(thousand);
        return true;
    });
    auto client = Join(flooding);
    // The fixture's handler would copy each of the 400,000 messages into `heard`; counting them is
    // enough here.
    client->ReceiveEvent.Clear();
    int delivered = 0;
    client->ReceiveEvent += ReceiveDelegate([&](const ByteArray&, int32_t) { ++delivered; });
    client->SetStopProcess(true);
    client->SendMsg(Bytes("go"));
    StepUntil([&] { return client->ReadMessageCount() >= 100'000; });
    // Time in which a client that went on reading would take in far more.
    for (int i = 0; i < 100; ++i) world.Step();
    // Reading pauses at 100,000 waiting messages, but one read of up to 1 MiB may still come in.
    // At 4 + 8 = 12 bytes each that is 87,381 messages, and one more that was begun before.
    EXPECT_LE(client->ReadMessageCount(), 100'000 + (1 << 20) / 12 + 1);

    BaseNetClient::SetUseProcessBudgetLimit(false);
    client->SetStopProcess(false);
    // All arrive in the end, so the pause loses nothing.
    StepUntil([&] { return delivered == Count; });
    BaseNetClient::SetUseProcessBudgetLimit(true);
}

// ---- a server that does everything wrong --------------------------------------------------------

// After a login it sends numbered messages in pieces of random length, then cuts, lies or floods.
class WildServer {
public:
    // With a fixed seed the choices come in the same order each time, so a failure can be
    // repeated.
    explicit WildServer(unsigned seed) : random(seed) {}

    bool Answer(content::Connection& connection) {
        const int count = Pick(1, 60);
        std::string stream;
        for (int i = 0; i < count; ++i)
            stream += Frame(Message(9, std::to_string(i) + ' ' + std::string(size_t(Pick(0, 3000)), 'm')));
        // 0 promises 7 bytes but sends 4, 1 gives a length of 0x7fffffff, 2 adds 20,000 tiny
        // messages, and 3 just ends. The sizes of the literals are given because they contain
        // zeros or must match the text exactly.
        const int end = Pick(0, 3);
        if (end == 0) stream += std::string("\x07\0\0\0half", 8);
        if (end == 1) stream += std::string("\xff\xff\xff\x7fgarbage that is never read", 30);
        if (end == 2)
            for (int i = 0; i < 20'000; ++i) stream += Frame("f");
        // Set before anything is sent, so the test can't see the messages before their number. The
        // flood's "f" messages don't count.
        complete = count;
        for (size_t at = 0; at < stream.size();) {
            // One piece in four has at most 5 bytes, so lengths get split too.
            const size_t size = size_t(Pick(0, 3) ? Pick(1, 50'000) : Pick(1, 5));
            // A client that has found the bad length may be gone already, so a failed send ends
            // the answer.
            if (!connection.Send(std::string_view(stream).substr(at, size))) break;
            at += size;
        }
        return false;
    }

    // Atomic, since it is written where the server answers and read by the test.
    std::atomic<int> complete = 0;

private:
    int Pick(int least, int most) { return std::uniform_int_distribution(least, most)(random); }
    std::mt19937 random;
};

TEST_F(NetClientTest, TenMinutesWithAServerThatDoesEverythingWrong) {
    WildServer wild(3);
    test::GameServer wildServer(
        [&](content::Connection& connection, const std::string&) { return wild.Answer(connection); });
    int logins = 0;
    for (const double end = world.now + 600; world.now < end && !HasFailure(); ++logins) {
        heard.clear();
        auto client = Join(wildServer);
        client->SendMsg(Bytes(Message(1, "login")));
        // A round is over when the loss was told and nothing waits any more; either may come
        // first.
        auto isOver = [&] { return std::ranges::count(heard, "x") && client->ReadMessageCount() == 0; };
        StepUntil(isOver, 0.1f);
        // Takes out the loss and the flood, which leaves the numbered messages alone to be
        // counted.
        std::erase(heard, "x");
        std::erase(heard, "f");
        ASSERT_EQ(heard.size(), size_t(wild.complete));
        // After two bytes of id comes the number, up to the first blank. Comparing it with the
        // index finds lost, doubled and swapped messages.
        for (size_t i = 0; i < heard.size(); ++i)
            ASSERT_EQ(heard[i].substr(2, heard[i].find(' ') - 2), std::to_string(i));
        client->Clear();
    }
    // Few logins in ten minutes would mean that rounds hang instead of ending.
    EXPECT_GT(logins, 20);
}

}  // namespace
