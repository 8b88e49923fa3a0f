// What the particle systems of each effect cost: their triangles, and for how long they were there.
#pragma once

#include <map>
#include <vector>

#include "diagnostics/profiles/Records.h"
#include "diagnostics/profiles/ReportingProfile.h"
#include "render/QELEffect.h"

namespace QelEngine::WebGL {

class WebGLParticleSystemProfile final : public TableProfile {
public:
    static constexpr WebGLProfileType Kind = WebGLProfileType::WebGLParticleSystemProfile;
    WebGLParticleSystemProfile() : TableProfile(Kind, "particlesystem.csv", "WebGLParticleSystemProfile") {}
    static void ReceiveHooks();

    void OnEffectEnable(const engine::Ref<QELEffect>& effect);
    void OnEffectDisable(const engine::Ref<QELEffect>& effect);
    void OnEffectDestroy(const engine::Ref<QELEffect>& effect);

private:
    struct EffectItem {
        engine::Ref<QELEffect> effect;
        Stay active;
    };
    struct ParticleRecordItem {
        std::string name;
        float totalActiveTime = 0;
        int32_t maxParticleCount = 0, triangleCount = 0;
    };
    void CalcParticleSystems(EffectItem& item);
    std::string WriteTable() override;

    std::map<int32_t, EffectItem> effectDic;  // those that live, by instance id
    // By the effect's name, then in the order of its renderers.
    OrderedMap<std::string, std::vector<ParticleRecordItem>> effectParticleRecordsDic;
};

}  // namespace QelEngine::WebGL
