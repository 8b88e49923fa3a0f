/*
 * Drives the workers of one scene through its life: set up, load the base assets, update, and
 * release in two stages. Culling decides which renderers are near and passes them to the mesh and
 * material loaders, while lightmaps and skybox load independently of it. Four reports are counted
 * before the caller is told, and the full assets are requested just before that. A null sceneData
 * marks the scene as empty, and hasRenderers tells whether the renderer workers may still run.
 */
#include "scene/RScene.h"

#include <utility>

#include "delivery/StringPool.h"

namespace QelEngine::WebGL {

// The workers follow the objects of the tree.
void RScene::Initialize(const engine::Ref<engine::Transform>& root, RSceneDatas::Data data,
                        const std::string& name) {
    // The data is stored first because the workers below read it, and the node tree is built
    // before the workers that take it as an argument.
    sceneData = std::move(data);
    sceneName = name;
    hasRenderers = true;
    environment.Initialize(sceneData);
    nodeTree.Initialize(root, sceneData);
    sceneLightmap.Initialize(sceneData);
    skybox.Initialize(sceneData);
    sceneMeshs.Initialize(sceneData, nodeTree);
    sceneMaterials.Initialize(sceneData, nodeTree);
    sceneEffects.Initialize(sceneData, nodeTree);
    reflectionProbes.Initialize(sceneData, nodeTree);
    sceneCulling.Initialize(*sceneData, nodeTree);
    heightFog.Initialize(sceneData);
}

// ---- loading ------------------------------------------------------------------------------------

void RScene::StartLoadBaseAssets(std::function<void(bool)> complete) {
    loadComplete = std::move(complete);
    // One for each loader given `report` below. It is set before they start, so a loader that
    // reports at once is counted correctly. A single failure makes the final result false,
    // whatever the other three say.
    waitLoadAssetsCount = 4;
    auto report = [this](bool success) {
        isLoadBaseAssetsFailed |= !success;
        --waitLoadAssetsCount;
    };
    sceneLightmap.LoadLightmaps(true, report);
    sceneMeshs.StartLoadMesh(report);
    sceneMaterials.StartLoadMaterial(true, report);
    skybox.LoadSkyboxAsset(true, report);
    // The centre must be known before culling, or nearness would be judged from an old position.
    if (focusTransform) sceneCulling.SetCenterPosition(focusTransform->Position());
    sceneCulling.StartCullingForLoad();
    sceneMeshs.Update();
    sceneMaterials.Update();
    CheckBaseAssets();
}

// Not from within the reports: who is told may go on to the next scene at once.
void RScene::CheckBaseAssets() {
    // An empty callback means that no load was started or that its result has already been
    // delivered.
    if (!loadComplete || waitLoadAssetsCount > 0) return;
    // The full assets are requested before the callback, which may release this scene. The
    // exchange empties the member first, so the callback runs once and can itself start a load
    // with a new one.
    LoadHdAssets();
    std::exchange(loadComplete, {})(!isLoadBaseAssetsFailed);
}

void RScene::LoadHdAssets() {
    sceneMaterials.StartLoadMaterial(false, {});
    skybox.LoadSkyboxAsset(false, {});
    sceneLightmap.LoadLightmaps(false, {});
}

void RScene::Update() {
    if (!sceneData) return;
    if (focusTransform) {
        const engine::Vector3 center = focusTransform->Position();
        sceneEffects.SetCenterPosition(center);
        sceneCulling.SetCenterPosition(center);
    }
    sceneLightmap.Update();
    skybox.Update();
    // After ReleaseRenderers these three stay idle while the other workers go on.
    if (hasRenderers) {
        sceneMeshs.Update();
        sceneMaterials.Update();
        sceneCulling.UpdateCull(200);
    }
    sceneEffects.Update();
    reflectionProbes.Update();
    // Last, since the callback may release the scene and no worker should be updated after that.
    CheckBaseAssets();
}

// ---- leaving ------------------------------------------------------------------------------------

// The next scene takes the same objects, meshes and materials; nothing here may touch them any more.
void RScene::ReleaseRenderers() {
    // The flag makes a second call harmless, so Release can call this whether or not the renderers
    // went ahead.
    if (!std::exchange(hasRenderers, false)) return;
    sceneCulling.Release();
    sceneMeshs.Release();
    sceneMaterials.Release();
    nodeTree.ReleaseRenderers();
}

// What sleeps with the scene may restart the client, which releases it again.
void RScene::Release() {
    // sceneData is emptied before the workers are released, so a nested call returns here and does
    // not release them twice.
    if (!std::exchange(sceneData, nullptr)) return;
    sceneName.clear();
    loadComplete = {};
    isLoadBaseAssetsFailed = false;
    ReleaseRenderers();
    sceneEffects.Release();
    nodeTree.Release();
    sceneLightmap.Release();
    skybox.Release();
    reflectionProbes.Release();
    heightFog.Release();
    focusTransform = nullptr;
}

// ---- asking -------------------------------------------------------------------------------------

void RScene::SetCullingDistanceFactor(float factor) {
    sceneCulling.SetCullingDistanceFactor(factor);
    sceneEffects.SetCullingDistanceFactor(factor);
}

std::shared_ptr<RSceneNodeTree::TreeNode> RScene::GetLinkNode(const std::string& name) const {
    if (!sceneData) return nullptr;
    // A matching name whose node cannot be found does not end the search; a later link of the same
    // name may still supply one.
    for (const auto& link : sceneData->links)
        if (StringPool::GetString(link.nameStrId) == name)
            if (auto node = nodeTree.GetLinkNode(link.linkId)) return node;
    return nullptr;
}

engine::Ref<engine::Transform> RScene::GetLinkTransform(const std::string& name) const {
    const auto node = GetLinkNode(name);
    return node ? node->transform : nullptr;
}

void RScene::SetLinkTransformActive(const std::string& name, bool isActive) const {
    RSceneNodeTree::SetNodeIsActive(GetLinkNode(name), isActive);
}

engine::Ref<engine::ReflectionProbe> RScene::GetReflectionProbe() const {
    const auto& nodes = nodeTree.GetRefelctionProbeNodes();
    return nodes.empty() ? nullptr : nodes.front()->reflectionProbe;
}

engine::Vector3 RScene::GetShadowLightRotation() const {
    return sceneData ? sceneData->Float3(sceneData->shadowLightRotationId) : engine::Vector3();
}

}  // namespace QelEngine::WebGL
