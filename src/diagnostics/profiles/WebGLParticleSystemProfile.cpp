/*
 * Adds up how long effects were active and credits that time to the particle systems below them.
 * Hooks keep one entry per living effect; when the effect is destroyed or a table is written, its
 * time moves to records shared by effects of the same name. The table then weighs that time
 * against the triangle count.
 */
#include "diagnostics/profiles/WebGLParticleSystemProfile.h"

#include <cmath>

#include "base/Format.h"
#include "core/QELTime.h"
#include "diagnostics/profiles/AssetTexts.h"
#include "engine/SceneObject.h"

namespace QelEngine::WebGL {

void WebGLParticleSystemProfile::ReceiveHooks() {
    Receive<&WebGLParticleSystemProfile::OnEffectEnable>(ParticleSystemHooks::OnEffectEnable);
    Receive<&WebGLParticleSystemProfile::OnEffectDisable>(ParticleSystemHooks::OnEffectDisable);
    Receive<&WebGLParticleSystemProfile::OnEffectDestroy>(ParticleSystemHooks::OnEffectDestroy);
}

void WebGLParticleSystemProfile::OnEffectEnable(const engine::Ref<QELEffect>& effect) {
    // The first enabling creates the entry, and later ones reuse it, so the active time of one
    // instance builds up in one place.
    EffectItem& item = effectDic[effect.InstanceId()];
    item.effect = effect;
    item.active.Begin(QELTime::GetFrameTime());
}

void WebGLParticleSystemProfile::OnEffectDisable(const engine::Ref<QELEffect>& effect) {
    if (const auto found = effectDic.find(effect.InstanceId()); found != effectDic.end())
        found->second.active.End(QELTime::GetFrameTime());
}

void WebGLParticleSystemProfile::OnEffectDestroy(const engine::Ref<QELEffect>& effect) {
    // extract takes the entry out of the map but keeps it alive in the node, so its time can still
    // be credited.
    auto item = effectDic.extract(effect.InstanceId());
    if (item) CalcParticleSystems(item.mapped());
}

// Hands the effect's time over to the records of its particle systems; one that shows none keeps it.
void WebGLParticleSystemProfile::CalcParticleSystems(EffectItem& item) {
    if (!item.effect) return;
    const engine::SceneObject& go = item.effect->Owner();
    const float time = item.active.Total(QELTime::GetFrameTime());
    size_t count = 0;
    for (const auto& renderer : go.GetInChildren<engine::ParticleRenderer>()) {
        const auto system = renderer->Get<engine::ParticleSystem>();
        if (!system) continue;
        // Instances whose names differ only by "(Clone)" share one list of records.
        auto& records = effectParticleRecordsDic[base::ReplaceAll(go.Name(), "(Clone)")];
        // Records are matched by position: the first instance creates them, and later ones add to
        // the record with the same index. Two instances active for 10 and 5 seconds give 15.
        if (count == records.size())
            records.push_back({.name = system->Name(),
                               .maxParticleCount = system->maxParticles,
                               .triangleCount = renderer->mesh ? TriangleCount(*renderer->mesh) : 0});
        records[count++].totalActiveTime += time;
    }
    // The time has been handed over, so the count starts afresh; otherwise the next table would
    // add it again.
    if (count > 0) item.active.Restart(QELTime::GetFrameTime());
}

std::string WebGLParticleSystemProfile::WriteTable() {
    // Effects still alive are credited up to now, so the table does not have to wait for their
    // end.
    for (auto& [id, item] : effectDic) CalcParticleSystems(item);
    std::string table = "power, goName, particleName, totalActiveTime(s), maxParticleCount, triangleCount\n";
    for (const auto& [goName, records] : effectParticleRecordsDic)
        for (const ParticleRecordItem& record : records) {
            const double time = std::nearbyint(record.totalActiveTime);
            // Minutes weigh 0.6 and thousands of triangles 0.4: 120 seconds and 5000 triangles
            // give 2 * 0.6 + 5 * 0.4 = 3.2.
            const double power = time / 60 * 0.6f + float(record.triangleCount) / 1000 * 0.4f;
            table += base::Format("{0:0.0}, {1}, {2}, {3:0}, {4}, {5}\n", power, goName, record.name, time,
                                  record.maxParticleCount, record.triangleCount);
        }
    return table;
}

}  // namespace QelEngine::WebGL
