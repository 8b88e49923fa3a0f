// What the scripts write for developer tools to show.
#pragma once

#include <string>

class LuaConsole {
public:
    static void SendLuaCmdToCSharp(const std::string& text);

    static inline std::string szContent = "Lua";  // the last lines
};
