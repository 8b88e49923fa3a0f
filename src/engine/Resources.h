// Packaged files: assets and templates "resources/<name>" by name, any file whole; and the scenes.
#pragma once

#include <map>
#include <optional>
#include <string>

#include "engine/Scenes.h"

namespace engine {

class Resources {
public:
    // The same object as long as it lives; null, with an error in the log, when it can't be read.
    Ref<Object> Load(const std::string& name);
    template <class T>
    Ref<T> Load(const std::string& name) {
        return Cast<T>(Load(name));
    }

    // Serves `object` under the name from now on, in place of a packaged one.
    void Put(const std::string& name, const Ref<Object>& object) { loaded[name] = object; }

    std::optional<std::string> NameOf(const Object& loaded) const;

    static std::optional<std::string> ReadPackaged(const std::string& relativePath);

    Scenes scenes;

private:
    std::map<std::string, Ref<Object>> loaded;
};

}  // namespace engine
