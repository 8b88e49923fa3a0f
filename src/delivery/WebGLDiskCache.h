// Tells the host's own file cache which kinds of archives it need not keep.
#pragma once

#include <cstdint>
#include <functional>

namespace QelEngine::WebGL {

class WebGLDiskCache {
public:
    enum class CacheMode : int32_t {
        AllSave,
        AllDonotSave,
        DonotSave_AllUI_Actor_Effect,
        DonotSave_UIIcon_Actor_Effect,
        DonotSave_Actor_Effect,
        DonotSave_Effect
    };
    using SetDiskCacheMode =
        std::function<void(int32_t mode, float interval, int32_t cacheCount, int32_t maxCountPerFrame)>;

    static void Initialize(bool useInterval);
    static void OnGameStop();
    static void SetInterval(float interval, int32_t cacheCount, int32_t maxCountPerFrame);
    static void OnRoleLevelChange();
    static void OnEnterGameScene();
    static int32_t GetWaitCount() { return 0; }

    static void BindSetDiskCacheMode(SetDiskCacheMode action);  // the host; outlives a restart
};

}  // namespace QelEngine::WebGL
