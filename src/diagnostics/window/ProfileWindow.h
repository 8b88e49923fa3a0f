// The panel on which a tester starts the profiles, and stops them to have their reports uploaded.
#pragma once

#include <memory>

#include "engine/SceneObject.h"

class LuaState;

class ProfileWindow {
public:
    static void Open(const engine::Ref<engine::SceneObject>& root);  // and with it the registry
    // The scripts run: starts all that collects from the beginning.
    static void StartGame(const std::shared_ptr<LuaState>& luaState);
    static void Update();
    static void OnGameStop();
};
