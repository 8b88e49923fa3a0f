#include "support/SampleClient.h"

#include "app/DeveloperTools.h"
#include "content/SourceFolder.h"
#include "root/LuaBinder.h"

namespace test {

namespace fs = std::filesystem;

SampleClient::SampleClient(const fs::path& overlay) {
    constexpr auto Over = fs::copy_options::recursive | fs::copy_options::overwrite_existing;
    fs::copy("sample/packaged", folder.path / "packaged", Over);
    const fs::path source = folder.path / "content";
    fs::copy("sample/content", source, Over);
    if (!overlay.empty()) fs::copy(overlay, source, Over);

    content::Release release("v1");
    content::AddFolder(release, source);
    for (const auto& [path, bytes] : release.Files())
        server.On("/content/" + path, {.body = std::string(bytes.begin(), bytes.end())});
    server.On("/query", {.body = R"({"param_list": {"update_url": ")" + server.Url("/content") +
                                 R"(", "report_url": ")" + server.Url("/report") + R"(", "game_port": )" +
                                 std::to_string(game.Port()) +
                                 R"(}, "version_info": {"assets_info": {"version": "v1_"}}})"});
    server.On("/report", {});
    LuaBinder::hostLibraries = {BindDeveloperTools};
    client.emplace(engine, R"({"type": "WebGLPlatSetting", "platType": 2, "isDebug": true, "queryUrl": ")" +
                               server.Url("/query") + "\"}");
}

}  // namespace test
