// Serves the folder of a release to clients on this machine, with the query's answer that leads them to it.
#pragma once

#include <utility>  // awaitable.hpp misses it

#include <boost/asio/awaitable.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>

namespace content {

class ContentServer {
public:
    // On a free port; throws for a folder without a release.
    explicit ContentServer(std::filesystem::path folder);

    std::string Url() const;  // of the folder; with "/query" the query's address
    void Run();               // until the end
    void End();               // from any thread

    std::function<void(const std::string& method, const std::string& target, int status)> onAnswer;

private:
    using Socket = boost::asio::ip::tcp::socket;

    boost::asio::awaitable<void> Accept();
    boost::asio::awaitable<void> Serve(Socket socket);
    std::string Query() const;
    std::optional<std::string> Find(const std::string& target) const;

    const std::filesystem::path folder;
    boost::asio::io_context io;
    boost::asio::ip::tcp::acceptor acceptor;
};

}  // namespace content
