// An archive of authored assets, listed by their names in it.
#pragma once

#include <string>
#include <vector>

#include "content/ArchiveWriter.h"
#include "content/Release.h"

namespace test {

struct Authored {
    std::string name, json;
};

inline void AddAuthoredArchive(content::Release& release, const std::string& name,
                               const std::vector<Authored>& assets) {
    content::ArchiveWriter writer(name);
    std::vector<content::Release::Asset> listed;
    for (const Authored& asset : assets) {
        writer.AddAuthored(asset.name, asset.json);
        listed.push_back({asset.name, name + "/" + asset.name});
    }
    release.AddArchive(name, writer.Write(), listed);
}

}  // namespace test
