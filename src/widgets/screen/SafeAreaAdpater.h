// Keeps a full-screen panel within the part of the screen that the device leaves free. The area is that of
// the device: all panels share it, and it outlives restarts.
#pragma once

#include "engine/SceneObject.h"
#include "script/CallbackTypes.h"

class SafeAreaAdpater final : public engine::Component {
    TYPED(SafeAreaAdpater, engine::Component, "SafeAreaAdpater")

    void Awake() override;
    void Update() override;

    // Called each time a panel took another area, and at once when one already did.
    static void SetSafeAreaChangeCallBack(const Callback& action);
    static engine::Ref<SafeAreaAdpater> Bind(const engine::Ref<engine::SceneObject>& go);  // the object's own

private:
    void AdjustLayout();
};
