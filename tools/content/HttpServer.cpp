#include "content/HttpServer.h"

#include <sys/socket.h>

#include <algorithm>
#include <atomic>
#include <boost/asio/ip/tcp.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/http.hpp>
#include <cctype>
#include <cerrno>
#include <list>
#include <thread>

namespace content {

namespace asio = boost::asio;
namespace http = boost::beast::http;
using asio::ip::tcp;

static HttpCall CallOf(const http::request<http::string_body>& request) {
    HttpCall call{std::string(request.method_string()), std::string(request.target()), request.body(), {}};
    for (const auto& field : request) {
        std::string name(field.name_string());
        std::ranges::transform(name, name.begin(), [](unsigned char c) { return char(std::tolower(c)); });
        call.headers[name] = std::string(field.value());
    }
    return call;
}

struct HttpServer::Impl {
    struct Client {
        explicit Client(tcp::socket&& accepted) : socket(std::move(accepted)) {}
        tcp::socket socket;
        std::thread thread;
        std::atomic<bool> isOver = false;
    };

    explicit Impl(Answer a) : answer(std::move(a)), acceptor(io, {asio::ip::address_v4::loopback(), 0}) {
        thread = std::thread([this] { Accept(); });
    }
    ~Impl() {
        shutdown(acceptor.native_handle(), SHUT_RDWR);  // ends the blocking calls
        thread.join();
        for (Client& client : clients) shutdown(client.socket.native_handle(), SHUT_RDWR);
        for (Client& client : clients) client.thread.join();
    }

    void Accept() {
        boost::system::error_code error;
        for (;;) {
            tcp::socket socket = acceptor.accept(error);
            if (error) return;
            clients.remove_if([](Client& client) {
                if (!client.isOver) return false;
                client.thread.join();
                return true;
            });
            Client& client = clients.emplace_back(std::move(socket));
            client.thread = std::thread([this, &client] {
                Serve(client.socket);
                shutdown(client.socket.native_handle(), SHUT_RDWR);
                client.isOver = true;
            });
        }
    }

    void Serve(tcp::socket& socket) {
        Connection connection(socket.native_handle());
        boost::system::error_code error;
        boost::beast::flat_buffer buffer;
        for (;;) {
            http::request_parser<http::string_body> parser;
            parser.body_limit(1u << 30);
            http::read(socket, buffer, parser, error);
            if (error || !answer(CallOf(parser.get()), connection) || !parser.keep_alive()) return;
        }
    }

    const Answer answer;
    asio::io_context io;
    tcp::acceptor acceptor;
    std::thread thread;
    std::list<Client> clients;  // the accepting thread's while it runs
};

bool HttpServer::Connection::Send(std::string_view bytes) {
    while (!bytes.empty()) {
        const ssize_t sent = send(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        if (sent < 0 && errno == EINTR) continue;
        if (sent <= 0) return false;
        bytes.remove_prefix(size_t(sent));
    }
    return true;
}

bool HttpServer::Connection::IsOpen() const {
    char byte;
    const ssize_t got = recv(socket, &byte, 1, MSG_PEEK | MSG_DONTWAIT);
    return got > 0 || (got < 0 && (errno == EAGAIN || errno == EWOULDBLOCK));
}

HttpServer::HttpServer(Answer answer) : impl(std::make_unique<Impl>(std::move(answer))) {}
HttpServer::~HttpServer() = default;

std::string HttpServer::Url() const {
    return "http://127.0.0.1:" + std::to_string(impl->acceptor.local_endpoint().port());
}

std::string HttpServer::Head(int status, size_t bodySize, const std::map<std::string, std::string>& headers) {
    std::string head = "HTTP/1.1 " + std::to_string(status) + ' ' +
                       std::string(http::obsolete_reason(http::int_to_status(unsigned(status)))) +
                       "\r\nContent-Length: " + std::to_string(bodySize) + "\r\n";
    for (const auto& [name, value] : headers) head += name + ": " + value + "\r\n";
    return head + "\r\n";
}

}  // namespace content
