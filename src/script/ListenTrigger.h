// Tells scripts what enters a 2D trigger collider.
#pragma once

#include "engine/SceneObject.h"
#include "script/CallbackTypes.h"

class ListenTrigger final : public engine::Component {
    TYPED(ListenTrigger, engine::Component, "ListenTrigger")

    Callback_SceneObject triggerenter;
    void OnTriggerEnter2D(const engine::Ref<engine::Collider2D>& other) override;
};

// Attached by scripts and templates as a mark.
class TrailRendererController final : public engine::Component {
    TYPED(TrailRendererController, engine::Component, "TrailRendererController")
};
