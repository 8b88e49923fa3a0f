// Builds everything that the scripts can reach of the client: modules, classes, constructors of callbacks.
#pragma once

#include <vector>

class LuaState;
namespace script {
class ClassTree;
}

class LuaBinder {
public:
    static void Bind(LuaState& L);  // once a state, before DelegateFactory::Init

    // What the program around the client adds, into the global table; set before the client starts.
    static inline std::vector<void (*)(script::ClassTree&)> hostLibraries;
};
