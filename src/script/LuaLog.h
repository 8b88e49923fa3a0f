// The scripts' log functions: any number of arguments, tables written out to a depth.
#pragma once

class LuaState;

class LuaLog {
public:
    static void OpenLibs(LuaState& state);  // print_log, print_warning, print_error, console_error, c_print
};
