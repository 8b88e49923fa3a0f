// Lets the graphics of the canvas beside it be touched; those of canvases below need one of their own.
#pragma once

#include "ui/events/BaseRaycaster.h"

class GraphicRaycaster final : public BaseRaycaster {
    TYPED(GraphicRaycaster, BaseRaycaster, "Engine.UI.GraphicRaycaster")

    void Raycast(const PointerEventData& eventData, std::vector<RaycastResult>& results) override;
    engine::Ref<engine::Camera> EventCamera() const override;
};
