/*
 * Hands out a fresh copy of the given material with clipping switched on, after destroying the
 * copy made for the request before.
 */
#include "widgets/effects/UIClipModifier.h"

namespace Kestrel {

engine::Ref<engine::Material> UIClipModifier::GetModifiedMaterial(const engine::Ref<engine::Material>& base) {
    engine::Destroy(std::exchange(copy, {}));
    if (!base) return nullptr;
    copy = engine::Material::Create(base->shader);
    copy->CopyFrom(*base);
    copy->SetKeyword("ENABLE_UI_CLIP", true);
    return copy;
}

}  // namespace Kestrel
