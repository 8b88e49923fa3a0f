/*
 * Reads HTTP calls from accepted connections with Beast and gives each to one answer function,
 * which sends the response itself. A connection is served until a read fails, the answer is false
 * or the client doesn't keep it alive.
 */
#include "content/HttpServer.h"

#include <algorithm>
#include <boost/asio/ip/tcp.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/http.hpp>
#include <cctype>

namespace content {

namespace asio = boost::asio;
namespace http = boost::beast::http;
using asio::ip::tcp;

static HttpCall CallOf(const http::request<http::string_body>& request) {
    HttpCall call{std::string(request.method_string()), std::string(request.target()), request.body(), {}};
    for (const auto& field : request) {
        std::string name(field.name_string());
        std::ranges::transform(name, name.begin(), [](unsigned char c) { return char(std::tolower(c)); });
        // Keyed by the lower-case name, so a header that comes twice keeps its last value.
        call.headers[name] = std::string(field.value());
    }
    return call;
}

struct HttpServer::Impl {
    void Serve(Connection& connection) {
        boost::system::error_code error;
        tcp::socket socket(io, tcp::v4(), connection.socket);
        // Outlives the single call, because a read may already take in the start of the next one.
        // The parser holds one message and is new each round.
        boost::beast::flat_buffer buffer;
        for (;;) {
            http::request_parser<http::string_body> parser;
            // Raises Beast's default limit of 1 MiB for a request to 1 GiB.
            parser.body_limit(1u << 30);
            http::read(socket, buffer, parser, error);
            if (error || !answer(CallOf(parser.get()), connection) || !parser.keep_alive()) break;
        }
        // Gives the socket back unclosed; otherwise the destructor would close what the connection
        // still holds.
        socket.release(error);
    }

    const Answer answer;
    asio::io_context io;
    // After the members its connections use, so they exist before it starts and outlast it.
    Listener listener{[this](Connection& connection) { Serve(connection); }};
};

HttpServer::HttpServer(Answer answer) : impl(new Impl{.answer = std::move(answer)}) {}
HttpServer::~HttpServer() = default;

std::string HttpServer::Url() const { return "http://127.0.0.1:" + std::to_string(impl->listener.Port()); }

// Ends with the blank line, so the caller appends exactly bodySize bytes of body.
std::string HttpServer::Head(int status, size_t bodySize, const std::map<std::string, std::string>& headers) {
    std::string head = "HTTP/1.1 " + std::to_string(status) + ' ' +
                       std::string(http::obsolete_reason(http::int_to_status(unsigned(status)))) +
                       "\r\nContent-Length: " + std::to_string(bodySize) + "\r\n";
    for (const auto& [name, value] : headers) head += name + ": " + value + "\r\n";
    return head + "\r\n";
}

}  // namespace content
