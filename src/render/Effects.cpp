/*
 * Spreads the upkeep of registered effects over frames. Creating the instance registers it with
 * Executers, and the start of the main camera's render then drives one slice of work. A slice
 * walks the slot list from where the last one stopped until the budget is spent, while effectDic
 * maps each effect to its slot for removal.
 */
#include "render/Effects.h"

#include "engine/SceneObject.h"
#include "render/Cameras.h"

namespace QelEngine {

Effects& Effects::Instance() {
    static Effects instance;
    return instance;
}
void Effects::Initialize() {
    if (!std::exchange(isInitialized, true)) Executers::Instance().AddExecuter(this, true);
}
void Effects::Dispose() {
    if (!std::exchange(isInitialized, false)) return;
    isDisableOptimizeInUI = isDynamicSimulationSpeedOff = false;
    Executers::Instance().RemoveExectuter(this);
}

// ---- registering --------------------------------------------------------------------------------

void Effects::AddEffect(const engine::Ref<QELEffect>& effect) {
    // Adding an effect again keeps its slot, but its drawing order is still renewed below.
    if (!effectDic.contains(effect)) effectDic[effect] = effectList.Add(effect);
    TryUpateRendererOrder(*effect);
    if (isDisableOptimizeInUI) effect->DisableOptimizeInUI();
}

void Effects::RemoveEffect(const engine::Ref<QELEffect>& effect) {
    auto found = effectDic.find(effect);
    if (found == effectDic.end()) return;
    effectList.Remove(found->second);
    effectDic.erase(found);
}

// Effects of one name share their place in the order of drawing.
void Effects::TryUpateRendererOrder(QELEffect& effect) {
    const auto asset = TarnRenderPipelineAsset::GetPipelineAsset();
    if (!asset || !asset->modulesSetting || !asset->modulesSetting->effect.useOrder) return;
    if (Has(effect.assetMask, AssetMaskFlag::Scene)) return;
    // With the offset at 120, a new name is given 120; if the update returns 5, the next new name
    // gets 125, while a later effect of the first name gets 120 again.
    const int32_t offset = offsetOrderDic.try_emplace(effect.Name(), curOrderOffset).first->second;
    curOrderOffset += effect.UpdateRendererOrder(offset);
    // Starts again from the bottom: 29998 + 5 gives 30003, which becomes -30000.
    if (curOrderOffset >= 30000) curOrderOffset = -30000;
}

// ---- every frame --------------------------------------------------------------------------------

void Effects::Execute(ProcessStep processStep, PipelineContext& context) {
    if (processStep == ProcessStep::CameraRenderBegin && context.isMainCamera)
        UpdateScreenSizeCulling(context);
}

void Effects::ApplyChangedSetting(ModulesSetting::EffectSetting& setting) {
    setting.isDirty = false;
    // Restarts the round, so every slot is visited under the new setting. The loop below touches
    // all effects at once, outside the budget.
    cullingUpdateOffset = 0;
    for (const auto& [effect, slot] : effectDic) {
        if (!effect) continue;
        effect->SetDirtyScreenSizeCulling();
        if (!setting.useCulling) effect->TryDisableScreenSizeCulling(true);
        if (!setting.useQualityLod) effect->TryDisableQualityLod();
    }
}

void Effects::UpdateScreenSizeCulling(PipelineContext& context) {
    if (!context.modulesSetting) return;
    auto& setting = context.modulesSetting->effect;
    if (setting.isDirty) ApplyChangedSetting(setting);
    const QELQualityLevel level = context.quality->qualityLevel;
    const int32_t count = effectList.Size();
    // Steps return their cost. With a budget of 10 and effects costing 4 each, it runs 10, 6, 2,
    // -2: three effects are done and the next frame begins at the fourth. Empty or inactive slots
    // cost nothing.
    for (int32_t budget = setting.budgetPerFrame; cullingUpdateOffset < count;) {
        const engine::Ref<QELEffect>* slot = effectList.Get(cullingUpdateOffset++);
        const engine::Ref<QELEffect> effect = slot ? *slot : nullptr;
        if (!effect || !effect->IsActive()) continue;
        budget -= effect->SetQualityLevel(level);
        if (setting.useCulling) {
            budget -= effect->TryCalcBounds(setting);
            budget -= effect->TryEnableScreenSizeCulling(setting);
        }
        if (setting.useQualityLod)
            budget -= effect->UpdateQualityLod(setting, Cameras::cameraCullingPosition(), level);
        if (budget <= 0) break;
    }
    if (cullingUpdateOffset >= count) cullingUpdateOffset = 0;
}

}  // namespace QelEngine
