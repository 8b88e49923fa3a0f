// Start-up of the UI package: whether graphics read their templates' tables, and how much it keeps for later
// use.
#pragma once

#include "script/CallbackTypes.h"

class UIStartup {
public:
    static void Initialize(bool isLowMemDevice, bool isAssetBundle);
    // Told of every canvas that is made to sort graphics apart from their own canvas.
    static void SetCreateOverrideCanvasCallback(const Callback_UICanvas& callback) {
        createOverrideCanvasCallback = callback;
    }

    static inline bool s_IsAssetBunlde = true;  // the client runs from archives
    static inline Callback_UICanvas createOverrideCanvasCallback;
};
