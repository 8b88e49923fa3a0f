// One WebSocket connection: it works on a thread of its own, and hands over what happened once a frame.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <variant>
#include <vector>

#include "engine/Component.h"

namespace QelEngine::WebGL {

enum class CloseStatusCode : uint16_t {
    Normal = 1000,
    Away,
    ProtocolError,
    UnsupportedData,
    Undefined,
    NoStatus,
    Abnormal,
    InvalidData,
    PolicyViolation,
    TooBig,
    MandatoryExtension,
    ServerError,
    TlsHandshakeFailure = 1015,
    Unknown = 65534
};

struct OpenEventArgs {};
struct MessageEventArgs {  // binary ones only
    std::vector<uint8_t> RawData;
};
struct ErrorEventArgs {
    std::string Message;
};
struct CloseEventArgs {
    uint16_t Code = 0;
    std::string Reason;
    CloseStatusCode StatusCode() const;
    std::string_view StatusName() const;
};

// Everything is called on the main thread.
class WebSocket : public std::enable_shared_from_this<WebSocket> {
public:
    using Event = std::variant<OpenEventArgs, MessageEventArgs, ErrorEventArgs, CloseEventArgs>;
    class Link;  // the other thread's half

    // `address`: "ws://host:port", or "wss", which takes a certificate that is valid for the host.
    WebSocket(std::string address, std::string host, int32_t port, bool isSecure);
    ~WebSocket() { Dispose(); }

    void ConnectAsync();
    void SendAsync(std::vector<uint8_t> message);  // dropped unless the connection is open
    void CloseAsync();                             // after all that was sent
    void Dispose();                                // no event comes any more
    bool IsOpening() const;

    void DispatchEvents();

    const std::string Address;
    std::function<void(const Event&)> OnEvent;
    // While it says no, events wait, and soon nothing more is received.
    std::function<bool()> HasRoom;

private:
    void AbortLater(float seconds, bool unlessOpen = false);

    std::shared_ptr<Link> link;
    bool isCloseAsked = false;
};

// Has the events of all connections dispatched; survives changes of the scene.
class WebSocketManager final : public engine::Component {
    TYPED(WebSocketManager, engine::Component, "QelEngine.WebGL.WebSocketManager")

    static WebSocketManager& Instance();  // made when it is first asked for

    void Add(const std::shared_ptr<WebSocket>& socket);
    static void Remove(const WebSocket& socket);

    void Awake() override;
    void Update() override;

private:
    std::vector<std::shared_ptr<WebSocket>> sockets;
};

}  // namespace QelEngine::WebGL
