// A scripted game server on loopback: notes what clients send, answers as a test says, sends and cuts at its
// word.
#pragma once

#include <condition_variable>
#include <mutex>
#include <vector>

#include "content/GameServer.h"

namespace test {

class GameServer {
public:
    // On the connection's thread, for each message; false cuts the connection.
    using Answer = std::function<bool(content::Connection&, const std::string& payload)>;

    explicit GameServer(Answer answer = {});

    int Port() const { return server.Port(); }
    std::vector<std::string> Received() const;
    int Joined() const;
    bool HasClient() const;

    // To the latest client, once there is one.
    void Send(std::string_view bytes);
    void Cut();

    void Stall(bool on);  // takes nothing more from its clients meanwhile

private:
    content::GameServer::Receive Join(content::Connection& connection);
    content::Connection& Client(std::unique_lock<std::mutex>& guard);

    const Answer answer;
    mutable std::mutex lock;  // of all below
    std::condition_variable changed;
    content::Connection* client = nullptr;
    std::vector<std::string> received;
    int joined = 0;
    bool isStalled = false;

    content::GameServer server;  // goes first
};

}  // namespace test
