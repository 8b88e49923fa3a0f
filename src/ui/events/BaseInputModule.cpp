/*
 * Reads the touches of the engine's input, picks the source a module works with, and tests whether
 * the UI lies at a position.
 */
#include "ui/events/BaseInputModule.h"

#include "engine/Engine.h"
#include "ui/events/EventSystem.h"

bool BaseInput::TouchSupported() const { return engine::Current().input->touchSupported; }
int32_t BaseInput::TouchCount() const { return int32_t(engine::Current().input->touches.size()); }
engine::Touch BaseInput::GetTouch(int32_t index) const { return engine::Current().input->touches.at(index); }

BaseInput& BaseInputModule::Input() {
    if (inputOverride) return *inputOverride;
    // Added to the module's own object at the first request without an override, then kept.
    if (!defaultInput) defaultInput = Owner().AddComponent<BaseInput>();
    return *defaultInput;
}

bool BaseInputModule::IsRaycastHitAny(engine::Vector2 position) {
    if (!eventData) eventData = std::make_shared<PointerEventData>();
    eventData->position = position;
    // Forced, for this record's pointerId stays 0, and a swipe of finger 0 could otherwise empty
    // the answer.
    EventSystem::RaycastAll(*eventData, raycastResults, true);
    return !raycastResults.empty();
}
