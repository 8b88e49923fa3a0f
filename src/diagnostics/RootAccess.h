// What the diagnostics ask of the root component, which stands above them and fills this in.
#pragma once

#include <string>

#include "engine/Math.h"

class LuaState;

namespace diagnostics {

// Answers nothing while there is no root component.
struct RootAccess {
    bool (*Exists)() = [] { return false; };
    LuaState* (*OpenState)() = []() -> LuaState* { return nullptr; };  // null until the scripts run
    void (*ExecuteGm)(const std::string& gm) = [](const std::string&) {};
    engine::Vector2 (*GetLuaMemoryInfo)() = [] { return engine::Vector2{}; };  // KiB now, and at most
};
inline RootAccess root;

}  // namespace diagnostics
