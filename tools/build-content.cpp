// Turns a folder of scripts, texts, pictures and object templates into the folder of an update server.
#include <fmt/format.h>

#include "content/SourceFolder.h"
#include "core/MD5.h"

// From what clients will read, so that any change of it, also by these tools, makes a new version.
static std::string VersionOf(const std::filesystem::path& source) {
    content::Release release("0");
    content::AddFolder(release, source);
    std::string all;
    for (const auto& [name, bytes] : release.Files())
        all += name + MD52::GetMD5({bytes.begin(), bytes.end()});
    return MD52::GetMD5(all).substr(0, 8);
}

int main(int count, char** arguments) {
    if (count != 3) {
        fmt::print(stderr, "usage: build-content SOURCE_DIR OUT_DIR\n");
        return 2;
    }
    try {
        const std::string version = VersionOf(arguments[1]);
        content::Release release(version);
        content::AddFolder(release, arguments[1]);
        release.WriteTo(arguments[2]);
        fmt::print("Content {} is in {}\n", version, arguments[2]);
    } catch (const std::exception& e) {
        fmt::print(stderr, "{}\n", e.what());
        return 1;
    }
}
