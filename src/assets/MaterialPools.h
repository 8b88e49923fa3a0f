// Gives a material its textures, all at once when the last is here, as long as it has users. One that can't
// be had doesn't keep the others back.
#pragma once

#include "assets/MaterialAttach.h"

namespace QelEngine::WebGL {

class MaterialPools {
public:
    using Material = MaterialAttach::Material;

    static void Initialize();
    static void Update();
    static void OnGameStop();

    // One more user. Only the first one's wishes count.
    static void TryGetMatAssets(const Material& material, const MaterialAttach::Properties& properties,
                                LoadPriority loadPriority, bool useLOD, MemoryTag memoryTag);
    // For all users of a material that has small textures: the full ones. The small ones stay until these are
    // shown.
    static void TakeFullMatAssets(const Material& material, const MaterialAttach::Properties& properties,
                                  LoadPriority loadPriority, MemoryTag memoryTag);
    static void ReleaseMatAssets(const Material& material);
    static bool IsMatAssetLoaded(const Material& material);   // also without users
    static bool IsMatAssetGivenUp(const Material& material);  // what is missing couldn't be had so far
    static void TryChangeLoadPriority(const Material& material, LoadPriority loadPriority);  // up or down
};

}  // namespace QelEngine::WebGL
