// Gives reflection probes their textures, all at once when the last is here.
#pragma once

#include <vector>

#include "assets/PoolSlot.h"
#include "assets/TypedPools.h"
#include "engine/ReflectionProbe.h"

namespace QelEngine::WebGL {

class ReflectionProbeAttach final : public engine::Component {
    TYPED(ReflectionProbeAttach, engine::Component, "QelEngine.WebGL.ReflectionProbeAttach")

    struct ReflectionProbeItem {
        engine::Ref<engine::ReflectionProbe> reflectionProbe;
        int32_t guidStrId = 0;
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void Update() override;
    void OnDestroy() override { loadProbeList.clear(); }

    std::vector<ReflectionProbeItem> probes;

private:
    using TextureSlot = PoolSlot<TexturePools, Unfinished::LetCome>;
    struct LoadItem {
        engine::Ref<engine::ReflectionProbe> reflectionProbe;
        TextureSlot texture;
    };

    std::vector<LoadItem> loadProbeList;
    bool isInitialized = false;
    bool isAllLoaded = false;
};

}  // namespace QelEngine::WebGL
