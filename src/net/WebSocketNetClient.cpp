/*
 * Carries the game's framed messages over a WebSocket. Connect makes the socket and routes its
 * events to the On overloads; received bytes gather in receiveBuffer, CutMessages turns them into
 * whole messages in readMessage, and ProcessReadBuffer delivers those unless processing is
 * stopped. SendMsg frames a message and hands it to the socket. An error and a close both stop the
 * listening and then report the disconnect, while Clear drops the socket, the buffers and the
 * connect delegate.
 */
#include "net/WebSocketNetClient.h"

#include "base/Format.h"
#include "core/WebGLLoginLog.h"
#include "core/WebGLProfiles.h"
#include "engine/Log.h"

namespace QelEngine::WebGL {

using base::Format;
using engine::LogError;

// 512 << 10 is 524288 bytes (512 KiB), and 2 << 20 is 2097152 bytes (2 MiB).
constexpr int32_t MessageBufferSize = 512 << 10, ReceiveBufferSize = 2 << 20;

template <class... Values>
static void LogLogin(std::string_view pattern, const Values&... values) {
    // Checked before Format, so that no text is built while the log is off.
    if (WebGLLoginLog::isOpenLog) WebGLLoginLog::LogSocketMsg(Format(pattern, values...));
}

WebSocketNetClient::WebSocketNetClient()
    : FramedNetClient(MessageBufferSize),
      receiveBuffer(ReceiveBufferSize),
      longestMessage(MessageBufferSize) {}
WebSocketNetClient::~WebSocketNetClient() {
    // The hooks set in Connect hold a bare this, so the socket is disposed of before the client
    // goes.
    if (socket) socket->Dispose();
}

// ---- what the scripts ask for -------------------------------------------------------------------

void WebSocketNetClient::Connect(const std::string& host, int32_t port, bool isWss,
                                 const ConnectDelegate& completeDelegate) {
    // A socket that was closed but not cleared counts too: until Clear takes it away, a further
    // call is answered with false and changes nothing.
    if (socket) return completeDelegate(false);
    BaseNetClient::Connect(host, port, isWss, completeDelegate);
    address = Format("{0}://{1}:{2}", isWss ? "wss" : "ws", host, port);
    Listen();
    LogLogin("[WebSocketNetClient] Connect {0}", address);
    SocketHooks::OnReqConnect(address);
    socket = std::make_shared<WebSocket>(address, host, port, isWss);
    // Both hooks are in place before ConnectAsync, so that no event can come too early for them.
    socket->HasRoom = [this] { return !IsFull(); };
    socket->OnEvent = [this](const WebSocket::Event& event) {
        // A handler may lead to the release of the last other reference to this client; this one
        // lasts until the handler has returned.
        auto keep = shared_from_this();
        std::visit([this](const auto& one) { On(one); }, event);
    };
    socket->ConnectAsync();
}

void WebSocketNetClient::SendMsg(const ByteArray& data) {
    if (!socket || !data) return LogError("[WebSocketNetClient] SendMsg BigBug!!!");
    const uint16_t msgId = Modules::MessageId(*data);
    LogLogin("[WebSocketNetClient] SendMsg, id= {0}", msgId);
    SocketHooks::OnSendMsg(msgId, int32_t(data->size()));
    // Counts the message without its framing. OnDeliver adds the received ones to the same total.
    totalTransportSize += int64_t(data->size());
    Modules::WriteMessageGroup framed;
    framed.SetData(*data);
    socket->SendAsync(std::move(framed.bytes));
}

void WebSocketNetClient::Disconnect() {
    LogLogin("[WebSocketNetClient] Disconnect {0}", address);
    SocketHooks::OnReqCloseSocket(address, "Disconnect");
    LogError(Format("[WebSocketNetClient] Disconnect, {0} {1}", address, socket != nullptr));
    // The socket is kept, so the later close event still finds it and Connect still refuses.
    if (socket) socket->CloseAsync();
}

void WebSocketNetClient::Clear() {
    FramedNetClient::Clear();
    LogError(Format("[WebSocketNetClient] Clear: {0}, {1}", address, socket != nullptr));
    DropBuffers();
    connectDelegate = {};
    // The member is emptied before Dispose runs, so anything called from there already finds no
    // socket.
    if (const auto last = std::exchange(socket, nullptr)) last->Dispose();
}

void WebSocketNetClient::SetStopProcess(bool isStop) {
    if (WebGLLoginLog::isOpenLog)
        WebGLLoginLog::LogStep(
            Format("[WebSocketNetClient] SetStopProcess: {0}, {1}", isStop, ReadMessageCount()));
    FramedNetClient::SetStopProcess(isStop);
}

void WebSocketNetClient::DropBuffers() {
    // This also discards messages that were cut but not yet delivered.
    readMessage = {};
    receiveBuffer = Modules::NetBuffer(0);
}

// ---- what happened ------------------------------------------------------------------------------

void WebSocketNetClient::On(const OpenEventArgs&) {
    SocketHooks::OnSocketConnect(address);
    LogLogin("[WebSocketNetClient] OnSocketOpen {0}", address);
    LogError(Format("[WebSocketNetClient] OnSocketOpen: Succ {0}", address));
    ExecuteConnectEvent(true);
}

void WebSocketNetClient::On(const MessageEventArgs& message) {
    receiveBuffer.Append(message.RawData);
    // False means that the stream cannot be followed any further. The socket is disposed of and
    // the error handler called directly, so the scripts see an ordinary disconnect.
    if (CutMessages(receiveBuffer, readMessage)) return;
    socket->Dispose();
    On(ErrorEventArgs{"a message is longer than any may be"});
}

void WebSocketNetClient::On(const ErrorEventArgs& error) {
    if (WebGLLoginLog::isOpenLog)
        LogError(Format("[WebSocketNetClient] OnSocketError: Error {0}", error.Message));
    SocketHooks::OnSocketError(address, error.Message);
    StopListening();
    ExecuteDisconnectEvent();
}

void WebSocketNetClient::On(const CloseEventArgs& close) {
    SocketHooks::OnSocketClose(address, close.StatusName(), close.Reason);
    LogError(Format("[WebSocketNetClient] OnSocketClose: {0},  StatusCode: {1}, Reason: {2}", address,
                    close.StatusName(), close.Reason));
    DropBuffers();
    StopListening();
    ExecuteDisconnectEvent();
}

// ---- delivery -----------------------------------------------------------------------------------

void WebSocketNetClient::ProcessReadBuffer() {
    // The destructor ends the profile on each way out, including the early return and an
    // exception.
    struct Profiled {
        Profiled() { WebGLProfiles::OnNetClientProcessReadBufferBegin(); }
        ~Profiled() { WebGLProfiles::OnNetClientProcessReadBufferEnd(); }
    } profiled;
    if (stopProcess || ReadMessageCount() == 0) return;
    LogLogin("[WebSocketNetClient] ProcessReadBuffer Start, count={0}", ReadMessageCount());
    if (DeliverMessages()) LogLogin("[WebSocketNetClient] ProcessReadBuffer End!");
}

bool WebSocketNetClient::OnDeliver(int32_t msgId, int32_t length) {
    totalTransportSize += length;
    // Starts at 524288, so shorter messages never log here, and afterwards only a new record does:
    // 600000 logs, a following 550000 does not.
    if (length > longestMessage) {
        longestMessage = length;
        LogError(Format("[WebSocketNetClient] ProcessReadBuffer, receiveBuffer length too long, {0} {1}",
                        length, length));
    }
    // The shift binds tighter than the comparison, so the limit is 102400 bytes. The size is
    // logged in whole units: 153600 bytes give 150kb.
    if (length > 100 << 10)
        LogError(
            Format("[WebSocketNetClient] ProcessReadBuffer, 单条协议数据超过100K, 需要处理！ msgId={0}, "
                   "size={1}kb",
                   msgId, length / 1024));
    return false;
}

}  // namespace QelEngine::WebGL
