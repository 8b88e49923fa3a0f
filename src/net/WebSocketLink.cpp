/*
 * Keeps one WebSocket connection going on the I/O thread, over plain TCP or TLS. The public calls
 * only post work there; opening then runs as a chain of resolve, TCP connect, TLS handshake when
 * secure, and WebSocket handshake. From there a read loop and a write queue run side by side, and
 * what happens is passed out through Raise. Failures and closes meet in End, which raises the
 * close event at most once. Pending operations hold a shared pointer to the link, so it outlives
 * them.
 */
#include "net/WebSocketLink.h"

#include <boost/asio/connect.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/ssl/host_name_verification.hpp>
#include <boost/asio/ssl/stream.hpp>
#include <boost/beast/core/buffers_to_string.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>

#include "net/IoThread.h"
#include "net/MessageBuffers.h"

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace websocket = beast::websocket;
using asio::ip::tcp;
using boost::system::error_code;

namespace QelEngine::WebGL {

// A type of this namespace, so that the library's unqualified call to async_teardown finds the
// overload below by argument-dependent lookup and prefers it to the general one.
template <class Stream>
struct Line : Stream {
    using Stream::Stream;
};
using PlainStream = Line<tcp::socket>;
using SecureStream = Line<asio::ssl::stream<tcp::socket>>;

// How the library ends the stream below, after a last word to a server that broke the protocol, too. Its own
// way waits for the server to close.
template <class Stream, class Handler>
void async_teardown(beast::role_type, Line<Stream>& line, Handler&& handler) {
    error_code ignored;
    beast::get_lowest_layer(line).close(ignored);
    // Posted, because a handler must not run inside the call that starts its operation. The empty
    // error lets the library report its own reason for the end.
    asio::post(line.get_executor(), beast::bind_front_handler(std::forward<Handler>(handler), error_code()));
}

static asio::ssl::context MakeContext() {
    asio::ssl::context context(asio::ssl::context::tls_client);
    error_code ignored;  // without the machine's authorities no certificate is good
    context.set_default_verify_paths(ignored);
    // This checks the certificate chain only; Secure adds the check that the certificate belongs
    // to the host.
    context.set_verify_mode(asio::ssl::verify_peer);
    return context;
}

template <class Stream>
class LinkOver final : public WebSocket::Link {
    static constexpr bool isSecure = std::is_same_v<Stream, SecureStream>;

public:
    LinkOver(std::string h, int32_t p) : host(std::move(h)), port(p) {
        socket.binary(true);
        socket.auto_fragment(false);
        // The content limit plus the length prefix in front of it. A longer message makes the read
        // fail, which ends the connection through Fail.
        socket.read_message_max(size_t(Modules::MaxMessageSize) + Modules::LengthSize);
        // At once: the server may never take our answer.
        socket.control_callback([this](websocket::frame_type kind, beast::string_view) {
            // Runs inside a read. That read then ends with an error as well, and hasEnded keeps it
            // from raising a second close.
            if (kind == websocket::frame_type::close) EndClosed();
        });
    }

    void Connect() override {
        Do([this] {
            resolver.async_resolve(host, std::to_string(port), Next([this](const auto& found) {
                                       asio::async_connect(beast::get_lowest_layer(socket), found,
                                                           Next([this](const auto&) { Secure(); }));
                                   }));
        });
    }
    void Send(std::vector<uint8_t> message) override {
        Do([this, message = std::move(message)]() mutable {
            // A message given before the connection is open stays queued until Handshake calls
            // SendNext.
            sendQueue.push_back(std::move(message));
            SendNext();
        });
    }
    void Close() override {
        Do([this] {
            // Only noted here: SendNext starts the close once the queue is empty, so with A and B
            // queued the order is A, B, close.
            isCloseAsked = true;
            SendNext();
        });
    }
    void Abort() override {
        Do([this] {
            // Raises nothing itself. An operation that is pending ends with an error, and its
            // handler goes to Fail.
            resolver.cancel();
            CloseSocket();
        });
    }

private:
    void Resume() override {
        Do([this] { Read(); });
    }

    // Needs an owning shared pointer, so links have to come from Make and the constructor must not
    // call this.
    std::shared_ptr<LinkOver> Self() { return std::static_pointer_cast<LinkOver>(shared_from_this()); }

    template <class F>
    void Do(F work) {
        // The work holds a bare this; self keeps the link alive until it has run. It is mutable so
        // that Send can move its message out.
        asio::post(IoThread(), [self = Self(), work = std::move(work)]() mutable { work(); });
    }
    // Goes on when the step went well, else ends the connection.
    template <class F>
    auto Next(F step) {
        return [self = Self(), step](const error_code& error, const auto&... results) {
            if (error) return self->Fail(error);
            step(results...);
        };
    }

    void Secure() {
        error_code onlySlower;
        beast::get_lowest_layer(socket).set_option(tcp::no_delay(true), onlySlower);
        if constexpr (isSecure) {
            // Stays clear when the host is a literal IP address. The TLS server name extension
            // carries host names only, so it is set just when the parse fails, and before the
            // handshake that sends it.
            error_code notAnAddress;
            asio::ip::make_address(host, notAnAddress);
            if (notAnAddress) SSL_set_tlsext_host_name(socket.next_layer().native_handle(), host.c_str());
            socket.next_layer().set_verify_callback(asio::ssl::host_name_verification(host));
            socket.next_layer().async_handshake(asio::ssl::stream_base::client,
                                                Next([this] { Handshake(); }));
        } else {
            Handshake();
        }
    }
    void Handshake() {
        socket.async_handshake(host + ':' + std::to_string(port), "/", Next([this] {
                                   // Set before the rest, since SendNext and Read return at once
                                   // while it is false. SendNext then starts on what was queued
                                   // during the connect.
                                   isOpen = true;
                                   Raise(OpenEventArgs{});
                                   SendNext();
                                   Read();
                               }));
    }

    void Read() {
        if (!isOpen) return;
        socket.async_read(received, [this, self = Self()](const error_code& error, size_t) {
            if (error) return Fail(error);
            // Text messages are dropped. The bytes of a binary one are copied into the event,
            // because the buffer is used again for the next read.
            if (socket.got_binary()) {
                const auto* bytes = static_cast<const uint8_t*>(received.data().data());
                Raise(MessageEventArgs{{bytes, bytes + received.size()}});
            }
            // async_read appends, so the old message has to go first. While the event queue is
            // full no read is started, and a close from the server goes unnoticed until Resume.
            received.clear();
            if (!IsFull()) Read();
        });
    }

    void SendNext() {
        if (!isOpen || isSending) return;
        if (!sendQueue.empty()) {
            // The library allows one write at a time. Its buffer only points at the bytes, so they
            // stay in a member until the handler has run.
            isSending = true;
            outgoing = std::move(sendQueue.front());
            sendQueue.pop_front();
            socket.async_write(asio::buffer(outgoing),
                               [this, self = Self()](const error_code& error, size_t) {
                                   isSending = false;
                                   error ? Fail(error) : SendNext();
                               });
        } else if (isCloseAsked && !std::exchange(isClosing, true)) {
            // Started once only, thanks to the exchange above. isClosing is already set when the
            // handler runs, so Fail takes any error for an ordinary end.
            socket.async_close({websocket::close_code::normal, "Normal Closure"},
                               [this, self = Self()](const error_code& error) { Fail(error); });
        }
    }

    // After our own close the server's answer, or its want, is no failure.
    void Fail(const error_code& error) {
        if (isClosing || error == websocket::error::closed) return EndClosed();
        if (!hasEnded) Raise(ErrorEventArgs{error.message()});
        End({uint16_t(CloseStatusCode::Abnormal), error.message()});
        // Makes other pending operations end too; they come back to Fail, where hasEnded silences
        // them.
        CloseSocket();
    }
    void EndClosed() {
        const websocket::close_reason& reason = socket.reason();
        End({reason ? uint16_t(reason.code) : uint16_t(CloseStatusCode::NoStatus), reason.reason.c_str()});
    }
    void End(CloseEventArgs close) {
        // The first end wins, so its code and reason are the ones reported.
        if (std::exchange(hasEnded, true)) return;
        isOpen = false;
        Raise(std::move(close));
        sendQueue.clear();
    }
    void CloseSocket() {
        error_code ignored;
        beast::get_lowest_layer(socket).close(ignored);
    }

    const std::string host;
    const int32_t port;
    tcp::resolver resolver{IoThread()};
    asio::ssl::context context =
        isSecure ? MakeContext() : asio::ssl::context(asio::ssl::context::tls_client);
    // Built by a lambda because only the TLS stream takes a context. The context has to stay
    // declared above, so that it exists before the stream and is destroyed after it.
    websocket::stream<Stream> socket = [this] {
        if constexpr (isSecure)
            return websocket::stream<Stream>(IoThread(), context);
        else
            return websocket::stream<Stream>(IoThread());
    }();
    beast::flat_buffer received;
    std::deque<std::vector<uint8_t>> sendQueue;
    std::vector<uint8_t> outgoing;
    // Used only by work on the I/O thread, and therefore without a lock.
    bool isSending = false, isCloseAsked = false, isClosing = false, hasEnded = false;
};

std::shared_ptr<WebSocket::Link> WebSocket::Link::Make(const std::string& host, int32_t port, bool isSecure) {
    if (isSecure) return std::make_shared<LinkOver<SecureStream>>(host, port);
    return std::make_shared<LinkOver<PlainStream>>(host, port);
}

}  // namespace QelEngine::WebGL
