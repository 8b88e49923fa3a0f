#include "scene/RSceneEffects.h"

#include <algorithm>
#include <utility>

#include "assets/SceneObjects.h"
#include "delivery/StringPool.h"

namespace QelEngine::WebGL {

void RSceneEffects::Initialize(RSceneDatas::Data sceneData, const RSceneNodeTree& nodeTree) {
    const auto& nodes = nodeTree.GetEffectNodes();
    for (size_t i = 0; i < nodes.size(); ++i) {
        const RSceneData::EffectItem& item = sceneData->effects[i];
        effectList.push_back({.transform = nodes[i]->transform,
                              .cullingDisType = item.cullingDisType,
                              .position = nodes[i]->transform->Position(),
                              .abName = StringPool::GetString(item.abNameStrId),
                              .assetName = StringPool::GetString(item.assetNameStrId)});
    }
}

void RSceneEffects::Update() {
    sweep.Step(2, effectList.size(), centerPosition, [this](size_t i) {
        EffectItem& item = effectList[i];
        item.SetActive(CalcDistanceVisible(EffectCullingDistances, cullingDistanceFactor, item.cullingDisType,
                                           item.position, centerPosition));
    });
}

void RSceneEffects::EffectItem::SetActive(bool value) {
    if (isActive == value) return;
    if (value && !transform) return;  // without its place it would stay for good
    isActive = value;
    if (value)
        goItemId = SceneObjects::Create(abName, assetName, true, {}, LoadPriority::AttachEffect, transform);
    else
        SceneObjects::Release(std::exchange(goItemId, 0), {}, true);
}

void RSceneEffects::Release() {
    for (EffectItem& item : effectList) item.SetActive(false);
    *this = {};
}

}  // namespace QelEngine::WebGL
