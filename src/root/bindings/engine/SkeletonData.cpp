#include "engine/SkeletonData.h"

#include "script/Binding.h"

using namespace engine;

void BindSkeletonAtlas(script::ClassTree& tree) {
    tree.Class<SkeletonAtlas>()
        .Get<&SkeletonAtlas::atlasFile>("atlasFile")
        .Var<&SkeletonAtlas::materials>("materials");
}
void BindSkeletonData(script::ClassTree& tree) {
    tree.Class<SkeletonData>()
        .Get<&SkeletonData::skeletonJson>("skeletonJson")
        .Get<&SkeletonData::atlasAssets>("atlasAssets");
}
