/*
 * Brings what happens on the WebSocket connections to the main thread, frame by frame. A
 * connection's Link queues events with Raise, and WebSocketManager::Update has each socket take
 * them out and pass them to OnEvent. Both sides share the queue under its lock. A link whose queue
 * is too full pauses, and resumes once it has been emptied. Timers abort a link that takes too
 * long to open or to close.
 */
#include "net/WebSocket.h"

#include <algorithm>

#include "engine/Engine.h"
#include "engine/Log.h"
#include "net/WebSocketLink.h"
#include "platform/SdkScheduler.h"

namespace QelEngine::WebGL {

// ---- events -------------------------------------------------------------------------------------

struct StatusRow {
    CloseStatusCode code;
    std::string_view name;
};
static constexpr StatusRow StatusCodes[] = {
    {CloseStatusCode::Normal, "Normal"},
    {CloseStatusCode::Away, "Away"},
    {CloseStatusCode::ProtocolError, "ProtocolError"},
    {CloseStatusCode::UnsupportedData, "UnsupportedData"},
    {CloseStatusCode::Undefined, "Undefined"},
    {CloseStatusCode::NoStatus, "NoStatus"},
    {CloseStatusCode::Abnormal, "Abnormal"},
    {CloseStatusCode::InvalidData, "InvalidData"},
    {CloseStatusCode::PolicyViolation, "PolicyViolation"},
    {CloseStatusCode::TooBig, "TooBig"},
    {CloseStatusCode::MandatoryExtension, "MandatoryExtension"},
    {CloseStatusCode::ServerError, "ServerError"},
    {CloseStatusCode::TlsHandshakeFailure, "TlsHandshakeFailure"},
    {CloseStatusCode::Unknown, "Unknown"},
};

static const StatusRow& StatusOf(uint16_t code) {
    const auto known = std::ranges::find(StatusCodes, CloseStatusCode(code), &StatusRow::code);
    // A code that isn't listed gets the last row, so Unknown has to stay there: 1001 gives Away,
    // 1012 gives Unknown.
    return known == std::end(StatusCodes) ? *std::prev(known) : *known;
}
CloseStatusCode CloseEventArgs::StatusCode() const { return StatusOf(Code).code; }
std::string_view CloseEventArgs::StatusName() const { return StatusOf(Code).name; }

void WebSocket::Link::Raise(Event event) {
    std::lock_guard guard(eventQueueLock);
    // Counted before the move, which takes the bytes out of the event.
    if (auto* message = std::get_if<MessageEventArgs>(&event)) waitingBytes += message->RawData.size();
    eventQueue.push_back(std::move(event));
}

bool WebSocket::Link::TakeEvent(Event& event) {
    std::lock_guard guard(eventQueueLock);
    if (eventQueue.empty()) {
        // Receiving goes on only when the queue is empty, not as soon as it is below the limit, so
        // that it doesn't stop and start with every message.
        if (std::exchange(isPaused, false)) Resume();
        return false;
    }
    event = std::move(eventQueue.front());
    eventQueue.pop_front();
    if (auto* message = std::get_if<MessageEventArgs>(&event)) waitingBytes -= message->RawData.size();
    return true;
}

bool WebSocket::Link::IsFull() {
    constexpr size_t MaxBytes = 1 << 20, MaxMessages = 10'000;
    std::lock_guard guard(eventQueueLock);
    // This assigns, it doesn't compare. As the verdict is noted under the same lock, TakeEvent
    // can't empty the queue in between and miss that it has to resume.
    return isPaused = waitingBytes >= MaxBytes || eventQueue.size() >= MaxMessages;
}

// ---- the connection -----------------------------------------------------------------------------

constexpr float OpenSeconds = 20, CloseSeconds = 10;

WebSocket::WebSocket(std::string address, std::string host, int32_t port, bool isSecure)
    : Address(std::move(address)), link(Link::Make(host, port, isSecure)) {}

void WebSocket::ConnectAsync() {
    // The manager's list shares ownership, so the connection lives on until its close event or
    // Dispose. The socket itself must already be held by a shared_ptr.
    WebSocketManager::Instance().Add(shared_from_this());
    link->Connect();
    AbortLater(OpenSeconds, true);
}

bool WebSocket::IsOpening() const { return link && link->IsOpen(); }

void WebSocket::SendAsync(std::vector<uint8_t> message) {
    if (IsOpening()) link->Send(std::move(message));
}

void WebSocket::CloseAsync() {
    if (!link) return;
    // Makes Dispose leave the link alone, so that the closing can run its course; the timer limits
    // that to 10 seconds.
    isCloseAsked = true;
    link->Close();
    AbortLater(CloseSeconds);
}

// For a server that doesn't answer.
void WebSocket::AbortLater(float seconds, bool unlessOpen) {
    Kestrel::SdkScheduler::Delay(  // a restart must not drop it
        [unlessOpen, still = std::weak_ptr(link)] {
            if (auto slow = still.lock(); slow && !(unlessOpen && slow->IsOpen())) slow->Abort();
        },
        seconds);
}

void WebSocket::Dispose() {
    WebSocketManager::Remove(*this);
    OnEvent = nullptr;
    HasRoom = nullptr;
    if (auto last = std::exchange(link, nullptr); last && !isCloseAsked) last->Abort();
}

void WebSocket::DispatchEvents() {
    Event event;
    // All is checked anew for each event, as a handler may call Dispose. HasRoom is asked first,
    // since an event once taken can't be put back.
    while (link && (!HasRoom || HasRoom()) && link->TakeEvent(event)) {
        if (std::holds_alternative<CloseEventArgs>(event)) {
            WebSocketManager::Remove(*this);
            AbortLater(CloseSeconds);
        }
        // Calls a copy, because a handler that disposes of the socket clears OnEvent while it is
        // still running.
        engine::Guarded([&, raise = OnEvent] { raise(event); });
    }
}

// ---- all connections ----------------------------------------------------------------------------

static engine::Ref<WebSocketManager> instance;

WebSocketManager& WebSocketManager::Instance() {
    constexpr const char* Name = "WebSocketManager";
    if (!instance) {
        auto object = engine::Current().Find(Name);
        if (!object) object = engine::SceneObject::Create(Name);
        instance = object->GetOrAdd<WebSocketManager>();
    }
    return *instance;
}

void WebSocketManager::Awake() { engine::Current().KeepOnSceneLoad(&Owner()); }

void WebSocketManager::Add(const std::shared_ptr<WebSocket>& socket) {
    if (std::ranges::find(sockets, socket) == sockets.end()) sockets.push_back(socket);
}
void WebSocketManager::Remove(const WebSocket& socket) {
    // Does without Instance(), so that disposing of a socket never creates a manager.
    if (instance) std::erase_if(instance->sockets, [&](const auto& known) { return known.get() == &socket; });
}

void WebSocketManager::Update() {
    // Handlers may add or remove connections. The copy keeps the loop valid, and each socket alive
    // through its dispatch.
    const auto now = sockets;
    std::for_each(now.rbegin(), now.rend(), [](const auto& socket) { socket->DispatchEvents(); });
}

}  // namespace QelEngine::WebGL
