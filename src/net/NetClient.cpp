/*
 * Carries messages between the game and its server over one TcpConnection, whose callbacks drive
 * it. What arrives goes into readBuffer, is cut into readMessage and is handed out frame by frame;
 * each receive starts the next until too much waits, and OnFrame then takes it up again. What is
 * sent gathers in writeQueue while a write is under way, and each finished write starts the next
 * group. A connection that breaks ends in Lose, while Disconnect still has the queue sent.
 */
#include "net/NetClient.h"

#include "base/Format.h"
#include "core/ProfileHooks.h"
#include "engine/Log.h"

namespace QelEngine::Modules {

using base::Format;
using engine::LogError;
using WebGL::SocketHooks;

constexpr int32_t MessageBufferSize = 16 << 10;

NetClient::NetClient() : FramedNetClient(MessageBufferSize) {}

std::shared_ptr<NetClient> NetClient::Create() {
    std::shared_ptr<NetClient> client(new NetClient);
    client->Listen();
    return client;
}

// ---- connecting ---------------------------------------------------------------------------------

void NetClient::Connect(const std::string& host, int32_t port, bool isWss, const ConnectDelegate& complete) {
    address = Format("{0}://{1}:{2}", isWss ? "wss" : "ws", host, port);
    LogError(Format("[Socket] Connect: {0} {1}, {2}", host, port, isWss));
    // The socket stays after a loss or a failed connect, so another try on this client is refused;
    // only a host that wasn't found clears it.
    if (socket) return complete(false);
    BaseNetClient::Connect(host, port, isWss, complete);
    socket = std::make_unique<TcpConnection>();
    // The callbacks can do with a bare `this`: the socket belongs to this client and closes in its
    // destructor, after which none is called.
    socket->Open(
        host, port, ReadLength, [this](const std::string& error) { OnResolved(error); },
        [this](const std::string& error) { OnConnected(error); });
}

void NetClient::OnResolved(const std::string& error) {
    // A handler of the events raised below may let go of the last owner; this keeps the client
    // alive until the method returns.
    auto keep = shared_from_this();
    if (error.empty()) {
        isResolved = true;
        return SocketHooks::OnReqConnect(address);
    }
    LogError("[NetClient]Connect failed: can not resolve DNS.");
    socket.reset();  // another try may find the host
    ExecuteConnectEvent(false);
}

void NetClient::OnConnected(const std::string& error) {
    auto keep = shared_from_this();
    if (error.empty())
        SocketHooks::OnSocketConnect(address);
    else
        LogError(Format("[NetClient]Connect failed: {0}", error));
    ExecuteConnectEvent(error.empty());
}

void NetClient::Lose(const std::string& reason) {
    SocketHooks::OnReqCloseSocket(address, reason);
    // From here on the socket reports nothing more, not even the end of a read or write that is
    // under way.
    socket->Close();
    readBuffer = nullptr;
    ExecuteDisconnectEvent();
}

// What is still to be sent and the closing itself are left to the connection: a server that has stalled must
// not hold up the game.
void NetClient::Disconnect() {
    if (!socket || !socket->IsConnected()) return;
    std::vector<uint8_t> last;
    // The group that is being written has already left the queue; Finish lets it end before these
    // bytes follow.
    for (const WriteMessageGroup& group : std::exchange(writeQueue, {}))
        last.insert(last.end(), group.bytes.begin(), group.bytes.end());
    socket->Finish(std::move(last));
    readBuffer = nullptr;
    SocketHooks::OnReqCloseSocket(address, "DisConnect");
    ExecuteDisconnectEvent();
}

void NetClient::Clear() {
    FramedNetClient::Clear();
    OnWriteCountWarningEvent = OnReadCountWarningEvent = nullptr;
}

// ---- receiving ----------------------------------------------------------------------------------

void NetClient::StartReceive() {
    if (isReceiving || isReceivePaused) return;
    if (socket && socket->IsConnected()) return Receive();
    const std::string text = "[NetClient]Socket receive: the socket is not connected";
    LogError(text);
    if (!socket) return;
    SocketHooks::OnSocketError(address, text);
    Lose(text);
}

void NetClient::Receive() {
    isReceiving = true;
    // Half of the 2 MiB is left for a message that is still incomplete. With 1.5 MiB unread,
    // Prepare needs 2.5 MiB and the array grows to 4 MiB.
    if (!readBuffer) readBuffer = std::make_shared<NetBuffer>(2 * ReadLength);
    const int32_t offset = readBuffer->Prepare(ReadLength);
    // The pointer shares ownership of the whole NetBuffer, so the I/O thread can still write to it
    // after Lose or Disconnect has dropped readBuffer. Nothing may move the array meanwhile, which
    // is why only one receive runs at a time.
    socket->Receive({readBuffer, readBuffer->Buffer() + offset}, ReadLength,
                    [this](int32_t count, const std::string& error) { OnReceived(count, error); });
}

void NetClient::OnReceived(int32_t count, const std::string& error) {
    auto keep = shared_from_this();
    isReceiving = false;
    if (!error.empty()) return FailReceive(error);
    if (count <= 0) {
        SocketHooks::OnSocketError(address, "Socket receive: length小于0");
        return Lose("");
    }
    readBuffer->Submit(count);
    if (!CutMessages(*readBuffer, readMessage)) return FailReceive("a message is longer than any may be");
    // With no receive started, the system's own buffer fills up and TCP slows the server down.
    isReceivePaused = IsFull();
    if (!isReceivePaused) Receive();
}

void NetClient::FailReceive(const std::string& error) {
    const std::string text = Format("Socket receive: {0}", error);
    LogError(text);
    SocketHooks::OnSocketError(address, text);
    Lose("");
}

// ---- sending ------------------------------------------------------------------------------------

int32_t NetClient::WriteMessageCount() const {
    int32_t count = 0;
    for (const WriteMessageGroup& group : writeQueue) count += group.TotalMessageCount();
    return count;
}

void NetClient::SendMsg(const ByteArray& data) {
    if (!isResolved || !data) return LogError("[NetClient]SendMsg: there is no connection, or no message");
    // isResolved means that there is a socket, open or closed: OnResolved drops it only when it
    // failed.
    if (!socket->IsConnected()) return Lose("Socket Is Not Connect");
    if (writeQueue.empty() || writeQueue.back().TotalMessageCount() >= sendMsgCountPerFrame) {
        // Every group but the last holds ten messages, so the first warning comes with 100
        // waiting, and another with each ten more.
        if (writeQueue.size() >= 10 && OnWriteCountWarningEvent)
            engine::Guarded([&] { OnWriteCountWarningEvent(WriteMessageCount()); });
        writeQueue.emplace_back();
    }
    writeQueue.back().SetData(*data);
    // The first message leaves at once, and those sent during its write share groups: 13 in a row
    // go out as 1, 10 and 2.
    if (!writing) Flush();
}

void NetClient::Flush() {
    writing = !writeQueue.empty();
    if (!writing) return;
    WriteMessageGroup group = std::move(writeQueue.front());
    writeQueue.pop_front();
    // It points into the group's bytes, so it is used before they are moved away. The profile
    // hears only of the group's first message, its size including the 4 bytes of the length.
    const auto first = group.FirstMessage();
    SocketHooks::OnSendMsg(MessageId(first.subspan(LengthSize)), int32_t(first.size()));
    socket->Send(std::move(group.bytes), [this](const std::string& error) { OnSent(error); });
}

void NetClient::OnSent(const std::string& error) {
    auto keep = shared_from_this();
    if (error.empty()) return Flush();
    LogError(Format("[NetClient]SendCallback, Socket send: {0}", error));
    SocketHooks::OnSocketError(address, Format("[NetClient]send error: {0}", error));
    Lose("");
}

// ---- delivery -----------------------------------------------------------------------------------

void NetClient::OnFrame() {
    // Looked at before this frame's delivery, so the room which that makes is noticed a frame
    // later.
    if (isReceivePaused && !IsFull()) {
        isReceivePaused = false;
        if (socket->IsConnected()) Receive();
    }
    ProcessReadBuffer();
}

void NetClient::ProcessReadBuffer() {
    const bool isMuch = !stopProcess && ReadMessageCount() > 10 * maxReadMsgCountPerFrame;
    // DeliverMessages stands first because it has to run however little waits. isMuch was settled
    // before it, but the count reported is what remains afterwards.
    if (DeliverMessages() && isMuch && OnReadCountWarningEvent)
        engine::Guarded([&] { OnReadCountWarningEvent(ReadMessageCount()); });
}

// From the message on that reaches its id's cap, each of that id is the last of its frame.
bool NetClient::OnDeliver(int32_t msgId, int32_t) {
    const auto cap = msgMaxCountDic.find(msgId);
    if (cap == msgMaxCountDic.end()) return false;
    // With a cap of 3, the first message stores 1, the second makes it 2, and the third returns
    // true. The count then stays at 2, so a further one returns true as well.
    const auto [count, isFirst] = msgCountDic.emplace(msgId, 1);
    if (isFirst) return false;
    if (count->second + 1 >= cap->second) return true;
    ++count->second;
    return false;
}

}  // namespace QelEngine::Modules
