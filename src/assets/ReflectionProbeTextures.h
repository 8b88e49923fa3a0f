// The baked textures of some reflection probes: given to all of them at once when the last is here.
#pragma once

#include <vector>

#include "assets/PoolSlot.h"
#include "assets/TypedPools.h"
#include "engine/ReflectionProbe.h"

namespace QelEngine::WebGL {

class ReflectionProbeTextures {
public:
    void Add(const engine::Ref<engine::ReflectionProbe>& reflectionProbe, int32_t guidStrId);
    void Update();
    void Release();  // takes the textures away again

private:
    struct LoadItem {
        engine::Ref<engine::ReflectionProbe> reflectionProbe;
        PoolSlot<TexturePools, Unfinished::LetCome> texture;
    };

    std::vector<LoadItem> loadProbeList;
    bool isAllLoaded = false;
};

}  // namespace QelEngine::WebGL
