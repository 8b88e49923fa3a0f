// Root of a visual effect: lists its renderers, in the order of its template.
#pragma once

#include <vector>

#include "engine/Renderer.h"

namespace QelEngine {

class QELEffect final : public engine::Component {
    TYPED(QELEffect, engine::Component, "QelEngine.QELEffect")

    struct RenderCullingItem {
        engine::Ref<engine::Renderer> renderer;
        float size = 0;
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;
    void OnDestroy() override;

    std::vector<RenderCullingItem> cullingRendererList;
};

}  // namespace QelEngine
