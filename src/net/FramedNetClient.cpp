/*
 * Hands waiting messages to the receive event, within a budget per frame while that limit is on.
 * Listen registers a frame listener, which by default leads through OnFrame and ProcessReadBuffer
 * to DeliverMessages. While stopProcess is set the messages stay queued, and lifting it delivers
 * at once if the client is listening. A scene change may be held at the head of the queue until
 * the scene engine calls back.
 */
#include "net/FramedNetClient.h"

#include <algorithm>

#include "base/ByteReader.h"
#include "core/ProfileHooks.h"
#include "scene/RSceneEngine.h"

namespace QelEngine::WebGL {

constexpr int32_t SceneChange = 1100;  // int32 at byte 4: the scene's id

void FramedNetClient::Listen() {
    if (handle) return;
    handle = QELScheduler::Instance().AddFrameListener([this] {
        auto keep = shared_from_this();  // a script may let go of it
        OnFrame();
    });
}

void FramedNetClient::StopListening() {
    QELScheduler::Instance().RemoveFrameListener(std::exchange(handle, nullptr));
}

void FramedNetClient::SetStopProcess(bool isStop) {
    BaseNetClient::SetStopProcess(isStop);
    if (!isStop && IsListening() && ReadMessageCount() > 0) ProcessReadBuffer();
}

void FramedNetClient::SetReadMsgMaxCount(int32_t msgId, int32_t maxCount) {
    msgMaxCountDic.emplace(msgId, maxCount);
}

void FramedNetClient::Clear() {
    BaseNetClient::Clear();
    msgMaxCountDic.clear();
    msgCountDic.clear();
    StopListening();
}

bool FramedNetClient::IsFull() const {
    constexpr int32_t MaxBytes = 32 << 20, MaxMessages = 100'000;
    return readMessage.ByteCount() >= MaxBytes || readMessage.MessageCount() >= MaxMessages;
}

bool FramedNetClient::WaitsForScene(std::span<const uint8_t> payload) {
    base::ByteReader reader(payload);
    reader.Skip(4);
    const int32_t sceneId = reader.I32();
    auto setStop = [this, self = shared_from_this()](bool isStop) {
        // Set before SetStopProcess, which may deliver at once and then meets the same message
        // again. It is true only when a stop is really lifted.
        hasWaitedForScene = stopProcess && !isStop;
        SetStopProcess(isStop);
    };
    // A payload too short for a scene id is never held, and the flag is used up by the message it
    // was set for.
    return reader.Ok() && !std::exchange(hasWaitedForScene, false) &&
           RSceneEngine::TryStopMsgForLoadScene(SceneChange, sceneId, setStop);
}

// A handler may begin a delivery of its own, so each pass looks again at what waits and has its own buffer.
bool FramedNetClient::DeliverMessages() {
    if (stopProcess) return true;
    int32_t budget = ReadMessageCount();
    if (isUseProcessBudgetLimit)
        budget = std::min(budget, std::clamp(budget / 5, minReadMsgCountPerFrame, maxReadMsgCountPerFrame));
    for (; budget > 0 && ReadMessageCount() > 0; --budget) {
        const auto payload = readMessage.PeekBuffer();
        const int32_t length = int32_t(payload.size()), msgId = Modules::MessageId(payload);
        if (msgId == SceneChange && WaitsForScene(payload)) return false;

        ByteArray buffer = std::exchange(messageBuffer, nullptr);
        if (!buffer || buffer->size() < payload.size())
            buffer = std::make_shared<std::vector<uint8_t>>(size_t(std::max(length, messageBufferSize)));
        std::copy(payload.begin(), payload.end(), buffer->begin());
        // Taken off the queue after the copy but before the handlers, so a delivery begun by one
        // of them starts with the next message.
        readMessage.ConsumeBuffer();

        const bool isLast = OnDeliver(msgId, length);
        SocketHooks::OnReceiveMsg(uint16_t(msgId), length);
        ExecuteReceiveEvent(buffer, length);
        messageBuffer = std::move(buffer);
        if (isLast && isUseProcessBudgetLimit) break;
    }
    return true;
}

}  // namespace QelEngine::WebGL
