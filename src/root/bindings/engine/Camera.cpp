#include "engine/Camera.h"

#include "root/bindings/Bindings.h"
#include "script/Binding.h"

using engine::Camera;

void BindCamera(script::ClassTree& tree) {
    tree.Class<Camera>()
        .Var<&Camera::orthographic>("orthographic")
        .Var<&Camera::orthographicSize>("orthographicSize")
        .Var<&Camera::fieldOfView>("fieldOfView")
        .Var<&Camera::nearClipPlane>("nearClipPlane")
        .Var<&Camera::farClipPlane>("farClipPlane")
        .Var<&Camera::depth>("depth")
        .Var<&Camera::cullingMask>("cullingMask")
        .Var<&Camera::backgroundColor>("backgroundColor");
}
