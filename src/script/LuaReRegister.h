// What every new state knows before the module tree is bound: the engine's root class and its `name`.
#pragma once

class LuaState;

class LuaReRegister {
public:
    static void Register(LuaState& state);
};
