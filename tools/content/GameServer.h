// A small game server on loopback: what comes and goes are messages, as the client's connection has them.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "content/Listener.h"

namespace content {

// With the length before it.
std::string Frame(std::string_view payload);
// A payload: the message's id, then its body.
std::string Message(uint16_t id, std::string_view body = {});

class GameServer {
public:
    // On the connection's thread. What `joined` gives takes that client's messages, until it says no.
    using Receive = std::function<bool(std::string payload)>;
    using Joined = std::function<Receive(Connection&)>;

    explicit GameServer(Joined joined);
    int Port() const { return listener.Port(); }

private:
    Listener listener;
};

}  // namespace content
