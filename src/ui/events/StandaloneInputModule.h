// Turns touches, or else the mouse, into the events of the UI's objects.
#pragma once

#include <map>

#include "ui/events/BaseInputModule.h"

class StandaloneInputModule final : public BaseInputModule {
    TYPED(StandaloneInputModule, BaseInputModule, "Engine.EventSystems.StandaloneInputModule")

    void OnDisable() override;
    void Process() override;
    bool IsPointerOverSceneObject(int32_t pointerId) const override;
    void DropClicks(const engine::SceneObject& tree) override;

private:
    void ProcessTouch(const engine::Touch& touch);
    void ProcessMouse();
    PointerEvent Pointer(int32_t id);
    void Forget(int32_t id);  // lifts it without a click

    std::map<int32_t, PointerEvent> pointers;  // what is down; the mouse once it was seen
};
