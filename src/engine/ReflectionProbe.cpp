/*
 * Hands the probe's values to a visitor by their names, the base's first, without the visitor
 * knowing the type.
 */
#include "engine/ReflectionProbe.h"

#include "engine/FieldVisitor.h"

namespace engine {

void ReflectionProbe::Fields(FieldVisitor& v) {
    Component::Fields(v);
    v("mode", mode);
    v("importance", importance);
    v("intensity", intensity);
    v("blendDistance", blendDistance);
    v("size", size);
    v("center", center);
    v("customBakedTexture", customBakedTexture);
}

}  // namespace engine
