// Visual effects, a record for each template: what one costs to draw, and how many were there for how long.
#pragma once

#include <map>
#include <unordered_map>

#include "diagnostics/profiles/Records.h"
#include "diagnostics/profiles/ReportingProfile.h"
#include "render/QELEffect.h"

namespace QelEngine::WebGL {

class WebGLEffectProfile final : public TableProfile {
public:
    static constexpr WebGLProfileType Kind = WebGLProfileType::WebGLEffectProfile;
    WebGLEffectProfile() : TableProfile(Kind, "effect.csv", "Effect") {}
    static void ReceiveHooks();

    void Start() override;
    void Update() override;
    void OnEffectEnable(const engine::Ref<QELEffect>& effect);
    void OnEffectDisable(const engine::Ref<QELEffect>& effect);
    void OnEffectDestroy(const engine::Ref<QELEffect>& effect);

private:
    struct EffectItem {
        int32_t rendererCount = 0, particleSystemCount = 0, overdraw = 0;  // of the first one
        bool orderError = false;  // renderers of one sorting order differ in their materials
        int32_t maxActiveCount = 0;
        ActiveTimer active;
    };
    static void Activate(EffectItem& item);
    EffectItem* TryGetEffectItem(const QELEffect& effect);
    static EffectItem CalcEffectInfo(const QELEffect& effect);
    static bool CalcEffectOrderError(const QELEffect& effect);
    std::string WriteTable() override;

    OrderedMap<std::string, OrderedMap<std::string, EffectItem>> abEffectsDic;
    std::unordered_map<engine::Ref<QELEffect>, EffectItem*> effectDic;
    // Their templates are known only once their makers are through with them. By instance id.
    std::map<int32_t, engine::Ref<QELEffect>> waitEffectSet;
};

}  // namespace QelEngine::WebGL
