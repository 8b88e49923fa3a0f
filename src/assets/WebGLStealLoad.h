// Loads, in the background, the assets that a new player and the coming role levels will need, and holds them
// for a while.
#pragma once

#include <cstdint>

#include "base/ByteReader.h"

namespace QelEngine::WebGL {

class WebGLStealLoad {
public:
    static bool ReadDataInBuffer(base::ByteReader section, int32_t settingId);
    static void SetUseSttingId(int32_t settingId);  // 0 or 1; others are ignored
    static void StartSteal();                       // begins once the role's profession and sex are known
    static void OnRoleLevelChange();
    static void Update();
    static void Clear();

    struct Progress {
        int32_t stealLoadIndex = 0, targetLoadIndex = 0;
    };
    static Progress GetProgress();

    // New players first get what is made for their profession and sex. Outlives a restart.
    static inline bool useStealLoadProfSexXinshou0 = false;
};

}  // namespace QelEngine::WebGL
