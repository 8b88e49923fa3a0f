/*
 * Runs a WebSocket server on loopback, plain or over TLS, which serves one client after another on
 * a thread of its own. A connection passes through Accept, Shake and Read, and its close or
 * failure leads back to Accept. Calls from the test are handed to that thread by Do, which blocks
 * until they are done, so the streams are used on one thread only. The lock covers what both
 * threads touch: the ready flag and the notes of what was received.
 */
#include "support/WebSocketServer.h"

#include <openssl/pem.h>
#include <openssl/x509v3.h>

#include <boost/asio/executor_work_guard.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/ssl/stream.hpp>
#include <boost/asio/write.hpp>
#include <boost/beast/core/buffers_to_string.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <condition_variable>
#include <mutex>
#include <thread>

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace websocket = beast::websocket;
using asio::ip::tcp;
using boost::system::error_code;

namespace test {

template <class Write>
static std::string Pem(Write write) {
    BIO* memory = BIO_new(BIO_s_mem());
    write(memory);
    char* text;
    const long size = BIO_get_mem_data(memory, &text);
    // Copies the text out, because the pointer leads into the BIO's own memory, which is freed
    // next.
    std::string pem(text, size_t(size));
    BIO_free(memory);
    return pem;
}

// Makes a self-signed certificate with a fresh key on every call, so no key has to be kept with
// the tests.
Certificate::Certificate() {
    EVP_PKEY* pair = EVP_EC_gen("P-256");
    X509* x509 = X509_new();
    // The field counts from zero, so 2 means version 3, the one that allows extensions.
    X509_set_version(x509, 2);
    // Valid from an hour ago until an hour from now, which leaves room for small differences
    // between clocks.
    X509_gmtime_adj(X509_getm_notBefore(x509), -3600);
    X509_gmtime_adj(X509_getm_notAfter(x509), 3600);
    X509_set_pubkey(x509, pair);
    X509_NAME* name = X509_get_subject_name(x509);
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const uint8_t*>("test"), -1, -1, 0);
    X509_set_issuer_name(x509, name);
    // Clients that check the host compare the address they connect to with this entry, not with
    // the common name.
    X509_EXTENSION* host = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "IP:127.0.0.1");
    X509_add_ext(x509, host, -1);
    X509_EXTENSION_free(host);
    // Signed last, as the signature covers all the fields and extensions set above.
    X509_sign(x509, pair, EVP_sha256());
    certificate = Pem([&](BIO* to) { PEM_write_bio_X509(to, x509); });
    key = Pem([&](BIO* to) { PEM_write_bio_PrivateKey(to, pair, nullptr, nullptr, 0, nullptr, nullptr); });
    X509_free(x509);
    EVP_PKEY_free(pair);
}

struct WebSocketServer::Impl {
    using Stream = websocket::stream<asio::ssl::stream<tcp::socket>>;
    using PlainStream = websocket::stream<tcp::socket>;

    explicit Impl(const Certificate* certificate) : isSecure(certificate) {
        if (certificate) {
            context.use_certificate(asio::buffer(certificate->certificate), asio::ssl::context::pem);
            context.use_private_key(asio::buffer(certificate->key), asio::ssl::context::pem);
        }
        // The first accept is queued before the thread starts, so no handler can run during this
        // call.
        Accept();
        thread = std::thread([this] { io.run(); });
    }
    ~Impl() {
        // Stopping makes run return even though the work guard is still held. The join must come
        // before the members go, as handlers use them.
        io.stop();
        thread.join();
    }

    void Accept() {
        // Only one accept is pending at a time, and the next follows once this client is gone.
        // Until then a second client isn't taken up.
        acceptor.async_accept([this](error_code error, tcp::socket socket) {
            if (error) return;
            // A new client is read again, even if the last one was being ignored.
            isIgnoring = false;
            if (isSecure) {
                secure = std::make_unique<Stream>(std::move(socket), context);
                secure->next_layer().async_handshake(
                    asio::ssl::stream_base::server,
                    [this](error_code failed) { failed ? Lose() : Shake(*secure); });
            } else {
                plain = std::make_unique<PlainStream>(std::move(socket));
                Shake(*plain);
            }
        });
    }
    template <class S>
    void Shake(S& socket) {
        socket.async_accept([this, &socket](error_code error) {
            if (error) return Lose();
            {
                std::lock_guard guard(lock);
                isReady = true;
                // Wakes a Do that was called before the client had connected.
                changed.notify_all();
            }
            Read(socket);
        });
    }
    template <class S>
    void Read(S& socket) {
        // Without a further read the client's close frame goes unnoticed too. A read that was
        // already pending when the flag was set still delivers its message.
        if (isIgnoring) return;
        socket.async_read(buffer, [this, &socket](error_code error, size_t) {
            if (error == websocket::error::closed) {
                // A close with code 1000 and reason "bye" is noted as "closed 1000 bye".
                Note("closed " + std::to_string(socket.reason().code) + ' ' + socket.reason().reason.c_str());
                return Accept();
            }
            if (error) return Lose();
            Note(beast::buffers_to_string(buffer.data()));
            // Emptied before the next read, which would otherwise append its message to this one.
            buffer.clear();
            Read(socket);
        });
    }
    void Lose() {
        Note("lost");
        Accept();
    }
    void Note(std::string what) {
        std::lock_guard guard(lock);
        // Once the connection has ended, Do waits for the next client instead of using the old
        // stream.
        isReady &= what != "lost" && !what.starts_with("closed ");
        received.push_back(std::move(what));
    }

    // On the server's thread, which it waits for.
    template <class Work>
    void Do(Work work) {
        std::unique_lock guard(lock);
        // Waiting releases the lock, so Shake can set the flag meanwhile. After ten seconds
        // without a client it throws.
        if (!changed.wait_for(guard, std::chrono::seconds(10), [this] { return isReady; }))
            throw std::runtime_error("no client came");
        bool isDone = false;
        // Capturing locals by reference works because this function doesn't return before isDone
        // is set.
        asio::post(io, [&] {
            isSecure ? work(*secure) : work(*plain);
            // Taken only after the work. The caller holds the lock until it waits below, so the
            // notification can't come too early and be missed.
            std::lock_guard inner(lock);
            isDone = true;
            changed.notify_all();
        });
        changed.wait(guard, [&] { return isDone; });
    }

    const bool isSecure;
    asio::io_context io;
    // Keeps run from returning at a moment when no operation is pending.
    asio::executor_work_guard<asio::io_context::executor_type> work = asio::make_work_guard(io);
    asio::ssl::context context{asio::ssl::context::tls_server};
    // Port 0 lets the system pick a free one, which Port then reports, so servers can run side by
    // side.
    tcp::acceptor acceptor{io, {asio::ip::address_v4::loopback(), 0}};
    std::unique_ptr<Stream> secure;
    std::unique_ptr<PlainStream> plain;
    beast::flat_buffer buffer;
    bool isIgnoring = false;
    mutable std::mutex lock;  // of the next three
    std::condition_variable changed;
    bool isReady = false;
    std::vector<std::string> received;
    std::thread thread;
};

WebSocketServer::WebSocketServer(const Certificate* certificate)
    : impl(std::make_unique<Impl>(certificate)) {}
WebSocketServer::~WebSocketServer() = default;

int WebSocketServer::Port() const { return impl->acceptor.local_endpoint().port(); }

void WebSocketServer::Send(const std::string& message, bool isBinary) {
    impl->Do([&](auto& socket) {
        socket.binary(isBinary);
        // Writes the whole message before returning, so the caller's string needs to live no
        // longer than this call.
        socket.write(asio::buffer(message));
    });
}
void WebSocketServer::Close(uint16_t code, const std::string& reason) {
    impl->Do([&](auto& socket) {
        // Only starts the close. Waiting here for the client's answer would hold up the thread on
        // which Read has to receive it.
        socket.async_close({websocket::close_code(code), reason}, [](error_code) {});
    });
}
void WebSocketServer::SendNonsense() {
    // Goes to the layer below the WebSocket framing, but still through TLS on a secure connection.
    // A first byte of 0xff sets reserved bits and an undefined opcode, so the client can't take it
    // for a valid frame.
    impl->Do([](auto& socket) { asio::write(socket.next_layer(), asio::buffer(std::string(16, '\xff'))); });
}
void WebSocketServer::Ignore() {
    // Set on the server's thread, where Read and Accept use the flag without a lock.
    impl->Do([&](auto&) { impl->isIgnoring = true; });
}

std::vector<std::string> WebSocketServer::Received() const {
    // The copy is made under the lock, as the server's thread may be adding a note. The list isn't
    // emptied, so each call returns everything since the start.
    std::lock_guard guard(impl->lock);
    return impl->received;
}

}  // namespace test
