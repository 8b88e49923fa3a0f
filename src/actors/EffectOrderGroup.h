#pragma once
#include "engine/SceneObject.h"
class TrailRendererController final : public engine::Component {
    TYPED(TrailRendererController, engine::Component, "TrailRendererController")
};
class EffectOrderGroup {
public:
    static void RefreshRenderOrder(const engine::Ref<engine::SceneObject>&) {}
};
