// The connection to the game server as web builds have it: the same messages, inside those of a WebSocket.
#pragma once

#include "net/FramedNetClient.h"
#include "net/WebSocket.h"

namespace QelEngine::WebGL {

class WebSocketNetClient final : public FramedNetClient {
public:
    WebSocketNetClient();
    ~WebSocketNetClient() override;

    void Connect(const std::string& host, int32_t port, bool isWss,
                 const ConnectDelegate& completeDelegate) override;  // once; receives from then on
    void Disconnect() override;
    void Clear() override;
    void SendMsg(const ByteArray& data) override;
    void SetStopProcess(bool isStop) override;

private:
    void On(const OpenEventArgs&);
    void On(const MessageEventArgs& message);
    void On(const ErrorEventArgs& error);
    void On(const CloseEventArgs& close);

    void ProcessReadBuffer() override;
    bool OnDeliver(int32_t msgId, int32_t length) override;
    void DropBuffers();

    std::string address;
    std::shared_ptr<WebSocket> socket;
    Modules::NetBuffer receiveBuffer;
    int32_t longestMessage;  // of those delivered; at first what the buffer for them has room for
};

}  // namespace QelEngine::WebGL
