// One version of the game's content, as the folder that an update server serves.
#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "content/Configuration.h"
#include "content/Packs.h"
#include "content/SceneData.h"

namespace content {

class Release {
public:
    struct Asset {
        std::string name, guid;
    };

    // A text without "_", "|" and "/". Each version has a new one: clients keep files for ever, by their
    // names.
    explicit Release(std::string version);

    void AddArchive(const std::string& name, Bytes file, const std::vector<Asset>& assets = {});
    // Archives that were added and are to travel together. Each stays there on its own, too.
    void AddPack(const std::string& name, const std::vector<std::string>& archives);
    // With all that its nodes name by GUID, archive or material id to be added by the caller.
    void AddScene(const Scene& scene);
    // Gives the MD5 that the audio setting has to tell.
    std::string AddSound(const std::string& path, const std::string& extension, Bytes file);
    void AddScripts(const std::string& packName, const std::vector<NamedFile>& scripts);

    // Ready files by their paths below the update address.
    std::map<std::string, Bytes> Files();
    void WriteTo(const std::filesystem::path& folder);

    Configuration configuration;  // for the tables that the additions above don't fill

private:
    void ListPack(const std::string& name, Bytes pack, const std::vector<std::string>& members);

    const std::string version;
    std::map<std::string, Bytes> archives, files;
};

}  // namespace content
