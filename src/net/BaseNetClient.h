// The game server as the scripts see it, whatever carries the messages.
#pragma once

#include <cstdint>
#include <string>
#include <utility>

#include "base/Typed.h"
#include "script/CallbackTypes.h"

namespace QelEngine::WebGL {

class BaseNetClient : public base::Typed {
    TYPED(BaseNetClient, base::Typed, "QelEngine.WebGL.BaseNetClient")

    virtual void SetStopProcess(bool isStop) { stopProcess = isStop; }  // pauses the delivery
    virtual void Connect(const std::string& /*host*/, int32_t /*port*/, bool /*isWss*/,
                         const ConnectDelegate& completeDelegate) {
        connectDelegate = completeDelegate;
    }
    virtual void Disconnect() {}
    virtual void Clear();
    virtual void StartReceive() {}  // once, after the connection stands
    virtual void SetReadMsgMaxCount(int32_t /*msgId*/, int32_t /*maxCount*/) {}
    virtual void SendMsg(const ByteArray& /*data*/) {}  // a payload; it begins with the message's id

    static void SetUseProcessBudgetLimit(bool value) { isUseProcessBudgetLimit = value; }

    // A message's payload stands in the first `length` bytes of an array that later ones use again.
    base::Event<ReceiveDelegate> ReceiveEvent;
    base::Event<DisconnectDelegate> DisconnectEvent;

    static inline int64_t totalTransportSize = 0;       // bytes, counted by the WebSocket client only
    static inline bool isUseProcessBudgetLimit = true;  // off: all that waits is delivered in one frame

protected:
    // Lets go of the callback: it often holds the client that holds it.
    void ExecuteConnectEvent(bool isCompleted) { std::exchange(connectDelegate, {})(isCompleted); }
    void ExecuteDisconnectEvent() { DisconnectEvent.Raise(); }
    void ExecuteReceiveEvent(const ByteArray& message, int32_t length) {
        ReceiveEvent.Raise(message, length);
    }

    ConnectDelegate connectDelegate;  // of the Connect under way
    bool stopProcess = false;
};

}  // namespace QelEngine::WebGL
