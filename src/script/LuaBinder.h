// Builds everything that the scripts can reach of the client: modules, classes, constructors of callbacks.
#pragma once

class LuaState;

class LuaBinder {
public:
    static void Bind(LuaState& L);  // once a state, before DelegateFactory::Init
};
