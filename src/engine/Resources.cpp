#include "engine/Resources.h"

#include <filesystem>
#include <fstream>
#include <nlohmann/json.hpp>

#include "engine/AuthoredData.h"
#include "engine/Engine.h"

namespace engine {

std::optional<std::string> Resources::ReadPackaged(const std::string& relativePath) {
    std::ifstream file(Current().folders.packaged / relativePath, std::ios::binary);
    if (!file) return std::nullopt;
    return std::string(std::istreambuf_iterator<char>(file), {});
}

Ref<Object> Resources::Load(const std::string& name) {
    if (Ref<Object>& known = loaded[name]) return known;
    Ref<Object> object;
    Guarded([&] {
        auto text = ReadPackaged("resources/" + name + ".json");
        if (!text) throw std::runtime_error("no packaged resource " + name);
        nlohmann::json data = nlohmann::json::parse(*text);
        if (data.contains("type"))
            object = ReadAsset(data, ResolvePackaged);
        else
            object = ReadTree(data, ResolvePackaged, true);
    });
    return loaded[name] = object;
}

}  // namespace engine
