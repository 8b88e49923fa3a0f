#include "render/QELEffect.h"

#include "engine/FieldVisitor.h"
#include "render/MaterialPropertyBlocks.h"

namespace QelEngine {

void QELEffect::RenderCullingItem::Fields(engine::FieldVisitor& v) {
    v("renderer", renderer);
    v("size", size);
}

void QELEffect::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("cullingRendererList", cullingRendererList);
}

void QELEffect::Awake() { WebGL::MaterialPropertyBlocks::OnEffectAwake(this); }
void QELEffect::OnDestroy() { WebGL::MaterialPropertyBlocks::OnEffectDestroy(this); }

}  // namespace QelEngine
