#include "assets/ReflectionProbeAttach.h"

#include <utility>

#include "core/SystemInfos.h"
#include "delivery/WebGLDatabase.h"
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
        std::string abName, assetName;
        if (WebGLDatabase::GuidToPath(item.guidStrId, abName, assetName))
            loadProbeList.push_back({item.reflectionProbe, {abName, assetName}});
    }
}

void ReflectionProbeAttach::Update() {
    if (!isInitialized || isAllLoaded) return;
    isAllLoaded = true;
    for (LoadItem& item : loadProbeList)
        if (!item.texture.TryGetOrLoad(LoadPriority::Sync)) isAllLoaded = false;
    if (!isAllLoaded) return;
    for (const LoadItem& item : loadProbeList)
        if (item.reflectionProbe) item.reflectionProbe->customBakedTexture = item.texture.asset;
}

void ReflectionProbeAttach::OnDestroy() {
    for (const LoadItem& item : std::exchange(loadProbeList, {})) item.texture.Release();
}

}  // namespace QelEngine::WebGL
