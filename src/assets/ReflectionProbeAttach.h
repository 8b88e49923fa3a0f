// Gives a scene object's reflection probes their textures.
#pragma once

#include <vector>

#include "assets/ReflectionProbeTextures.h"

namespace QelEngine::WebGL {

// Ties the loading to the component's life: enabling starts it, Update polls, destruction takes
// the textures back.
class ReflectionProbeAttach final : public engine::Component {
    TYPED(ReflectionProbeAttach, engine::Component, "QelEngine.WebGL.ReflectionProbeAttach")

    struct ReflectionProbeItem {
        engine::Ref<engine::ReflectionProbe> reflectionProbe;
        int32_t guidStrId = 0;
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void Update() override {
        if (isInitialized) textures.Update();
    }
    // Needs no test of isInitialized, since an empty list leaves nothing to undo.
    void OnDestroy() override { textures.Release(); }

    std::vector<ReflectionProbeItem> probes;

private:
    ReflectionProbeTextures textures;
    // Not reset on disable, so enabling again does not add the probes twice.
    bool isInitialized = false;
};

}  // namespace QelEngine::WebGL
