// A WebSocket server on loopback for one client at a time, at a test's word; optionally behind TLS.
#pragma once

#include <memory>
#include <string>
#include <vector>

namespace test {

// Signed by itself, valid for 127.0.0.1 only.
struct Certificate {
    Certificate();
    std::string certificate, key;  // PEM
};

class WebSocketServer {
public:
    explicit WebSocketServer(const Certificate* certificate = nullptr);
    ~WebSocketServer();
    int Port() const;

    // To the client, once its handshake is done.
    void Send(const std::string& message, bool isBinary = true);
    void Close(uint16_t code, const std::string& reason);
    void SendNonsense();  // no WebSocket would
    void Ignore();        // reads nothing more, so it answers no close

    // What came: binary messages, and last "closed {code} {reason}" or "lost".
    std::vector<std::string> Received() const;

private:
    struct Impl;
    std::unique_ptr<Impl> impl;
};

}  // namespace test
