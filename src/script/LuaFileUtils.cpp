/*
 * Reads scripts from folders in the order they were added, so the first folder that has a file
 * wins. The constructor makes the newest object the shared instance.
 */
#include "script/LuaFileUtils.h"

#include "base/Files.h"

LuaFileUtils* LuaFileUtils::instance = nullptr;

LuaFileUtils::LuaFileUtils() { instance = this; }
// A derived part is already destroyed here, so its own Dispose is not reached.
LuaFileUtils::~LuaFileUtils() { LuaFileUtils::Dispose(); }

void LuaFileUtils::Dispose() {
    // A newer source may have taken over instance, and disposing of an older one must not clear
    // it.
    if (instance == this) instance = nullptr;
    searchPaths.clear();
}

void LuaFileUtils::AddSearchPath(std::filesystem::path folder) { searchPaths.push_back(std::move(folder)); }

static std::string WithExtension(const std::string& fileName) {
    return fileName.ends_with(".lua") ? fileName : fileName + ".lua";
}

std::optional<ScriptBytes> LuaFileUtils::ReadFile(const std::string& fileName) {
    for (const auto& folder : searchPaths)
        if (auto content = base::ReadFile(folder / WithExtension(fileName))) {
            // The text moves into shared storage before the view is taken, so the view points into
            // what owner keeps.
            auto text = std::make_shared<std::string>(std::move(*content));
            return ScriptBytes{text, *text};
        }
    return std::nullopt;
}

std::string LuaFileUtils::FindFileError(const std::string& fileName) const {
    std::string places;
    for (const auto& folder : searchPaths)
        places += "\n\tno file '" + (folder / WithExtension(fileName)).string() + "'";
    return places;
}
