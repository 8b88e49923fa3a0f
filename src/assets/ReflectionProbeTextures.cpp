/*
 * Polls the textures of a group of probes and assigns them together. Probes have to be added
 * before the first Update, as only Release clears isAllLoaded.
 */
#include "assets/ReflectionProbeTextures.h"

#include <utility>

namespace QelEngine::WebGL {

void ReflectionProbeTextures::Add(const engine::Ref<engine::ReflectionProbe>& reflectionProbe,
                                  int32_t guidStrId) {
    if (guidStrId == 0) return;
    LoadItem item{reflectionProbe, PoolSlot<TexturePools, Unfinished::LetCome>(guidStrId)};
    if (item.texture.HasName()) loadProbeList.push_back(std::move(item));
}

void ReflectionProbeTextures::Update() {
    if (isAllLoaded) return;
    isAllLoaded = true;
    // The loop goes on past a missing texture, so the loads advance side by side.
    for (LoadItem& item : loadProbeList)
        if (!item.texture.Poll(LoadPriority::Sync)) isAllLoaded = false;
    if (!isAllLoaded) return;
    for (const LoadItem& item : loadProbeList)
        if (item.reflectionProbe) item.reflectionProbe->customBakedTexture = item.texture.Get();
}

void ReflectionProbeTextures::Release() {
    isAllLoaded = false;
    // The old list lives until the loop ends, so probes drop their textures before the slots go.
    for (const LoadItem& item : std::exchange(loadProbeList, {}))
        if (item.reflectionProbe) item.reflectionProbe->customBakedTexture = nullptr;
}

}  // namespace QelEngine::WebGL
