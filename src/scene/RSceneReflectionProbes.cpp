/*
 * Pairs the tree's reflection probes with the texture ids of their records by index, since both
 * lists share one order.
 */
#include "scene/RSceneReflectionProbes.h"

namespace QelEngine::WebGL {

void RSceneReflectionProbes::Initialize(RSceneDatas::Data sceneData, const RSceneNodeTree& nodeTree) {
    const auto& nodes = nodeTree.GetRefelctionProbeNodes();
    for (size_t i = 0; i < nodes.size(); ++i)
        textures.Add(nodes[i]->reflectionProbe, sceneData->reflectionProbes[i].guidStrId);
}

}  // namespace QelEngine::WebGL
