/*
 * Registers the bone classes for scripts; OpenCullingTest has a setter only, so scripts can assign
 * it but not read it back through this binding.
 */
#include "actors/BindBones.h"

#include "actors/Bones.h"
#include "engine/Transform.h"
#include "script/Binding.h"

void BindBindBones(script::ClassTree& tree) {
    tree.Class<BindBones>()
        .Fn<&BindBones::UseBoneOptimize>("UseBoneOptimize")
        .Fn<&BindBones::GetBoneByIndex>("GetBoneByIndex")
        .Set<&BindBones::SetOpenCullingTest>("OpenCullingTest");
}
// From here on the plain name BindBones means this function and hides the class of the same name,
// so code that uses the class has to stay above.
void BindBones(script::ClassTree& tree) {
    tree.Class<Bones>().Fn<&Bones::BindBones>("BindBones").Fn<&Bones::UnBindBones>("UnBindBones");
}
