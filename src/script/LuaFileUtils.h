// Source of script files: searches folders. The reader of script packs derives from it.
#pragma once

#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// The bytes of one script inside a buffer that `owner` keeps alive until the chunk is compiled.
struct ScriptBytes {
    std::shared_ptr<const void> owner;
    std::string_view bytes;
};

class LuaFileUtils {
public:
    static LuaFileUtils* instance;  // the source in use, null after its Dispose

    LuaFileUtils();
    virtual ~LuaFileUtils();

    virtual void Dispose();
    virtual void UnloadTextAssets() {}
    virtual std::optional<ScriptBytes> ReadFile(const std::string& fileName);
    virtual void OnBrokenFile(const std::string& /*fileName*/) {}          // what it read is no script
    virtual std::string FindFileError(const std::string& fileName) const;  // the places searched

    void AddSearchPath(std::filesystem::path folder);

private:
    std::vector<std::filesystem::path> searchPaths;
};
