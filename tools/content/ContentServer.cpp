/*
 * Answers HTTP calls from a release's folder, the kept reports and a query text made on the spot.
 * Answer runs on the connections' threads; it has Find look up the content and turns the result
 * into a status and a body.
 */
#include "content/ContentServer.h"

#include <nlohmann/json.hpp>
#include <stdexcept>

#include "base/Files.h"
#include "base/Paths.h"

namespace content {

// Runs while the first member is set, so a folder that fails here throws before the server, the
// last member, exists.
static std::filesystem::path Checked(std::filesystem::path folder) {
    if (!base::ReadFile(folder / "version.txt"))
        throw std::runtime_error(folder.string() + " has no version.txt");
    return folder;
}

ContentServer::ContentServer(std::filesystem::path f, std::filesystem::path r, int port, OnAnswer a)
    : folder(Checked(std::move(f))),
      reports(std::move(r)),
      gamePort(port),
      onAnswer(std::move(a)),
      server([this](const HttpCall& call, HttpServer::Connection& connection) {
          return Answer(call, connection);
      }) {}

bool ContentServer::Answer(const HttpCall& call, HttpServer::Connection& connection) const {
    const std::optional<std::string> content = Find(call);
    // An empty text is still found and gives 200 with no body; only a missing one gives 404.
    const int status = content ? 200 : 404;
    const std::string body = content.value_or("");
    const bool isSent = connection.Send(HttpServer::Head(status, body.size()) + body);
    if (onAnswer) onAnswer(call.method, call.target, status);
    // False makes the HTTP server leave its loop for this connection.
    return isSent;
}

std::string ContentServer::Query() const {
    // Read anew for each query, so a changed version is told without a restart.
    const std::string version = base::ReadFile(folder / "version.txt").value_or("");
    return nlohmann::json{
        {"param_list", {{"update_url", Url()}, {"report_url", Url() + "/report"}, {"game_port", gamePort}}},
        {"version_info", {{"assets_info", {{"version", version}}}}}}
        .dump();
}

std::optional<std::string> ContentServer::Find(const HttpCall& call) const {
    // "/a/b?x=1" has its '?' at 4, so three characters from 1 give "a/b". Without a '?' the count
    // is huge and substr takes all the rest.
    std::string name = call.target.substr(1, call.target.find('?') - 1);
    if (call.method == "POST") {
        if (name == "profile/report" && !reports.Keep(call)) return std::nullopt;
        return "";  // the other reports are for nobody here
    }
    if (name == "query") return Query();
    if (name.starts_with("json/")) return reports.Find(name.substr(5));
    // Clients that profile ask for scripts with readable names, which all of these have.
    if (name.starts_with("lzmas/profile/")) name.erase(6, 8);
    const auto file = base::ResolveInside(folder, name);
    return file ? base::ReadFile(*file) : std::nullopt;
}

}  // namespace content
