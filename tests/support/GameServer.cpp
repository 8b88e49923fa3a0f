/*
 * Connection threads enter through Join, which makes theirs the current client and returns the
 * function that takes its messages. Test threads read the notes, or send and cut through Client,
 * which waits for a connection. One mutex guards this state, and changed wakes both kinds of
 * waiter: for a client, or for the end of a stall.
 */
#include "support/GameServer.h"

#include <stdexcept>

namespace test {

GameServer::GameServer(Answer a)
    : answer(std::move(a)), server([this](content::Connection& connection) { return Join(connection); }) {}

content::GameServer::Receive GameServer::Join(content::Connection& connection) {
    std::lock_guard guard(lock);
    client = &connection;
    ++joined;
    changed.notify_all();
    // The pointer is null but its deleter still runs, once the last copy of the returned function
    // is gone. A newer client stays in place.
    std::shared_ptr<void> leaving(nullptr, [this, &connection](void*) {
        std::lock_guard last(lock);
        if (client == &connection) client = nullptr;
    });
    return [this, &connection, leaving](const std::string& payload) {
        {
            std::unique_lock waiting(lock);
            changed.wait(waiting, [this] { return !isStalled; });
            received.push_back(payload);
        }
        // The lock is released by now, so an answer may itself call Received() or Send().
        return !answer || answer(connection, payload);
    };
}

std::vector<std::string> GameServer::Received() const {
    std::lock_guard guard(lock);
    return received;
}
int GameServer::Joined() const {
    std::lock_guard guard(lock);
    return joined;
}
bool GameServer::HasClient() const {
    std::lock_guard guard(lock);
    return client;
}

content::Connection& GameServer::Client(std::unique_lock<std::mutex>& guard) {
    if (!changed.wait_for(guard, std::chrono::seconds(10), [this] { return client; }))
        throw std::runtime_error("no client came");
    return *client;
}
void GameServer::Send(std::string_view bytes) {
    std::unique_lock guard(lock);
    Client(guard).Send(bytes);
}
void GameServer::Cut() {
    std::unique_lock guard(lock);
    Client(guard).Cut();
}

void GameServer::Stall(bool on) {
    std::lock_guard guard(lock);
    isStalled = on;
    changed.notify_all();
}

}  // namespace test
