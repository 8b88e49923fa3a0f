// Looks after the effects of the scene, a part of them a frame: quality, size on the screen, distance.
#pragma once

#include <string>
#include <unordered_map>

#include "base/SlotList.h"
#include "render/Executers.h"
#include "render/QELEffect.h"

namespace QelEngine {

class Effects final : public base::Typed, public IExecute {
    TYPED(Effects, base::Typed, "QelEngine.Effects")

    static Effects& Instance();

    void Initialize();
    void Dispose();  // registered effects stay

    void AddEffect(const engine::Ref<QELEffect>& effect);
    void RemoveEffect(const engine::Ref<QELEffect>& effect);

    void Execute(ProcessStep processStep, PipelineContext& context) override;

    bool GetIsDynamicSimulationSpeedOff() const { return isDynamicSimulationSpeedOff; }
    bool isDisableOptimizeInUI = false;        // effects added from now on show everything
    bool isDynamicSimulationSpeedOff = false;  // all run at full speed

    // Effects ask for small textures and stay hidden until their materials are there.
    static inline bool isUseLodTexture = true;

private:
    Effects() { Initialize(); }
    void UpdateScreenSizeCulling(PipelineContext& context);
    void ApplyChangedSetting(ModulesSetting::EffectSetting& setting);
    void TryUpateRendererOrder(QELEffect& effect);

    bool isInitialized = false;
    std::unordered_map<engine::Ref<QELEffect>, int32_t> effectDic;  // slots
    base::SlotList<engine::Ref<QELEffect>> effectList;
    int32_t cullingUpdateOffset = 0;                          // where the next frame goes on
    std::unordered_map<std::string, int32_t> offsetOrderDic;  // by the effect's name
    int32_t curOrderOffset = 0;
};

}  // namespace QelEngine
