/*
 * Pairs the renderer objects of a built node tree with their mesh records and passes them to
 * MeshStreamer.
 */
#include "scene/RSceneMeshs.h"

#include "base/Format.h"

namespace QelEngine::WebGL {

void RSceneMeshs::Initialize(const RSceneDatas::Data& sceneData, const RSceneNodeTree& nodeTree) {
    std::vector<MeshRendererItem> items;
    for (const auto& node : nodeTree.GetRendererNodes()) {
        // The items so far give the index, which holds because the tree makes one renderer node
        // per record in the same order.
        const RSceneData::RendererItem& record = sceneData->renderers[items.size()];
        items.push_back(
            {node->meshRenderer, node->meshFilter, node->meshCollider, record.meshSizeType, record.meshId});
    }
    const std::string place = base::ReplaceAll(sceneData->sceneName, "_main");
    MeshStreamer::Initialize(base::Format("scenes/map/{0}/scenemeshs", place), std::move(items));
}

}  // namespace QelEngine::WebGL
