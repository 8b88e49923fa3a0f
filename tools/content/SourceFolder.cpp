#include "content/SourceFolder.h"

#include <algorithm>
#include <cctype>
#include <fstream>
#include <nlohmann/json.hpp>
#include <set>

#include "content/ArchiveWriter.h"

namespace content {

namespace fs = std::filesystem;

namespace {

std::string Read(const fs::path& file) {
    std::ifstream in(file, std::ios::binary);
    std::string content(std::istreambuf_iterator<char>(in), {});
    if (!in) throw std::runtime_error("can't read " + file.string());
    return content;
}

// Sorted, so that equal folders give equal releases. None when there is no such folder.
std::set<fs::path> FilesIn(const fs::path& folder) {
    std::set<fs::path> files;
    if (fs::exists(folder))
        for (const auto& entry : fs::recursive_directory_iterator(folder))
            if (entry.is_regular_file()) files.insert(entry.path());
    return files;
}

std::string ScriptName(const fs::path& file) {
    std::string name = file.stem().string();
    std::ranges::transform(name, name.begin(), [](unsigned char c) { return std::tolower(c); });
    return name;
}

void AddScripts(Release& release, const std::string& pack, const fs::path& folder) {
    std::vector<NamedFile> scripts;
    std::set<std::string> names;
    for (const fs::path& file : FilesIn(folder)) {
        if (file.extension() != ".lua") continue;
        const std::string text = Read(file), name = ScriptName(file);
        if (!names.insert(name).second)
            throw std::runtime_error(file.string() + ": its pack has another script of this name");
        scripts.push_back({name, {text.begin(), text.end()}});
    }
    release.AddScripts("lzmas/lua_" + pack + "_brotli", scripts);
}

std::string AddAsset(ArchiveWriter& archive, const fs::path& file) {
    const std::string content = Read(file), type = file.extension().string();
    const std::string name = type == ".json" ? file.stem().string() : file.filename().string();
    if (type == ".json") {
        if (!nlohmann::json::accept(content)) throw std::runtime_error(file.string() + " is no valid JSON");
        archive.AddAuthored(name, content);
    } else if (type == ".png" || type == ".jpg") {
        archive.AddPicture(name, content);
    } else {
        archive.AddText(name, content);
    }
    return name;
}

// Every folder with files in it is an archive. Gives their names.
std::vector<std::string> AddArchives(Release& release, const fs::path& folder) {
    std::map<std::string, std::vector<fs::path>> archives;
    for (const fs::path& file : FilesIn(folder))
        archives[file.parent_path().lexically_relative(folder).generic_string()].push_back(file);
    std::vector<std::string> names;
    for (const auto& [name, files] : archives) {
        ArchiveWriter archive(name);
        std::vector<Release::Asset> assets;
        for (const fs::path& file : files) {
            const std::string asset = AddAsset(archive, file);
            assets.push_back({asset, name + "/" + asset});
        }
        release.AddArchive(name, archive.Write(), assets);
        names.push_back(name);
    }
    return names;
}

}  // namespace

void AddFolder(Release& release, const fs::path& source) {
    for (const char* pack : {"login", "xinshou", "misc", "gamecfg", "game"})
        AddScripts(release, pack, source / "scripts" / pack);
    if (fs::exists(source / "packs"))
        for (const auto& pack : std::set<fs::path>(fs::directory_iterator(source / "packs"), {}))
            release.AddPack("lzmas/" + pack.filename().string() + "_brotli", AddArchives(release, pack));
    AddArchives(release, source / "archives");
}

}  // namespace content
