// Drives the scripts' frame: their beats and the function GameUpdate.
#pragma once

#include <memory>

#include "engine/Component.h"
#include "script/ScriptRef.h"

class LuaState;

class LuaLooper final : public engine::Component {
    TYPED(LuaLooper, engine::Component, "LuaLooper")

    void SetState(std::shared_ptr<LuaState> state) { luaState = std::move(state); }

    void Start() override;
    void LuaUpdate();  // by the root component, once a frame; a script error leaves it
    void LateUpdate() override;
    void FixedUpdate() override;
    void OnDestroy() override;

private:
    ScriptRef Beat(const char* name);
    bool IsOpen() const;

    std::shared_ptr<LuaState> luaState;
    ScriptRef luaUpdate;
    ScriptRef updateEvent, lateUpdateEvent, fixedUpdateEvent;
};
