#include "engine/Camera.h"

#include "engine/Material.h"
#include "script/Binding.h"

using engine::Camera;
using engine::Skybox;

void BindCamera(script::ClassTree& tree) {
    tree.Class<Camera>()
        .Var<&Camera::orthographic>("orthographic")
        .Var<&Camera::orthographicSize>("orthographicSize")
        .Var<&Camera::fieldOfView>("fieldOfView")
        .Var<&Camera::nearClipPlane>("nearClipPlane")
        .Var<&Camera::farClipPlane>("farClipPlane")
        .Var<&Camera::depth>("depth")
        .Var<&Camera::cullingMask>("cullingMask")
        .Var<&Camera::backgroundColor>("backgroundColor")
        .Var<&Camera::clearFlags>("clearFlags")
        .Var<&Camera::targetTexture>("targetTexture")
        .Get<&Camera::Main>("main")
        .Get<&Camera::PixelWidth>("pixelWidth")
        .Get<&Camera::PixelHeight>("pixelHeight")
        .Fn<&Camera::WorldToScreenPoint>("WorldToScreenPoint")
        .Fn<&Camera::ScreenToWorldPoint>("ScreenToWorldPoint")
        .Fn<&Camera::Render>("Render");
}
void BindSkybox(script::ClassTree& tree) { tree.Class<Skybox>().Var<&Skybox::material>("material"); }
