/*
 * Binds the components that make UI follow a target, react to its distance or attach a name.
 */
#include "script/Binding.h"
#include "widgets/follow/UIFollowDistance.h"
#include "widgets/follow/UIFollowTarget.h"

void BindUIFollowTarget(script::ClassTree& tree) {
    using F = UIFollowTarget;
    // Several script names differ from the fields: target is Target, canvas is Canvas and
    // gameCamera is Camera, while type keeps its small letter.
    tree.Class<F>()
        .Fn<&F::CalculateScreenPosition>("CalculateScreenPosition")
        .Var<&F::StopType>("StopType")
        .Var<&F::type>("type")
        .Var<&F::target>("Target")
        .Var<&F::canvas>("Canvas")
        .Var<&F::gameCamera>("Camera");
}
void BindUIFollowDistance(script::ClassTree& tree) {
    using F = UIFollowDistance;
    tree.Class<F>()
        .Property<&F::MaxDistance, &F::SetMaxDistance>("MaxDistance")
        .Property<&F::TargetTransform, &F::SetTargetTransform>("TargetTransform");
}
void BindUIAttachName(script::ClassTree& tree) {
    tree.Class<UIAttachName>().Var<&UIAttachName::target>("target").Var<&UIAttachName::parent>("parent");
}
