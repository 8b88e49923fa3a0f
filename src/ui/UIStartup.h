// Start-up of the UI package: whether graphics read their templates' tables, and how much it keeps for later
// use.
#pragma once

#include "engine/Object.h"

class Canvas;

class UIStartup {
public:
    using CanvasCallback = void (*)(const engine::Ref<Canvas>& canvas);

    static void Initialize(bool isLowMemDevice, bool isAssetBundle);
    // Told of every canvas that is made to sort graphics apart from their own canvas.
    static void SetCreateOverrideCanvasCallback(CanvasCallback callback) {
        createOverrideCanvasCallback = callback;
    }

    static inline bool s_IsAssetBunlde = true;  // the client runs from archives
    static inline CanvasCallback createOverrideCanvasCallback = nullptr;
};
