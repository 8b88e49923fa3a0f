#include "content/ContentServer.h"

#include <nlohmann/json.hpp>
#include <stdexcept>

#include "base/Files.h"
#include "base/Paths.h"

namespace content {

static std::filesystem::path Checked(std::filesystem::path folder) {
    if (!base::ReadFile(folder / "version.txt"))
        throw std::runtime_error(folder.string() + " has no version.txt");
    return folder;
}

ContentServer::ContentServer(std::filesystem::path f, int port, OnAnswer a)
    : folder(Checked(std::move(f))),
      gamePort(port),
      onAnswer(std::move(a)),
      server([this](const HttpCall& call, HttpServer::Connection& connection) {
          return Answer(call, connection);
      }) {}

bool ContentServer::Answer(const HttpCall& call, HttpServer::Connection& connection) const {
    const std::optional<std::string> content = Find(call);
    const int status = content ? 200 : 404;
    const std::string body = content.value_or("");
    const bool isSent = connection.Send(HttpServer::Head(status, body.size()) + body);
    if (onAnswer) onAnswer(call.method, call.target, status);
    return isSent;
}

std::string ContentServer::Query() const {
    const std::string version = base::ReadFile(folder / "version.txt").value_or("");
    return nlohmann::json{
        {"param_list", {{"update_url", Url()}, {"report_url", Url() + "/report"}, {"game_port", gamePort}}},
        {"version_info", {{"assets_info", {{"version", version}}}}}}
        .dump();
}

std::optional<std::string> ContentServer::Find(const HttpCall& call) const {
    if (call.method == "POST") return "";  // reports, which nobody reads here
    const std::string name = call.target.substr(1, call.target.find('?') - 1);
    if (name == "query") return Query();
    const auto file = base::ResolveInside(folder, name);
    return file ? base::ReadFile(*file) : std::nullopt;
}

}  // namespace content
