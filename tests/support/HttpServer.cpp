#include "support/HttpServer.h"

#include <stdlib.h>
#include <sys/socket.h>

#include <algorithm>
#include <atomic>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/write.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/http.hpp>
#include <condition_variable>
#include <deque>
#include <list>
#include <mutex>
#include <thread>

namespace test {

namespace asio = boost::asio;
namespace http = boost::beast::http;
using asio::ip::tcp;

static std::mutex lock;                      // of everything the threads of all servers share
static std::map<int, const void*> withheld;  // sockets with a reply outstanding, and their servers

// The client's end may have gone meanwhile.
static bool IsOpen(int socket) {
    char byte;
    ssize_t got = recv(socket, &byte, 1, MSG_PEEK | MSG_DONTWAIT);
    return got > 0 || (got < 0 && (errno == EAGAIN || errno == EWOULDBLOCK));
}

struct HttpServer::Impl {
    struct Connection {
        explicit Connection(tcp::socket&& accepted) : socket(std::move(accepted)) {}
        tcp::socket socket;
        std::thread thread;
        std::atomic<bool> isOver = false;
    };

    Impl() : acceptor(io, {asio::ip::address_v4::loopback(), 0}), port(acceptor.local_endpoint().port()) {
        setenv("no_proxy", "127.0.0.1", 1);  // whatever the machine says
        thread = std::thread([this] { Accept(); });
    }
    ~Impl() {
        {
            std::lock_guard guard(lock);
            stopping = true;
        }
        released.notify_all();
        shutdown(acceptor.native_handle(), SHUT_RDWR);  // ends the blocking calls
        thread.join();
        for (Connection& connection : connections) shutdown(connection.socket.native_handle(), SHUT_RDWR);
        for (Connection& connection : connections) connection.thread.join();
    }

    void Accept() {
        boost::system::error_code error;
        for (;;) {
            tcp::socket socket = acceptor.accept(error);
            if (error) return;
            connections.remove_if([](Connection& connection) {
                if (!connection.isOver) return false;
                connection.thread.join();
                return true;
            });
            Connection& connection = connections.emplace_back(std::move(socket));
            connection.thread = std::thread([this, &connection] {
                Serve(connection.socket);
                shutdown(connection.socket.native_handle(), SHUT_RDWR);
                connection.isOver = true;
            });
        }
    }

    void Serve(tcp::socket& socket) {
        boost::system::error_code error;
        boost::beast::flat_buffer buffer;
        for (;;) {
            http::request_parser<http::string_body> parser;
            parser.body_limit(1u << 30);
            http::read(socket, buffer, parser, error);
            if (error || !Answer(socket, parser.get())) return;
        }
    }

    // False when the connection ends with it.
    bool Answer(tcp::socket& socket, const http::request<http::string_body>& request) {
        HttpReply reply = Note(request);
        if (!reply.raw.empty()) {
            Send(socket, reply.raw);
            return false;
        }
        std::string head = "HTTP/1.1 " + std::to_string(reply.status) +
                           " Scripted\r\nContent-Length: " + std::to_string(reply.body.size()) + "\r\n";
        for (const auto& [name, value] : reply.headers) head += name + ": " + value + "\r\n";
        std::string text = head + "\r\n" + reply.body;
        size_t start = text.size() - reply.body.size(), sent = 0;
        if (reply.withholdAfter) {
            sent = *reply.withholdAfter ? std::min(start + *reply.withholdAfter, text.size()) : 0;
            if (!Send(socket, text.substr(0, sent)) || !Withhold(socket.native_handle())) return false;
        }
        size_t end = reply.cutAfter ? std::min(start + *reply.cutAfter, text.size()) : text.size();
        return Send(socket, text.substr(sent, end - std::min(sent, end))) && !reply.cutAfter;
    }

    HttpReply Note(const http::request<http::string_body>& request) {
        HttpCall call{
            std::string(request.method_string()), std::string(request.target()), request.body(), {}};
        for (const auto& field : request) {
            std::string name(field.name_string());
            std::transform(name.begin(), name.end(), name.begin(),
                           [](unsigned char c) { return std::tolower(c); });
            call.headers[name] = std::string(field.value());
        }
        std::lock_guard guard(lock);
        calls.push_back(call);
        auto found = replies.find(call.target.substr(0, call.target.find('?')));
        if (found == replies.end()) return {.status = 404, .body = "nothing here"};
        HttpReply reply = found->second.front();
        if (found->second.size() > 1) found->second.pop_front();
        return reply;
    }

    bool Withhold(int socket) {
        std::unique_lock guard(lock);
        withheld[socket] = this;
        released.wait(guard, [&] { return stopping || !withheld.contains(socket); });
        withheld.erase(socket);
        return !stopping;
    }

    static bool Send(tcp::socket& socket, const std::string& text) {
        boost::system::error_code error;
        asio::write(socket, asio::buffer(text), error);
        return !error;
    }

    asio::io_context io;
    tcp::acceptor acceptor;
    const uint16_t port;
    std::thread thread;
    std::list<Connection> connections;  // the accepting thread's while it runs
    std::condition_variable released;
    bool stopping = false;
    std::map<std::string, std::deque<HttpReply>> replies;
    std::vector<HttpCall> calls;
};

HttpServer::HttpServer() : impl(std::make_unique<Impl>()) {}
HttpServer::~HttpServer() = default;

std::string HttpServer::Url(const std::string& path) const {
    return "http://127.0.0.1:" + std::to_string(impl->port) + path;
}

void HttpServer::OnEach(const std::string& path, std::vector<HttpReply> replies) {
    std::lock_guard guard(lock);
    impl->replies[path] = {replies.begin(), replies.end()};
}

void HttpServer::Release() {
    std::lock_guard guard(lock);
    std::erase_if(withheld, [&](const auto& entry) { return entry.second == impl.get(); });
    impl->released.notify_all();
}

std::vector<HttpCall> HttpServer::Calls() const {
    std::lock_guard guard(lock);
    return impl->calls;
}

size_t HttpServer::CountCalls(const std::string& path) const {
    auto calls = Calls();
    return size_t(std::count_if(calls.begin(), calls.end(), [&](const HttpCall& call) {
        return call.target.substr(0, call.target.find('?')) == path;
    }));
}

void HttpServer::ForgetCalls() {
    std::lock_guard guard(lock);
    impl->calls.clear();
}

size_t HttpServer::Withheld() {
    std::lock_guard guard(lock);
    return size_t(std::count_if(withheld.begin(), withheld.end(),
                                [](const auto& entry) { return IsOpen(entry.first); }));
}

}  // namespace test
