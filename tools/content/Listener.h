// Takes connections on loopback, with a thread for each.
#pragma once

#include <functional>
#include <memory>
#include <string_view>

namespace content {

class Connection {
public:
    explicit Connection(int s) : socket(s) {}
    bool Send(std::string_view bytes);      // as they are; false when the client has gone
    size_t Receive(char* to, size_t size);  // 0 when it has gone
    bool IsOpen() const;
    void Cut();  // from any thread; ends what the others do

    const int socket;
};

class Listener {
public:
    // On the connection's thread; the connection ends with it.
    using Serve = std::function<void(Connection&)>;

    explicit Listener(Serve serve);  // listens at once, on a free port
    ~Listener();                     // cuts all connections and waits for their threads
    int Port() const;

private:
    struct Impl;
    std::unique_ptr<Impl> impl;
};

}  // namespace content
