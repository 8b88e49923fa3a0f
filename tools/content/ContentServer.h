// Serves the folder of a release to clients on this machine, with the query's answer that leads them to it.
#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <string>

#include "content/HttpServer.h"
#include "content/Reports.h"

namespace content {

class ContentServer {
public:
    // Called on the connections' threads.
    using OnAnswer = std::function<void(const std::string& method, const std::string& target, int status)>;

    // Serves until its end; throws for a folder without a release. The query's answer tells scripts the port
    // of the game server. Reports of the profiles are kept in their own folder.
    ContentServer(std::filesystem::path folder, std::filesystem::path reports, int gamePort,
                  OnAnswer onAnswer = {});

    std::string Url() const { return server.Url(); }  // of the folder; with "/query" the query's address

private:
    bool Answer(const HttpCall& call, HttpServer::Connection& connection) const;
    std::string Query() const;
    std::optional<std::string> Find(const HttpCall& call) const;

    const std::filesystem::path folder;
    const Reports reports;
    const int gamePort;
    const OnAnswer onAnswer;
    HttpServer server;  // last: it answers from the others
};

}  // namespace content
