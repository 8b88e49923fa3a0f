/*
 * Reads packaged texts through the engine and answers questions about presence from folder
 * listings. Each folder is listed on its first request and kept from then on, even when the
 * listing is empty.
 */
#include "core/ApkAssets.h"

#include <filesystem>
#include <map>

#include "base/Paths.h"
#include "engine/Engine.h"
#include "engine/Resources.h"

std::string ApkAssets::ReadAllText(const std::string& filePath) {
    std::string text = engine::Resources::ReadPackaged(filePath).value_or("");
    for (char& c : text)
        if (static_cast<unsigned char>(c) > 127) c = '?';
    return text;
}

bool ApkAssets::Existed(const std::string& filePath) {
    const size_t slash = filePath.rfind('/');
    const std::string dir = slash == filePath.npos ? "" : filePath.substr(0, slash);
    return GetFilesInDir(dir).contains(filePath.substr(slash + 1));  // npos + 1 is 0
}

static std::set<std::string> List(const std::string& dir) {
    const auto& packaged = engine::Current().folders.packaged;
    const auto folder = dir.empty() ? packaged : base::ResolveInside(packaged, dir);
    std::set<std::string> names;
    // With an error code, a folder that can't be opened gives an empty set, not an exception.
    std::error_code problem;
    if (folder)
        for (const auto& entry : std::filesystem::directory_iterator(*folder, problem))
            names.insert(entry.path().filename());
    return names;
}

// Callers may keep the reference: adding other folders to a map doesn't move its entries.
const std::set<std::string>& ApkAssets::GetFilesInDir(const std::string& dir) {
    static std::map<std::string, std::set<std::string>> folderLookup;
    auto known = folderLookup.find(dir);
    return known != folderLookup.end() ? known->second : folderLookup[dir] = List(dir);
}
