// What both transports share: the messages that wait, and their delivery to the scripts, so many a frame.
#pragma once

#include <memory>
#include <unordered_map>

#include "core/QELScheduler.h"
#include "net/BaseNetClient.h"
#include "net/MessageBuffers.h"

namespace QelEngine::WebGL {

class FramedNetClient : public BaseNetClient, public std::enable_shared_from_this<FramedNetClient> {
public:
    ~FramedNetClient() override { StopListening(); }

    void SetStopProcess(bool isStop) override;
    void SetReadMsgMaxCount(int32_t msgId, int32_t maxCount) override;  // the first one for an id holds
    void Clear() override;

    int32_t ReadMessageCount() const { return readMessage.MessageCount(); }

protected:
    static constexpr int32_t minReadMsgCountPerFrame = 10, maxReadMsgCountPerFrame = 200;

    explicit FramedNetClient(int32_t bufferSize) : messageBufferSize(bufferSize) {}

    void Listen();  // has OnFrame called every frame
    void StopListening();
    bool IsListening() const { return handle != nullptr; }
    virtual void OnFrame() { ProcessReadBuffer(); }
    virtual void ProcessReadBuffer() { DeliverMessages(); }

    // Within the frame's budget. False when a change of scene has to wait for its data: the scene engine then
    // calls SetStopProcess.
    bool DeliverMessages();
    // Told of each message before its handlers. True when it is to be the frame's last one.
    virtual bool OnDeliver(int32_t msgId, int32_t length) = 0;

    // Nothing more is received while so much waits.
    bool IsFull() const;

    Modules::ReadMessage readMessage;
    std::unordered_map<int32_t, int32_t> msgMaxCountDic, msgCountDic;

private:
    bool WaitsForScene(std::span<const uint8_t> payload);

    const int32_t messageBufferSize;
    bool hasWaitedForScene = false;  // the oldest message; it isn't held a second time
    ByteArray messageBuffer;
    QELScheduler::ListenerHandle handle;
};

}  // namespace QelEngine::WebGL
