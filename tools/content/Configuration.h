// The tables that a client reads first of all: the initial configuration.
#pragma once

#include <algorithm>
#include <array>
#include <string>
#include <utility>
#include <vector>

#include "content/Materials.h"
#include "content/StringTable.h"

namespace content {

struct Archive {
    std::string name, md5;
    int64_t size = 0, assetCount = 0;
    std::vector<std::string> dependencies;
};
struct ScriptPack {
    std::string name, md5;
    int64_t size = 0, scriptCount = 0, decompressedSize = 0;
};
struct ResourcePack {
    std::string name, md5;
    int64_t size = 0;
    std::vector<std::string> archives;
};
struct AssetPlace {
    std::string guid, archive, asset;
};

// What clients fetch ahead of time, by the role level that needs it; -1 is every profession, every sex.
struct AheadArchive {
    std::string archive;
    int32_t level = 0;
};
struct AheadAsset {
    enum class Kind { Unknown, Texture, Mesh, SceneObject, AnimClip, SpriteAtlas };
    std::string archive, asset;
    int32_t level = 0;
    Kind kind = Kind::Unknown;
    int32_t profession = -1, sex = -1;
};
template <class T>
struct Ahead {
    std::vector<T> all, lowMemory;
};

// A combined atlas and the sprites copied into it.
struct AliasAtlas {
    struct Sprite {
        std::string archive, name, copy;
    };
    std::string name, archive;
    std::vector<Sprite> sprites;
};

// The walk grid of a scene, one cell type a byte; 0 can't be walked.
struct SceneGrid {
    int32_t sceneId = 0;
    int32_t width = 0, height = 0;
    Bytes cells;

    int64_t WalkableCells() const {
        return std::ranges::count_if(cells, [](uint8_t cell) { return cell != 0; });
    }
};

Bytes WriteGrids(const std::vector<SceneGrid>& grids);

class Configuration {
public:
    using Names = std::vector<std::pair<std::string, std::string>>;  // the client's, the scripts'

    StringTable strings;
    std::vector<Archive> archives;
    std::vector<ScriptPack> scriptPacks;
    std::vector<ResourcePack> packs, uiLodPacks;
    std::vector<AssetPlace> assets;
    std::array<Ahead<AheadArchive>, 2> aheadArchives;  // two choices of the scripts
    std::array<Ahead<AheadAsset>, 2> aheadAssets;
    Names scriptNames, profilingScriptNames;
    std::vector<AliasAtlas> aliasAtlases;
    Materials materials{strings};
    std::vector<SceneGrid> grids;

    Configuration() = default;
    Configuration(const Configuration&) = delete;

    Bytes Write();  // the payload of its pack
};

}  // namespace content
