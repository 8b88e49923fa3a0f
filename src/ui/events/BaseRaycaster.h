// Finds what lies under a pointer.
#pragma once

#include "ui/events/EventData.h"

class BaseRaycaster : public engine::Component {
    TYPED(BaseRaycaster, engine::Component, "Engine.EventSystems.BaseRaycaster")

    void OnEnable() override;
    void OnDisable() override;

    static const std::vector<engine::Ref<BaseRaycaster>>& All();  // the enabled ones

    virtual void Raycast(const PointerEventData& eventData, std::vector<RaycastResult>& results) = 0;
    virtual engine::Ref<engine::Camera> EventCamera() const = 0;  // none: what it finds lies on the screen
};
