/*
 * Compares renderers' distances with the limit for their culling type and turns changes into load
 * or cancel requests. The sweep chooses which entries a step checks, and SetRendererActive passes
 * on just the transitions, to the mesh and material loaders alike.
 */
#include "scene/RSceneCulling.h"

#include <utility>

#include "assets/RendererVisibles.h"
#include "scene/RSceneMaterials.h"
#include "scene/RSceneMeshs.h"

namespace QelEngine::WebGL {

void RSceneCulling::Initialize(const RSceneData& sceneData, const RSceneNodeTree& nodeTree) {
    const auto& nodes = nodeTree.GetRendererNodes();
    for (size_t i = 0; i < nodes.size(); ++i) {
        // Node i and record i must describe the same renderer, so the tree has to keep the
        // records' order. The position is taken once, here.
        auto item = std::make_shared<CullingRenderItem>(
            nodes[i]->meshRenderer, sceneData.renderers[i].cullingDisType, nodes[i]->transform->Position());
        item->isCollider = bool(nodes[i]->meshCollider);
        cullingList.push_back(std::move(item));
    }
}

void RSceneCulling::Release() {
    for (const Item& item : std::exchange(cullingList, {})) RendererVisibles::UnRegister(item->renderer);
    sweep = {};
    centerPosition = {};
    cullingDistanceFactor = 1;
}

void RSceneCulling::StartCullingForLoad() {
    // The items are reset directly, without cancel requests. Every near renderer then counts as a
    // change from hidden to shown and is requested by the sweep below, even if it was active
    // before.
    for (const Item& item : cullingList) item->SetIsActive(false);
    UpdateCull(99999);
}

void RSceneCulling::UpdateCull(int32_t maxCheckCount) {
    sweep.Step(maxCheckCount, cullingList.size(), centerPosition, [this](size_t index) {
        const Item& item = cullingList[index];
        if (!item->renderer) return;
        SetRendererActive(item, CalcDistanceVisible(ModelCullingDistances, cullingDistanceFactor,
                                                    item->cullingDisType, item->position, centerPosition));
    });
}

void RSceneCulling::SetRendererActive(const Item& item, bool isActive) {
    // Without this check a renderer that stays near would be requested again whenever the sweep
    // reaches it.
    if (item->IsActive() == isActive) return;
    item->SetIsActive(isActive);
    if (isActive) {
        sceneMeshs.TryLoadMesh(item->renderer);
        sceneMaterials.TryLoadMaterial(item);
    } else {
        sceneMeshs.TryCancelLoadMesh(item->renderer);
        sceneMaterials.TryCancelLoadMaterial(item);
    }
}

}  // namespace QelEngine::WebGL
