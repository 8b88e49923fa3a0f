// The connection to the game server, over TCP.
#pragma once

#include <functional>
#include <list>

#include "net/FramedNetClient.h"
#include "net/TcpConnection.h"

namespace QelEngine::Modules {

class NetClient final : public WebGL::FramedNetClient {
public:
    static std::shared_ptr<NetClient> Create();  // delivers from the next frame on

    void Connect(const std::string& host, int32_t port, bool isWss,
                 const ConnectDelegate& completeDelegate) override;  // once
    void Disconnect() override;                                      // after all that was sent
    void Clear() override;
    void StartReceive() override;
    void SendMsg(const ByteArray& data) override;

    int32_t WriteMessageCount() const;

    // With the count of messages that wait.
    std::function<void(int32_t)> OnWriteCountWarningEvent, OnReadCountWarningEvent;

private:
    static constexpr int32_t ReadLength = 1 << 20, sendMsgCountPerFrame = 10;

    NetClient();

    void OnResolved(const std::string& error);
    void OnConnected(const std::string& error);
    void OnReceived(int32_t count, const std::string& error);
    void OnSent(const std::string& error);
    void Receive();
    void Flush();
    void FailReceive(const std::string& error);
    // Tells the profile, closes the socket and raises the event.
    void Lose(const std::string& reason);

    void OnFrame() override;
    void ProcessReadBuffer() override;
    bool OnDeliver(int32_t msgId, int32_t length) override;

    std::unique_ptr<TcpConnection> socket;  // kept when closed: a client connects once
    bool isResolved = false;
    std::string address;
    // Only while something may come: scripts let go of a lost client late, and of many at once.
    std::shared_ptr<NetBuffer> readBuffer;
    bool isReceiving = false, isReceivePaused = false;
    std::list<WriteMessageGroup> writeQueue;
    bool writing = false;
};

}  // namespace QelEngine::Modules
