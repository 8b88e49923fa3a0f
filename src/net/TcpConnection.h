// One TCP stream. The work is done on a thread of its own; every callback comes on the main thread, and none
// after Finish, Close or the end of this object.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

class TcpConnection {
public:
    using Done = std::function<void(const std::string& error)>;  // without a text: it went well
    using Received = std::function<void(int32_t count, const std::string& error)>;  // 0: the peer closed

    TcpConnection();
    ~TcpConnection() { Close(); }
    TcpConnection(const TcpConnection&) = delete;

    // `connected` comes only after a `resolved` that went well.
    void Open(const std::string& host, int32_t port, int32_t receiveBufferSize, Done resolved,
              Done connected);
    bool IsConnected() const;  // as long as nobody has closed it here

    // Up to `length` bytes to `at`, which lives until then; one at a time.
    void Receive(std::shared_ptr<uint8_t> at, int32_t length, Received done);
    void Send(std::vector<uint8_t> bytes, Done done);  // one at a time

    // Sends what is under way, then `last`, and closes; all without anybody waiting for it.
    void Finish(std::vector<uint8_t> last);
    void Close();  // at once

private:
    struct Impl;
    std::shared_ptr<Impl> impl;  // null once closed
};
