/*
 * Hands the authored probes to the texture loader at the first enable, if assets come from
 * bundles.
 */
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
    // The bundle test comes first: without bundles the flag stays false, and Update has nothing to
    // poll.
    if (!SystemInfos::s_isAssetBundle || std::exchange(isInitialized, true)) return;
    for (const ReflectionProbeItem& item : probes) textures.Add(item.reflectionProbe, item.guidStrId);
}

}  // namespace QelEngine::WebGL
