// Tells the scripts when the window that shows the game has another size. Only hosts with windows call it.
#pragma once

#include "script/ScriptRef.h"

class PCWebViewFitter {
public:
    static void Initialize(const ScriptRef& luaScreenSizeChange);
    static void AdaptResolution(bool change);
    static void OnGameStop();
};
