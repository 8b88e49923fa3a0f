// What the game server's messages cost from the socket to the handlers, beside a bare loop that receives and
// cuts the same bytes.
#include <benchmark/benchmark.h>

#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/write.hpp>
#include <cstring>

#include "content/GameServer.h"
#include "core/QELEngine.h"
#include "core/RegisterTypes.h"
#include "engine/Engine.h"
#include "net/NetClient.h"
#include "root/Connections.h"

using QelEngine::Modules::NetClient;

// Both benchmarks send one small message to a GameServer in this process and wait for all 100,000
// messages of its answer, so one iteration stands for a whole batch. BareLoop reads the socket
// itself and only cuts the stream at the length prefixes, while Client updates the scheduler until
// its handler has counted them. The next request goes out only when the last answer is complete,
// so answers never mix.
constexpr int MessageCount = 100'000, MessageSize = 64;

// Answers every message with all of them.
static content::GameServer::Receive SendAll(content::Connection& connection) {
    // Joined once and kept, so that building it isn't part of each answer. With a length of four
    // bytes in front a message takes 68, the whole answer 6.8 MB.
    static const std::string all = [] {
        std::string text;
        for (int i = 0; i < MessageCount; ++i) text += content::Frame(std::string(MessageSize, 'm'));
        return text;
    }();
    return [&connection](const std::string&) { return connection.Send(all); };
}

static void BareLoop(benchmark::State& run) {
    content::GameServer server(SendAll);
    boost::asio::io_context io;
    boost::asio::ip::tcp::socket socket(io);
    socket.connect({boost::asio::ip::address_v4::loopback(), uint16_t(server.Port())});
    // A read adds at most 1 MiB to what was left over, which is less than one message, so 2 MiB is
    // enough.
    std::vector<char> buffer(2 << 20);
    for (auto _ : run) {
        boost::asio::write(socket, boost::asio::buffer(content::Frame("go")));
        size_t have = 0;
        for (int count = 0; count < MessageCount;) {
            have += socket.read_some(boost::asio::buffer(buffer.data() + have, 1 << 20));
            size_t at = 0;
            for (uint32_t length; have - at >= sizeof length; at += sizeof length + length, ++count) {
                std::memcpy(&length, buffer.data() + at, sizeof length);
                // A message cut by the end of a read waits: of 100 bytes the first 68 are taken,
                // and 32 move to the front for the next read.
                if (have - at < sizeof length + length) break;
                benchmark::DoNotOptimize(buffer[at + sizeof length]);
            }
            std::memmove(buffer.data(), buffer.data() + at, have -= at);
        }
    }
    run.SetItemsProcessed(run.iterations() * MessageCount);
}
BENCHMARK(BareLoop)->Unit(benchmark::kMillisecond)->UseRealTime();

static void Client(benchmark::State& run) {
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "client-bench-network";
    std::filesystem::create_directories(folder);
    {
        engine::Engine engine({folder, folder});
        engine.log.enabled = false;
        core::RegisterTypes(engine.types);
        root::ConnectAreas();
        QelEngine::QELEngine::OnFirstSceneLoaded();
        auto& scheduler = QelEngine::QELScheduler::Instance();

        content::GameServer server(SendAll);
        NetClient::SetUseProcessBudgetLimit(false);
        auto client = NetClient::Create();
        int count = 0;
        client->ReceiveEvent += ReceiveDelegate([&](const ByteArray& message, int32_t) {
            benchmark::DoNotOptimize(message->front());
            ++count;
        });
        bool isConnected = false;
        client->Connect("127.0.0.1", server.Port(), false, [&](bool ok) { isConnected = ok; });
        while (!isConnected) scheduler.Update();
        client->StartReceive();
        const auto go = std::make_shared<std::vector<uint8_t>>(2);
        for (auto _ : run) {
            client->SendMsg(go);
            for (count = 0; count < MessageCount;) scheduler.Update();
        }
        run.SetItemsProcessed(run.iterations() * MessageCount);
        // The client goes first, while the engine and the counter that its handler writes to still
        // exist. The braces then end the engine before its folder is removed.
        client.reset();
        QelEngine::QELEngine::DisposeEngine();
    }
    std::filesystem::remove_all(folder);
}
BENCHMARK(Client)->Unit(benchmark::kMillisecond)->UseRealTime();
