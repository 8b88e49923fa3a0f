/*
 * Switches the effects under a scene's "Effects" object on and off by their distance from a center
 * point. Initialize collects and disables them, and UpdateCull then goes through them in portions,
 * pairing each effect with the distance class at the same index.
 */
#include "scene/SceneCullingEffects.h"

#include <algorithm>
#include <utility>

#include "base/Format.h"
#include "core/SystemInfos.h"
#include "engine/Log.h"

namespace QelEngine::WebGL {

SceneCullingEffects::Effects SceneCullingEffects::GetAllEffects(
    const engine::Ref<engine::SceneObject>& main) {
    const auto effects = main ? main->FindChild("Effects") : nullptr;
    // An inactive "Effects" object gives an empty list, just as a missing one does.
    return effects && effects->IsActive() ? effects->GetInChildren<Game::SceneObjectAttach>(true) : Effects{};
}

void SceneCullingEffects::Initialize(const engine::Ref<engine::SceneObject>& main,
                                     std::vector<int32_t> disTypes) {
    // Without asset bundles nothing is collected or disabled, and IsInitialized stays false.
    if (!SystemInfos::s_isAssetBundle) return;
    isInitialized = true;
    cullingDisTypes = std::move(disTypes);
    effectList = GetAllEffects(main);
    for (const auto& effect : effectList) effect->SetEnabled(false);
}

void SceneCullingEffects::CheckWarming(const std::string& bundleName) const {
    if (effectList.size() != cullingDisTypes.size())
        engine::LogError(base::Format("[SceneCullingEffects]裁剪数量配置不一致，请用工具生成, {0}  {1}  {2}",
                                      bundleName, effectList.size(), cullingDisTypes.size()));
}

void SceneCullingEffects::UpdateCull(int32_t maxCheckCount) {
    const auto center = centerPoint.Position();
    if (!center) return;
    // With 10 effects and 8 classes the count is 8, so neither list is read past its end and the
    // last two effects are never enabled here.
    const size_t count = std::min(effectList.size(), cullingDisTypes.size());
    sweep.Step(maxCheckCount, count, *center, [&](size_t index) {
        const auto effect = effectList[index];
        // The effect may have been destroyed since it was collected.
        if (!effect) return;
        effect->SetEnabled(CalcDistanceVisible(EffectCullingDistances, cullingDistanceFactor,
                                               ToCullingDisType(cullingDisTypes[index]),
                                               effect->Transform().Position(), *center));
    });
}

}  // namespace QelEngine::WebGL
