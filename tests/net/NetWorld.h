// The engine core running, and waits for what the network brings.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>

#include <thread>

#include "core/QELEngine.h"
#include "core/RegisterTypes.h"
#include "net/BaseNetClient.h"
#include "net/RegisterTypes.h"
#include "platform/RegisterTypes.h"
#include "platform/SdkScheduler.h"
#include "support/GameServer.h"
#include "support/TestEngine.h"

namespace test {

// Handlers for messages, connection and loss all write to the one list `heard`, so its order is
// the order in which they ran.
class NetWorld : public testing::Test {
protected:
    NetWorld() {
        core::RegisterTypes(world.engine.types);
        net::RegisterTypes(world.engine.types);
        platform::RegisterTypes(world.engine.types);
        QelEngine::QELEngine::OnFirstSceneLoaded();
        Kestrel::SdkScheduler::CheckInstance();
    }

    // Frames pass until then.
    template <class Condition>
    void StepUntil(Condition reached, float seconds = 1.0f / 60) {
        // The deadline runs on the real clock, while `seconds` is only the engine time of each
        // frame. A test that passes 1 therefore gets through a 30 second engine timeout in 30
        // quick frames. The condition is checked first, so no frame passes if it already holds.
        // FAIL() leaves just this method, and the test goes on after it.
        const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(10);
        while (!reached()) {
            if (std::chrono::steady_clock::now() > deadline) FAIL() << "it never came to that";
            world.Step(seconds);
            std::this_thread::sleep_for(std::chrono::microseconds(50));
        }
    }

    // Notes what reaches the handlers: payloads, "+" or "-" for the connect callback, "x" for the loss.
    void Listen(QelEngine::WebGL::BaseNetClient& client) {
        client.ReceiveEvent += ReceiveDelegate([this](const ByteArray& message, int32_t length) {
            // Only the first `length` bytes count as the message, whatever the array holds beyond
            // them.
            heard.emplace_back(message->begin(), message->begin() + length);
        });
        client.DisconnectEvent += DisconnectDelegate([this] { heard.push_back("x"); });
    }
    ConnectDelegate Connected() {
        return [this](bool isCompleted) { heard.push_back(isCompleted ? "+" : "-"); };
    }
    bool Heard(size_t count) const { return heard.size() >= count; }

    // What the client's socket does that is connected there.
    static bool SendsAtOnce(int port) {
        // Tries the descriptors of this process one by one. getpeername fails on those that are
        // closed or not connected, and the server's end of the connection has the client's port as
        // its peer, so neither matches.
        for (int socket = 0; socket < 1024; ++socket) {
            sockaddr_in peer{};
            socklen_t size = sizeof peer;
            int sendsAtOnce = 0;
            if (getpeername(socket, reinterpret_cast<sockaddr*>(&peer), &size) ||
                ntohs(peer.sin_port) != port)
                continue;
            // getpeername has put the address length into `size`, and getsockopt needs the size of
            // its own buffer there.
            size = sizeof sendsAtOnce;
            getsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &sendsAtOnce, &size);
            return sendsAtOnce;
        }
        return false;
    }

    static ByteArray Bytes(std::string_view text) {
        return std::make_shared<std::vector<uint8_t>>(text.begin(), text.end());
    }

    TestEngine world;
    std::vector<std::string> heard;
};

}  // namespace test
