/*
 * Runs one TCP stream on the I/O thread for a caller on the main thread. The work is posted to an
 * Impl there, and results travel back through Tell as tasks for the main thread. No lock is
 * needed, as each field of Impl belongs to one of the two threads. The handlers hold a shared_ptr
 * to the Impl, so it can outlive its TcpConnection until the last operation has ended.
 */
#include "net/TcpConnection.h"

#include <array>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/write.hpp>

#include "core/QELScheduler.h"
#include "net/IoThread.h"
#include "platform/SdkScheduler.h"

namespace asio = boost::asio;
using asio::ip::tcp;
using boost::system::error_code;
using QelEngine::QELScheduler;

constexpr float FinishSeconds = 10;  // for a peer that takes the last bytes and closes

struct TcpConnection::Impl : std::enable_shared_from_this<Impl> {
    // ---- the main thread's ----

    bool isConnected = false, isGivenUp = false;

    // ---- the I/O thread's; the socket goes with the last operation on it ----

    template <class F>
    void Tell(F report) {
        // isGivenUp is looked at when the task runs, not when it is posted: a result already on
        // its way when the caller closes is dropped too.
        QELScheduler::Instance().PostTask([self = shared_from_this(), report = std::move(report)] {
            if (!self->isGivenUp) report(*self);
        });
    }
    void Tell(const Done& done, const error_code& error) {
        Tell([done, text = error ? error.message() : ""](Impl&) { done(text); });
    }

    void Open(const std::string& host, int32_t port, int32_t receiveBufferSize, Done resolved,
              Done connected) {
        // No service is named, as the port is a number; it is joined to the first address found,
        // the only one tried.
        resolver.async_resolve(
            host, "",
            [=, this, self = shared_from_this()](error_code error, const tcp::resolver::results_type& found) {
                if (!error && found.empty()) error = asio::error::host_not_found;
                if (error) return Tell(resolved, error);
                Tell(resolved, {});
                // Checked before the cast, which would turn 65537 into 1, but after `resolved` is
                // told, since that has to come first.
                if (port <= 0 || port > 0xffff) return Tell(connected, asio::error::invalid_argument);
                Connect(tcp::endpoint(found.begin()->endpoint().address(), uint16_t(port)), receiveBufferSize,
                        connected);
            });
    }

    void Connect(const tcp::endpoint& to, int32_t receiveBufferSize, const Done& connected) {
        error_code error;
        // Opened by hand because the receive buffer's size has to be set before the handshake,
        // where TCP settles how far its window can scale.
        socket.open(to.protocol(), error);
        if (!error) socket.set_option(tcp::socket::receive_buffer_size(receiveBufferSize), error);
        if (error) return Tell(connected, error);
        socket.set_option(tcp::no_delay(true), error);  // if it can't be, messages are only slower
        socket.async_connect(to, [this, self = shared_from_this(), connected](error_code e) {
            // isConnected is the main thread's, so it is set within the task, and before the
            // caller hears of it.
            Tell([connected, text = e ? e.message() : ""](Impl& impl) {
                impl.isConnected = text.empty();
                connected(text);
            });
        });
    }

    void Receive(std::shared_ptr<uint8_t> at, int32_t length, Received done) {
        isReceiving = true;
        // Named, for [=] would leave out `at`, which only has to live on.
        auto ended = [this, self = shared_from_this(), at, done](error_code error, size_t count) {
            isReceiving = false;
            // Nobody waits for these bytes any more; Drain reads on in place of the caller's next
            // Receive.
            if (isFinishing) return Drain();
            // The end of the stream is no failure here: it arrives as a count of 0 without a text.
            if (error == asio::error::eof) error = {};
            Tell([done, count, text = error ? error.message() : ""](Impl&) { done(int32_t(count), text); });
        };
        socket.async_read_some(asio::buffer(at.get(), size_t(length)), std::move(ended));
    }

    void Send(std::vector<uint8_t> bytes, Done done) {
        isSending = true;
        // async_write doesn't copy the bytes, so they stay in this member until its handler runs.
        // A second Send before that would replace them under the first.
        outgoing = std::move(bytes);
        asio::async_write(socket, asio::buffer(outgoing),
                          [this, self = shared_from_this(), done](error_code error, size_t) {
                              isSending = false;
                              if (isFinishing) return SendLast();
                              Tell(done, error);
                          });
    }

    void Finish(std::vector<uint8_t> bytes) {
        isFinishing = true;
        last = std::move(bytes);
        // If a write or a read is under way, its handler sees isFinishing and goes on to SendLast
        // or Drain itself. Starting the last write here as well would mix the bytes of two writes.
        if (!isSending) SendLast();
        if (!isReceiving) Drain();
    }
    void SendLast() {
        // The write completes even with no bytes in it, so the shutdown, which tells the peer that
        // nothing more comes, always follows.
        asio::async_write(socket, asio::buffer(last), [this, self = shared_from_this()](error_code, size_t) {
            error_code ignored;
            socket.shutdown(tcp::socket::shutdown_send, ignored);
        });
    }
    // Closing with something unread would make the peer lose what it hasn't read yet.
    void Drain() {
        // Goes on until the peer closes or an error comes. Then no handler holds the Impl any
        // longer, and the socket closes with it.
        socket.async_read_some(asio::buffer(scratch),
                               [this, self = shared_from_this()](error_code error, size_t) {
                                   if (!error) Drain();
                               });
    }

    void Close() {
        error_code ignored;
        // Whatever is pending ends with an error, so its handlers run and let go of the Impl.
        resolver.cancel();
        socket.close(ignored);
    }

    tcp::resolver resolver{IoThread()};
    tcp::socket socket{IoThread()};
    bool isReceiving = false, isSending = false, isFinishing = false;
    std::vector<uint8_t> outgoing, last;
    std::array<uint8_t, 4096> scratch;
};

TcpConnection::TcpConnection() : impl(std::make_shared<Impl>()) {}

void TcpConnection::Open(const std::string& host, int32_t port, int32_t receiveBufferSize, Done resolved,
                         Done connected) {
    asio::post(IoThread(), [=, at = impl] { at->Open(host, port, receiveBufferSize, resolved, connected); });
}

bool TcpConnection::IsConnected() const { return impl && impl->isConnected; }

void TcpConnection::Receive(std::shared_ptr<uint8_t> to, int32_t length, Received done) {
    asio::post(IoThread(), [=, at = impl] { at->Receive(to, length, done); });
}

void TcpConnection::Send(std::vector<uint8_t> bytes, Done done) {
    asio::post(IoThread(), [at = impl, bytes = std::move(bytes), done = std::move(done)]() mutable {
        at->Send(std::move(bytes), std::move(done));
    });
}

void TcpConnection::Finish(std::vector<uint8_t> last) {
    // With impl gone, IsConnected is false at once, and the Close in the destructor finds nothing
    // that it could cut short.
    auto at = std::exchange(impl, nullptr);
    at->isGivenUp = true;
    // The weak pointer keeps the timer from prolonging the connection: only one that still hangs
    // after 10 seconds is closed by force.
    Kestrel::SdkScheduler::Delay(  // a restart must not drop it
        [still = std::weak_ptr(at)] {
            if (auto slow = still.lock()) asio::post(IoThread(), [slow] { slow->Close(); });
        },
        FinishSeconds);
    // This runs behind a Send that was posted earlier, so isSending already tells of it.
    asio::post(IoThread(), [at, last = std::move(last)]() mutable { at->Finish(std::move(last)); });
}

// A second call, or one after Finish, finds impl null and does nothing.
void TcpConnection::Close() {
    auto at = std::exchange(impl, nullptr);
    if (!at) return;
    at->isGivenUp = true;
    asio::post(IoThread(), [at] { at->Close(); });
}
