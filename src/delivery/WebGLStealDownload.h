// Downloads, in the background, the archives that the coming role levels will need.
#pragma once

#include <cstdint>

#include "base/ByteReader.h"

namespace QelEngine::WebGL {

class WebGLStealDownload {
public:
    static bool ReadDataInBuffer(base::ByteReader section, int32_t settingId);
    static void SetUseSttingId(int32_t settingId);  // 0 or 1; others are ignored
    static void StartStealXinshou();
    static void OnRoleLevelChange();
    static void Update();
    static void Clear();

    static bool IsInWaitStealDownload(int32_t abNameStrId);  // it is still to come

    struct Progress {
        int32_t stealDownloadIndex = 0, targetDownloadIndex = 0;
        int64_t stealDownloadSize = 0;  // bytes
    };
    static Progress GetProgress();
};

}  // namespace QelEngine::WebGL
