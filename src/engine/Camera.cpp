#include "engine/Camera.h"

#include "engine/FieldVisitor.h"

namespace engine {

void Camera::Fields(FieldVisitor& v) {
    Component::Fields(v);
    v("orthographic", orthographic);
    v("orthographicSize", orthographicSize);
    v("fieldOfView", fieldOfView);
    v("nearClipPlane", nearClipPlane);
    v("farClipPlane", farClipPlane);
    v("depth", depth);
    v("cullingMask", cullingMask);
    v("backgroundColor", backgroundColor);
}

}  // namespace engine
