#include "assets/ReflectionProbeAttach.h"

#include <utility>

#include "core/SystemInfos.h"
#include "engine/FieldVisitor.h"

namespace QelEngine::WebGL {

void ReflectionProbeAttach::ReflectionProbeItem::Fields(engine::FieldVisitor& v) {
    v("reflectionProbe", reflectionProbe);
    v("guidStrId", guidStrId);
}
void ReflectionProbeAttach::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("probes", probes);
}

void ReflectionProbeAttach::OnEnable() {
    if (!SystemInfos::s_isAssetBundle || std::exchange(isInitialized, true)) return;
    for (const ReflectionProbeItem& item : probes) {
        LoadItem probe{item.reflectionProbe, TextureSlot(item.guidStrId)};
        if (probe.texture.HasName()) loadProbeList.push_back(std::move(probe));
    }
}

void ReflectionProbeAttach::Update() {
    if (!isInitialized || isAllLoaded) return;
    isAllLoaded = true;
    for (LoadItem& item : loadProbeList)
        if (!item.texture.Poll(LoadPriority::Sync)) isAllLoaded = false;
    if (!isAllLoaded) return;
    for (const LoadItem& item : loadProbeList)
        if (item.reflectionProbe) item.reflectionProbe->customBakedTexture = item.texture.Get();
}

}  // namespace QelEngine::WebGL
