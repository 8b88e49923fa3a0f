#include "ui/events/BaseInputModule.h"

#include "engine/Engine.h"

bool BaseInput::TouchSupported() const { return engine::Current().input->touchSupported; }
int32_t BaseInput::TouchCount() const { return int32_t(engine::Current().input->touches.size()); }
engine::Touch BaseInput::GetTouch(int32_t index) const { return engine::Current().input->touches.at(index); }

BaseInput& BaseInputModule::Input() {
    if (inputOverride) return *inputOverride;
    if (!defaultInput) defaultInput = Owner().AddComponent<BaseInput>();
    return *defaultInput;
}
