// Hands scripts that were edited while the client runs to the scripts themselves: one by one, or all of them
// for a quick restart. Looks only into the app package.
#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "engine/Component.h"

class DeveloperHotupdate final : public engine::Component {
    TYPED(DeveloperHotupdate, engine::Component, "DeveloperHotupdate")

    static void StartHotupdate();
    // Both append, and tell of a file only once for each time that it was written.
    static void GetNeedUpdateList(std::vector<std::string>& list);  // "Login/View", below the scripts' folder
    static void GetAllLuaFiles(const std::filesystem::path& entry, std::vector<std::string>& list);
    static void CacheAllFileModifyTime();  // from now on only what changes is told
};

class DeveloperQuickRestart final : public engine::Component {
    TYPED(DeveloperQuickRestart, engine::Component, "DeveloperQuickRestart")

    static void Restart();
};
