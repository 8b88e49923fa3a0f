/*
 * Builds a release in memory from the scripts, packs and archives in its fields and serves it
 * together with the query's answer. The constructor fills in the least that a client asks for and
 * publishes it once. A test that changes the fields later has to call Publish again, since the
 * served files and the answer are copies made at that moment.
 */
#include "support/UpdateServer.h"

#include <stdexcept>

#include "content/ArchiveWriter.h"
#include "content/Release.h"
#include "support/Packs.h"

namespace test {

UpdateServer::UpdateServer(const std::string& startupScript) {
    AddScript("login", "startup", startupScript);
    AddScript("login", "login_strpool", "");
    AddScript("xinshou", "xinshou_strpool", "");
    AddScript("misc", "game_strpool", "");
    // Entered without scripts, so that Publish still makes a pack for each of them.
    scripts["gamecfg"] = scripts["game"] = {};
    answer = {{"param_list", {{"update_url", Url("/game/")}, {"report_url", Url("/step")}}},
              {"version_info", {{"assets_info", {{"version", ""}}}}}};
    On("/step", {});
    Publish();
}

void UpdateServer::AddScript(const std::string& pack, const std::string& name, const std::string& text) {
    scripts[pack].push_back({name, BytesOf(text)});
}

static content::Bytes BaseSettings() {
    return content::ArchiveWriter("misc/bundle")
        .AddAuthored("baseressetting.asset", R"({"type": "QelEngine.WebGL.WebGLBaseResSetting"})")
        .AddAuthored("optimizeshaderkeywordasset.asset", R"({"type": "OptimizeShaderKeywordAsset"})")
        .AddAuthored("qualityconfig.asset", R"({"type": "Kestrel.QualityConfig"})")
        .Write();
}

void UpdateServer::Publish(const std::string& folder) {
    // The first call gives "v1", and the answer then names it as "v1_".
    const std::string name = "v" + std::to_string(++version);
    content::Release release(name);
    release.AddArchive("misc/bundle", BaseSettings());
    // Runs before the packs are added, so the archives it brings can be named in firstArchives.
    if (addContent) addContent(release);
    release.AddPack("lzmas/initres_brotli", firstArchives);
    for (const auto& [pack, content] : scripts) release.AddScripts("lzmas/lua_" + pack + "_brotli", content);
    for (const auto& [pack, archives] : packs) {
        // The archives of a pack are added to the release before the pack that lists them.
        for (const std::string& archive : archives)
            release.AddArchive(archive, content::ArchiveWriter(archive).Write());
        release.AddPack("lzmas/" + pack + "_brotli", archives);
    }
    files = release.Files();
    for (const auto& [path, bytes] : files)
        On(folder + "/" + path, {.body = std::string(bytes.begin(), bytes.end())});
    // Set before the answer is turned into text, or the query would still name the previous
    // version.
    answer["version_info"]["assets_info"]["version"] = name + "_";
    On("/query", {.body = answer.dump()});
}

std::string UpdateServer::PathOf(const std::string& pack, const std::string& folder) const {
    // The part after the name keeps "lua_game" from matching "lua_gamecfg". Only the files of the
    // last release are searched, whichever folder is given.
    for (const auto& [path, bytes] : files)
        if (path.starts_with("lzmas/" + pack + "_brotli_")) return folder + "/" + path;
    throw std::invalid_argument("no pack " + pack);
}

}  // namespace test
