/*
 * Creates a scene's effects when the centre position comes within their culling distance and gives
 * them back when it leaves. Initialize copies what each effect needs from its node and its record,
 * Update tests some of them at each call, and SetActive turns a change of visibility into a
 * request or a release. A failed request is repeated after a pause while the effect is still
 * wanted.
 */
#include "scene/RSceneEffects.h"

#include <algorithm>
#include <utility>

#include "assets/SceneObjects.h"
#include "core/QELScheduler.h"
#include "delivery/StringPool.h"

namespace QelEngine::WebGL {

// Node i belongs to record i, so the node tree must come from the same sceneData and keep the
// order of its effects.
void RSceneEffects::Initialize(RSceneDatas::Data sceneData, const RSceneNodeTree& nodeTree) {
    const auto& nodes = nodeTree.GetEffectNodes();
    for (size_t i = 0; i < nodes.size(); ++i) {
        const RSceneData::EffectItem& item = sceneData->effects[i];
        const auto effect = std::make_shared<EffectItem>();
        effect->transform = nodes[i]->transform;
        effect->cullingDisType = item.cullingDisType;
        effect->position = nodes[i]->transform->Position();
        effect->abName = StringPool::GetString(item.abNameStrId);
        effect->assetName = StringPool::GetString(item.assetNameStrId);
        effectList.push_back(effect);
    }
}

void RSceneEffects::Update() {
    sweep.Step(2, effectList.size(), centerPosition, [this](size_t i) {
        if (i >= effectList.size()) return;  // one that woke has ended the scene
        // A copy of the pointer, because waking may release the scene and clear effectList while
        // this item is still in use.
        const auto item = effectList[i];
        item->SetActive(CalcDistanceVisible(EffectCullingDistances, cullingDistanceFactor,
                                            item->cullingDisType, item->position, centerPosition));
    });
}

void RSceneEffects::EffectItem::SetActive(bool value) {
    if (isActive == value) return;
    if (value && !transform) return;  // without its place it would stay for good
    isActive = value;
    if (value)
        Create();
    else
        SceneObjects::Release(std::exchange(goItemId, 0), {}, true);
}

void RSceneEffects::EffectItem::Create() {
    auto complete = [self = weak_from_this()](int32_t id, const engine::Ref<engine::SceneObject>&) {
        if (const auto item = self.lock(); item && id == 0) item->CreateLater();
    };
    goItemId = SceneObjects::Create(abName, assetName, true, Callback_int_SceneObject(complete),
                                    LoadPriority::AttachEffect, transform);
}

// The template couldn't be had. The hero may stand beside it until the network is back.
void RSceneEffects::EffectItem::CreateLater() {
    // The id ties the retry to its request. If request 7 fails and the hero leaves and returns,
    // goItemId is 9, and the retry for 7 does nothing.
    auto retry = [self = weak_from_this(), failedId = goItemId] {
        const auto item = self.lock();
        if (item && item->goItemId == failedId && item->isActive && item->transform) item->Create();
    };
    QelEngine::QELScheduler::Instance().Delay(retry, SceneObjects::GivenUpPause);
}

// The items are switched off first, since dropping the list alone would not give their objects
// back to SceneObjects.
void RSceneEffects::Release() {
    for (const auto& item : effectList) item->SetActive(false);
    *this = {};
}

}  // namespace QelEngine::WebGL
