/*
 * Sets up the sample game as a player would meet it, but in a temporary folder. The packaged files
 * are copied, the content is built into a release "v1" and written out, and a content server
 * offers it beside the game server. The client comes last, because its settings need the server's
 * address.
 */
#include "support/SampleClient.h"

#include "app/DeveloperTools.h"
#include "content/SourceFolder.h"
#include "render/QualityConfig.h"
#include "root/LuaBinder.h"

namespace test {

namespace fs = std::filesystem;

SampleClient::SampleClient(const nlohmann::json& settings, const fs::path& overlay) {
    constexpr auto Over = fs::copy_options::recursive | fs::copy_options::overwrite_existing;
    fs::copy("sample/packaged", folder.path / "packaged", Over);
    const fs::path source = folder.path / "source";
    fs::copy("sample/content", source, Over);
    // Copied second with overwriting on, so a file of the overlay replaces the sample's file at
    // the same path.
    if (!overlay.empty()) fs::copy(overlay, source, Over);

    content::Release release("v1");
    content::AddFolder(release, source);
    release.WriteTo(folder.path / "content");
    server.emplace(folder.path / "content", folder.path / "reports", game.Port(),
                   [this](const std::string& method, const std::string& target, int) {
                       if (method == "GET") fetched.Add(target);
                   });
    LuaBinder::hostLibraries = {BindDeveloperTools};
    Kestrel::QualityConfig::SetQualityLevel(0);  // stays as the last player has set it
    nlohmann::json record{{"type", "WebGLPlatSetting"},
                          {"platType", 2},
                          {"isDebug", true},
                          {"queryUrl", server->Url() + "/query"},
                          {"reportUrl", server->Url() + "/profile/report"}};
    // Members given by the test override the defaults above, such as isDebug.
    record.update(settings);
    client.emplace(engine, record.dump());
}

}  // namespace test
