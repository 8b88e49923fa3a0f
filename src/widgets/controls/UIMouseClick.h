// Shows a short effect wherever the UI is tapped.
#pragma once

#include <array>

#include "core/Signal.h"
#include "engine/SceneObject.h"
#include "ui/canvas/Canvas.h"

class UIMouseClick final : public engine::Component {
    TYPED(UIMouseClick, engine::Component, "UIMouseClick")

    void Start() override;
    void Update() override;
    void OnDestroy() override;

    void ShowClickEffect();
    void OnCreateEffectComplete(int32_t id, const engine::Ref<engine::SceneObject>& effect);

private:
    void Release();

    std::array<std::string, 3> effectNames;  // in turn
    int32_t effectId = 0;                    // of the effect shown, or asked for
    std::shared_ptr<Kestrel::SignalHandle> exit;
    engine::Ref<Canvas> canvas;
    engine::Vector2 tap;  // the last one
    size_t index = 0;
};
