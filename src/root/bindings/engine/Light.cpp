#include "engine/Light.h"

#include "engine/Material.h"
#include "engine/Projector.h"
#include "script/Binding.h"

using engine::Light;
using engine::Projector;

void BindLight(script::ClassTree& tree) {
    tree.Class<Light>()
        .Var<&Light::type>("type")
        .Var<&Light::color>("color")
        .Var<&Light::intensity>("intensity")
        .Var<&Light::range>("range")
        .Var<&Light::shadows>("shadows")
        .Var<&Light::shadowStrength>("shadowStrength");
}
void BindProjector(script::ClassTree& tree) {
    tree.Class<Projector>()
        .Var<&Projector::orthographic>("orthographic")
        .Var<&Projector::orthographicSize>("orthographicSize")
        .Var<&Projector::fieldOfView>("fieldOfView")
        .Var<&Projector::aspectRatio>("aspectRatio")
        .Var<&Projector::material>("material");
}
