// Hides a UI canvas while no main camera exists, or on demand.
#pragma once

#include "engine/Component.h"

namespace QelEngine::WebGL {

class MainCameraCullUI final : public engine::Component {
    TYPED(MainCameraCullUI, engine::Component, "QelEngine.WebGL.MainCameraCullUI")

    void Awake() override;
    void Update() override;
    void OnDestroy() override;

    void SetAllForceRenderingOff(bool value);

private:
    bool isCulling = false;
    bool forceRenderingOff = false;
    bool isDirty = false;
};

// Puts one on every canvas that the UI makes to sort a graphic apart from its own.
class MainCamerCullUIs {
public:
    static void Initialize();
    static void OnGameStop();
    static void SetAllForceRenderingOff(bool forceRenderingOff);
};

}  // namespace QelEngine::WebGL
