/*
 * Hands the projector's values to a visitor by their names, after those of the base, so that they
 * can be reached without knowing the type.
 */
#include "engine/Projector.h"

#include "engine/FieldVisitor.h"
#include "engine/Material.h"

namespace engine {

void Projector::Fields(FieldVisitor& v) {
    Component::Fields(v);
    v("orthographic", orthographic);
    v("orthographicSize", orthographicSize);
    v("aspectRatio", aspectRatio);
    v("fieldOfView", fieldOfView);
    v("nearClipPlane", nearClipPlane);
    v("farClipPlane", farClipPlane);
    v("material", material);
    v("ignoreLayers", ignoreLayers);
}

}  // namespace engine
