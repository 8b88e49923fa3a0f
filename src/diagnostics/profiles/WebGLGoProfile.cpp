/*
 * Keeps one record for each pair of archive and asset from which a scene object is made. The
 * creation hook feeds the records, and they are written out as CSV rows on request. Objects of the
 * same asset share a record, so the table grows with the assets and not with the objects.
 */
#include "diagnostics/profiles/WebGLGoProfile.h"

#include "base/Format.h"
#include "core/QELEngine.h"
#include "diagnostics/profiles/AssetTexts.h"
#include "engine/SceneObject.h"
#include "render/QELEffect.h"

namespace QelEngine::WebGL {

void WebGLGoProfile::ReceiveHooks() {
    Receive<&WebGLGoProfile::OnCreateSceneObject>(GoHooks::OnCreateSceneObject);
}

void WebGLGoProfile::OnCreateSceneObject(std::string_view bundleName, std::string_view assetName,
                                         const engine::Ref<engine::SceneObject>& go,
                                         LoadPriority loadPriority) {
    GoItem& item = goItemDic[std::string(bundleName)][std::string(assetName)];
    // The post-increment lets just the first object of an asset in here: three objects give a
    // count of 3, with the priority and particle count of the first.
    if (item.instantiateCount++ == 0) {
        item.priority = loadPriority;
        // Who asked for the object may have destroyed it already.
        if (const auto effect = go ? go->Get<QELEffect>() : nullptr)
            item.particleCount = int32_t(effect->cullingRendererList.size());
    }
    item.frame = QELEngine::FrameCount;
}

std::string WebGLGoProfile::WriteTable() {
    std::string table = "Name, AssetBundle, InstantCount, Priority, ParticleCount, frame\n";
    for (auto& [bundleName, assets] : goItemDic)
        for (const auto& [name, item] : assets)
            table += base::Format("{0}, {1}, {2}, {3}, {4}, {5}\n", name, bundleName, item.instantiateCount,
                                  NameOf(item.priority), item.particleCount, item.frame);
    return table;
}

}  // namespace QelEngine::WebGL
