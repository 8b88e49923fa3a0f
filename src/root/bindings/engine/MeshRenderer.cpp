#include "engine/Renderer.h"
#include "root/bindings/Bindings.h"
#include "script/Binding.h"

using engine::MeshRenderer;

static void BindOnRequire(script::ClassTree& tree) {
    tree.Class<MeshRenderer>()
        .Property<&MeshRenderer::SharedMaterial, &MeshRenderer::SetSharedMaterial>("sharedMaterial")
        .Var<&MeshRenderer::sortingOrder>("sortingOrder");
}

void BindMeshRenderer(script::ClassTree& tree) { tree.PreLoad<MeshRenderer, &BindOnRequire>(); }
