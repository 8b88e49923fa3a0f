// Reads a scene as people write it, for its pack, its meshes and its walk grid.
#pragma once

#include <map>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <vector>

#include "content/Configuration.h"
#include "content/SceneData.h"

namespace content {

using MaterialIds = std::map<std::string, int32_t>;  // by name

struct SceneSource {
    // Throws for names that aren't there, and for members that no part of a scene has.
    SceneSource(const std::string& name, const nlohmann::json& source, const MaterialIds& materials);

    struct Mesh {
        std::string archive, asset, json;
    };

    Scene scene;
    std::vector<Mesh> meshes;
    SceneGrid grid;
    float cellSize = 1;  // of the grid, in metres
};

}  // namespace content
