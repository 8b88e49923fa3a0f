// Turns the memory in use into what the pools may keep, must let go, and how fast.
#pragma once

#include <cstdint>
#include <string>

#include "base/Typed.h"
#include "core/LoadTypes.h"
#include "engine/Object.h"

namespace QelEngine::WebGL {

enum class MemoryState : int32_t { Safe, Warm, Dangerous, Crash };

// What an asset's bytes are counted under; the first isn't limited.
enum class MemoryTag : int32_t {
    Defualt,
    SceneTexture,
    SceneMesh,
    ActorTexture,
    ActorMesh,
    UIRawImage,
    UIIconSpriteAtlas,
    MaxCount
};

// When an asset that nobody holds may go, and when a pooled scene object.
enum class AssetUnloadPolicy : int32_t { Normal, UnloadInMemWarm, UnloadInMemDangerous, NotUnload };
enum class GoDestroyPolicy : int32_t { Normal, DestroyInMemWarm, DestroyInMemDangerous, NotDestroy };

class WebGLMemory {
public:
    static constexpr base::TypeInfo Info{"QelEngine.WebGL.WebGLMemory", &base::Typed::Info};

    static void Initialize();
    static void OnGameStop();
    static void Update();

    static bool IsNeedUnloadAsset(AssetUnloadPolicy unloadPolicy);
    static bool IsNeedDestroy(GoDestroyPolicy destroyPolicy);

    static void IncMemoryTagSize(MemoryTag memoryTag, int32_t size, const std::string& assetName);
    static void DecMemoryTagSize(MemoryTag memoryTag, int32_t size, const std::string& assetName);
    static int32_t GetMemoryTagSize(MemoryTag memoryTag);
    static bool IsMemoryTagWarming(MemoryTag memoryTag);

    static int32_t CalcAssetMemSize(const engine::Ref<engine::Object>& asset);  // estimated bytes

    // Chosen by the device layer before the start; outlives a restart.
    static inline MemoryCapacity memoryCapacity = MemoryCapacity::Low;

    // As of the last check, once a second.
    static inline MemoryState memoryState = MemoryState::Safe;
    static inline float curKillLessHpPercent = 0;  // what has at most this part of its life left may go early
    static inline int64_t reserveMem = 0;          // bytes of the process
    static inline int64_t monoMem = 0;             // bytes of its heap in use
    static inline int32_t curMemMb = 0;

    static inline int64_t graphicMem = 0;  // estimated bytes, kept up by all who hold graphics assets
};

}  // namespace QelEngine::WebGL
