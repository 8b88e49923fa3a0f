// One scene as it stands in the world: its objects, and what streams their assets in.
#pragma once

#include <functional>
#include <string>

#include "scene/RSceneCulling.h"
#include "scene/RSceneEffects.h"
#include "scene/RSceneEnvironment.h"
#include "scene/RSceneHeightFog.h"
#include "scene/RSceneLightmap.h"
#include "scene/RSceneMaterials.h"
#include "scene/RSceneMeshs.h"
#include "scene/RSceneNodeTree.h"
#include "scene/RSceneReflectionProbes.h"
#include "scene/RSceneSkybox.h"

namespace QelEngine::WebGL {

// For one scene; before and after it, it answers with nothing.
class RScene {
public:
    void Initialize(const engine::Ref<engine::Transform>& root, RSceneDatas::Data data,
                    const std::string& name);
    // Loads what must be there before the scene can be shown, in its small form; the full one follows by
    // itself. `complete` runs as the last thing of this call or of an Update, never for a released scene.
    void StartLoadBaseAssets(std::function<void(bool)> complete);
    void Update();
    void ReleaseRenderers();  // and their assets, ahead of the rest, for the next scene to use
    void Release();

    const std::string& GetSceneName() const { return sceneName; }
    void SetFocusTransform(const engine::Ref<engine::Transform>& transform) { focusTransform = transform; }
    void SetCullingDistanceFactor(float factor);

    engine::Ref<engine::Transform> GetLinkTransform(const std::string& name) const;
    void SetLinkTransformActive(const std::string& name, bool isActive) const;
    engine::Ref<engine::ReflectionProbe> GetReflectionProbe() const;
    engine::Ref<engine::Light> GetHeroLight() const { return nodeTree.GetHeroLight(); }
    engine::Vector3 GetShadowLightRotation() const;  // degrees
    engine::Ref<Kestrel::MinimapCamera> GetMinimapCamera() const { return nodeTree.GetMinimapCamera(); }
    engine::Vector2 TransformWorldToMinimapUV(engine::Vector3 position) const {
        return nodeTree.TransformWorldToMinimapUV(position);
    }
    engine::Vector3 TransformMinimapUVToWorld(engine::Vector2 uv) const {
        return nodeTree.TransformMinimapUVToWorld(uv);
    }

private:
    std::shared_ptr<RSceneNodeTree::TreeNode> GetLinkNode(const std::string& name) const;
    void LoadHdAssets();
    void CheckBaseAssets();

    std::string sceneName;
    RSceneDatas::Data sceneData;  // null while it holds no scene
    RSceneEnvironment environment;
    RSceneNodeTree nodeTree;
    RSceneLightmap sceneLightmap;
    RSceneSkybox skybox;
    RSceneMeshs sceneMeshs;
    RSceneMaterials sceneMaterials;
    RSceneEffects sceneEffects;
    RSceneReflectionProbes reflectionProbes;
    RSceneCulling sceneCulling{sceneMeshs, sceneMaterials};
    RSceneHeightFog heightFog;
    engine::Ref<engine::Transform> focusTransform;

    std::function<void(bool)> loadComplete;
    int32_t waitLoadAssetsCount = 0;  // groups of base assets
    bool isLoadBaseAssetsFailed = false;
    bool hasRenderers = false;
};

}  // namespace QelEngine::WebGL
