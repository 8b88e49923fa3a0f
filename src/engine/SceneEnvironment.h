// The light, the fog and the room for lightmaps that a scene file brings: what is seen while the scene is
// open, in place of what an earlier scene brought.
#pragma once

#include <vector>

#include "engine/Component.h"
#include "engine/RenderSettings.h"

namespace engine {

class SceneEnvironment final : public Component {
    TYPED(SceneEnvironment, Component, "Engine.SceneEnvironment")

    void Fields(FieldVisitor& v) override;
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;

    Environment& Live();         // this scene's, also while another one covers it
    static Environment& Main();  // of what is open beside all scenes with such a component

    static Ref<SceneEnvironment> Seen() { return open.empty() ? nullptr : open.back(); }

private:
    static Environment& At(size_t place);

    static inline std::vector<SceneEnvironment*> open;  // the last one is seen

    Environment authored;
    int32_t lightmapCount = 0;
    Environment other;  // what it covers; while it is off, its own
};

}  // namespace engine
