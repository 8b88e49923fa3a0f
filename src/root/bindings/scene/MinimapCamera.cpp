#include "scene/MinimapCamera.h"

#include "script/Binding.h"

void BindMinimapCamera(script::ClassTree& tree) {
    using Kestrel::MinimapCamera;
    tree.Class<MinimapCamera>()
        .Fn<&MinimapCamera::TransformWorldToUV>("TransformWorldToUV")
        .Fn<&MinimapCamera::TransformUVToWorld>("TransformUVToWorld")
        .Fn<&MinimapCamera::Refresh>("Refresh")
        .Get<&MinimapCamera::Instance>("Instance")
        .Var<&MinimapCamera::mapTexture>("MapTexture")
        .Var<&MinimapCamera::snapEulerAnglesY>("SnapEulerAnglesY");
}
