#include "engine/Renderer.h"

#include "engine/LODGroup.h"
#include "engine/Transform.h"
#include "script/Binding.h"

using namespace engine;

void BindRenderer(script::ClassTree& tree) {
    tree.Class<Renderer>()
        .Property<&Renderer::SharedMaterial, &Renderer::SetSharedMaterial>("sharedMaterial")
        .Var<&Renderer::sharedMaterials>("sharedMaterials")
        .Var<&Renderer::sortingOrder>("sortingOrder")
        .Var<&Renderer::forceRenderingOff>("forceRenderingOff");
}

static void BindOnRequire(script::ClassTree& tree) { tree.Class<MeshRenderer>(); }
void BindMeshRenderer(script::ClassTree& tree) { tree.PreLoad<MeshRenderer, &BindOnRequire>(); }

void BindMeshFilter(script::ClassTree& tree) {
    tree.Class<MeshFilter>().Property<&MeshFilter::SharedMesh, &MeshFilter::SetSharedMesh>("sharedMesh");
}
void BindSkinnedMeshRenderer(script::ClassTree& tree) {
    using Skinned = SkinnedMeshRenderer;
    tree.Class<Skinned>()
        .Property<&Skinned::SharedMesh, &Skinned::SetSharedMesh>("sharedMesh")
        .Var<&Skinned::bones>("bones")
        .Var<&Skinned::rootBone>("rootBone")
        .Var<&Skinned::quality>("quality")
        .Fn<&Skinned::BakeMesh>("BakeMesh");
}
void BindTrailRenderer(script::ClassTree& tree) { tree.Class<TrailRenderer>(); }
void BindLODGroup(script::ClassTree& tree) { tree.Class<LODGroup>(); }
void BindSpriteRenderer(script::ClassTree& tree) {
    tree.Class<SpriteRenderer>().Var<&SpriteRenderer::sprite>("sprite");
}
