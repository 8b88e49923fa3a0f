#include "content/ContentServer.h"

#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/http.hpp>
#include <nlohmann/json.hpp>
#include <stdexcept>

#include "base/Files.h"
#include "base/Paths.h"

namespace content {

namespace asio = boost::asio;
namespace http = boost::beast::http;

ContentServer::ContentServer(std::filesystem::path f)
    : folder(std::move(f)), acceptor(io, {asio::ip::address_v4::loopback(), 0}) {
    if (!base::ReadFile(folder / "version.txt"))
        throw std::runtime_error(folder.string() + " has no version.txt");
    asio::co_spawn(io, Accept(), asio::detached);
}

std::string ContentServer::Url() const {
    return "http://127.0.0.1:" + std::to_string(acceptor.local_endpoint().port());
}
void ContentServer::Run() { io.run(); }
void ContentServer::End() { io.stop(); }

asio::awaitable<void> ContentServer::Accept() {
    for (;;) {
        Socket socket = co_await acceptor.async_accept(asio::use_awaitable);
        asio::co_spawn(io, Serve(std::move(socket)), asio::detached);
    }
}

// Ends by the exception of a connection that the client has closed.
asio::awaitable<void> ContentServer::Serve(Socket socket) {
    boost::beast::flat_buffer buffer;
    for (bool isOpen = true; isOpen;) {
        http::request<http::string_body> request;
        co_await http::async_read(socket, buffer, request, asio::use_awaitable);
        const std::string target(request.target());
        // What is posted are reports, which nobody reads here.
        auto content = request.method() == http::verb::post ? std::string() : Find(target);
        http::response<http::string_body> response(content ? http::status::ok : http::status::not_found,
                                                   request.version());
        response.keep_alive(isOpen = request.keep_alive());
        response.body() = std::move(content).value_or("");
        response.prepare_payload();
        co_await http::async_write(socket, response, asio::use_awaitable);
        if (onAnswer) onAnswer(std::string(request.method_string()), target, int(response.result_int()));
    }
}

std::string ContentServer::Query() const {
    const std::string version = base::ReadFile(folder / "version.txt").value_or("");
    return nlohmann::json{{"param_list", {{"update_url", Url()}, {"report_url", Url() + "/report"}}},
                          {"version_info", {{"assets_info", {{"version", version}}}}}}
        .dump();
}

std::optional<std::string> ContentServer::Find(const std::string& target) const {
    const std::string name = target.substr(1, target.find('?') - 1);
    if (name == "query") return Query();
    const auto file = base::ResolveInside(folder, name);
    return file ? base::ReadFile(*file) : std::nullopt;
}

}  // namespace content
