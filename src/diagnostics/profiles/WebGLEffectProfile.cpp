/*
 * Measures how many instances of each effect asset are active at once, for how long, and what one
 * costs to draw. An effect seen for the first time waits in waitEffectSet until Update finds its
 * asset; from then on effectDic leads from the instance to the asset's EffectItem, and the hooks
 * for enabling and disabling go straight there. The items live in abEffectsDic and effectDic only
 * points at them, so they must neither move nor be removed while an instance refers to them.
 */
#include "diagnostics/profiles/WebGLEffectProfile.h"

#include <algorithm>

#include "assets/SceneObjects.h"
#include "base/Format.h"
#include "base/Numbers.h"
#include "core/QELTime.h"
#include "engine/SceneObject.h"

namespace QelEngine::WebGL {

void WebGLEffectProfile::ReceiveHooks() {
    Receive<&WebGLEffectProfile::OnEffectEnable>(EffectHooks::OnEffectEnable);
    Receive<&WebGLEffectProfile::OnEffectDisable>(EffectHooks::OnEffectDisable);
    Receive<&WebGLEffectProfile::OnEffectDestroy>(EffectHooks::OnEffectDestroy);
}

// ---- who is there -------------------------------------------------------------------------------

// Nobody told of those that ended since the last stop.
void WebGLEffectProfile::Start() {
    TableProfile::Start();
    std::erase_if(effectDic, [](const auto& known) { return !known.first; });
    std::unordered_map<const EffectItem*, int32_t> remaining;
    // Counts the instances still active for each item, as the number that its count may not
    // exceed.
    for (const auto& [effect, item] : effectDic) remaining[item] += effect->IsActive();
    // If 3 were counted and 1 is still active, the count drops to 1. An item without instances
    // gets 0, and min never raises a count.
    for (auto& [abName, effects] : abEffectsDic)
        for (auto& [name, item] : effects) item.active.count = std::min(item.active.count, remaining[&item]);
}

void WebGLEffectProfile::Activate(EffectItem& item) {
    item.active.Begin(QELTime::GetFrameTime());
    // After Begin, so that the peak includes the effect that has just started.
    item.maxActiveCount = std::max(item.maxActiveCount, item.active.count);
}

void WebGLEffectProfile::OnEffectEnable(const engine::Ref<QELEffect>& effect) {
    if (const auto found = effectDic.find(effect); found != effectDic.end())
        Activate(*found->second);
    else
        waitEffectSet[effect.InstanceId()] = effect;
}

void WebGLEffectProfile::OnEffectDisable(const engine::Ref<QELEffect>& effect) {
    // An effect disabled before the next Update leaves no trace in the table.
    waitEffectSet.erase(effect.InstanceId());
    if (const auto found = effectDic.find(effect); found != effectDic.end())
        found->second->active.End(QELTime::GetFrameTime());
}

// Forgets only the instance. The asset's item stays, with its peak and total time, for the table.
void WebGLEffectProfile::OnEffectDestroy(const engine::Ref<QELEffect>& effect) { effectDic.erase(effect); }

void WebGLEffectProfile::Update() {
    if (!IsOpen()) return;
    // Takes the whole set out first, so that effects enabled during the loop wait for the next
    // Update instead of changing the set being walked.
    for (const auto& [id, effect] : std::exchange(waitEffectSet, {})) {
        // The effect may have been destroyed while it waited.
        EffectItem* item = effect ? TryGetEffectItem(*effect) : nullptr;
        if (!item) continue;
        effectDic[effect] = item;
        if (effect->IsActive()) Activate(*item);
    }
}

// ---- what it costs ------------------------------------------------------------------------------

WebGLEffectProfile::EffectItem* WebGLEffectProfile::TryGetEffectItem(const QELEffect& effect) {
    std::string abName, assetName;
    if (!SceneObjects::TryGetGoAbAssetName(&effect.Owner(), abName, assetName)) return nullptr;
    auto& effects = abEffectsDic[abName];
    // The cost is worked out once, from the first instance seen; later ones share it, even if
    // their scale differs.
    if (EffectItem* known = effects.Find(assetName)) return known;
    return &(effects[assetName] = CalcEffectInfo(effect));
}

WebGLEffectProfile::EffectItem WebGLEffectProfile::CalcEffectInfo(const QELEffect& effect) {
    EffectItem item;
    const auto renderers = effect.Owner().GetInChildren<engine::Renderer>();
    item.rendererCount = int32_t(renderers.size());
    item.particleSystemCount = int32_t(std::ranges::count_if(renderers, [](const auto& renderer) {
        return bool(renderer->template Get<engine::ParticleSystem>());
    }));
    const engine::Vector3 scale = effect.Transform().WorldScale();
    // The smallest axis counts, and at most 1: a scale of (0.5, 2, 1) turns an overdraw of 300
    // into 150, while (2, 2, 2) leaves it at 300.
    item.overdraw = base::TruncToInt(std::min({scale.x, scale.y, scale.z, 1.0f}) * float(effect.overdraw));
    item.orderError = CalcEffectOrderError(effect);
    return item;
}

// True if two renderers share a sorting order but not a material. Order 5 with materials 10 and 12
// is an error; orders 5 and 6 with those materials are not. try_emplace answers the material
// stored first, so the first renderer of an order is compared with itself and passes.
bool WebGLEffectProfile::CalcEffectOrderError(const QELEffect& effect) {
    const auto attach = effect.Get<MaterialAttach>();
    if (!attach) return false;
    std::unordered_map<int32_t, int32_t> sortingMatDic;  // the first material of each sorting order
    return std::ranges::any_of(attach->renderers, [&](const MaterialAttach::RendererItem& item) {
        return item.renderer &&
               sortingMatDic.try_emplace(item.renderer->sortingOrder, item.materialId).first->second !=
                   item.materialId;
    });
}

std::string WebGLEffectProfile::WriteTable() {
    std::string table =
        "abName, assetName, rendererCount, particleSystemCount, overdraw, maxActiveCount, totalActiveTime, "
        "orderError\n";
    // The order error is shown only for assets that had at least two instances active at once.
    // Times lose their fraction: 12.9 becomes 12.
    for (auto& [abName, effects] : abEffectsDic)
        for (const auto& [name, item] : effects)
            table += base::Format("{0}, {1}, {2}, {3}, {4}, {5}, {6}, {7}\n", abName, name,
                                  item.rendererCount, item.particleSystemCount, item.overdraw,
                                  item.maxActiveCount, base::TruncToInt(item.active.total),
                                  item.orderError && item.maxActiveCount >= 2);
    return table;
}

}  // namespace QelEngine::WebGL
