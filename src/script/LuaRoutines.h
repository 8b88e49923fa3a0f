// The scripts' wait functions: each waits in a routine on the given component and ends with it.
#pragma once

#include "engine/Component.h"

class LuaState;

class LuaRoutines {
public:
    static void Register(LuaState& state, const engine::Ref<engine::Component>& host);
};
