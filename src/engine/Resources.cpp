/*
 * Loads packaged JSON by name and remembers the result, so later calls and NameOf work from the
 * same map. Data with a "type" becomes an asset, other data a tree of objects.
 */
#include "engine/Resources.h"

#include <nlohmann/json.hpp>

#include "base/Files.h"
#include "base/Paths.h"
#include "engine/AuthoredData.h"
#include "engine/Engine.h"

namespace engine {

std::optional<std::string> Resources::ReadPackaged(const std::string& relativePath) {
    auto path = base::ResolveInside(Current().folders.packaged, relativePath);
    return path ? base::ReadFile(*path) : std::nullopt;
}

Ref<Object> Resources::Load(const std::string& name) {
    // A null entry doesn't count as known, so a name that failed before is read again at the next
    // call.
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

std::optional<std::string> Resources::NameOf(const Object& object) const {
    for (const auto& [name, known] : loaded)
        if (known.Get() == &object) return name;
    return std::nullopt;
}

}  // namespace engine
