// Everything a client needs to start, served on loopback: the query's answer and a release of the content.
#pragma once

#include <functional>
#include <map>
#include <nlohmann/json.hpp>
#include <string>
#include <vector>

#include "content/Packs.h"
#include "content/Release.h"
#include "support/HttpServer.h"

namespace test {

class UpdateServer : public HttpServer {
public:
    explicit UpdateServer(const std::string& startupScript);

    // Serves the release, as the fields tell it now, below a folder. Counts as a new version.
    void Publish(const std::string& folder = "/game");

    void AddScript(const std::string& pack, const std::string& name, const std::string& text);
    // "/game/lzmas/lua_login_brotli_…" for "lua_login"
    std::string PathOf(const std::string& pack, const std::string& folder = "/game") const;

    nlohmann::json answer;                                           // at "/query"
    std::map<std::string, std::vector<content::NamedFile>> scripts;  // by pack: "login", "xinshou", …
    std::map<std::string, std::vector<std::string>> packs;           // of archives without assets
    std::vector<std::string> firstArchives{"misc/bundle"};           // of the pack that is loaded first
    std::function<void(content::Release&)> addContent;               // further archives and tables
    std::map<std::string, content::Bytes> files;                     // of the last release, by their paths

private:
    int version = 0;
};

}  // namespace test
