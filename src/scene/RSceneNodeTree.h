// Builds the scene objects that a scene's description lists, from those of earlier scenes where it can.
#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "engine/Light.h"
#include "engine/MeshCollider.h"
#include "engine/ReflectionProbe.h"
#include "engine/Renderer.h"
#include "engine/SceneObject.h"
#include "scene/MinimapCamera.h"
#include "scene/RSceneData.h"

namespace QelEngine::WebGL {

class RSceneNodeTree {
public:
    // All objects stand directly under the tree's root; `parent` and `childs` relate those that the scripts
    // switch together. A node isn't whole any more once a script has destroyed a part of it.
    struct TreeNode {
        engine::Ref<engine::SceneObject> sceneObject;
        engine::Ref<engine::Transform> transform;
        TreeNode* parent = nullptr;
        std::vector<std::shared_ptr<TreeNode>> childs;
        bool IsWhole() const { return bool(sceneObject); }
    };
    struct RendererNode : TreeNode {
        engine::Ref<engine::MeshFilter> meshFilter;
        engine::Ref<engine::MeshRenderer> meshRenderer;
        engine::Ref<engine::MeshCollider> meshCollider;  // null unless made for a record with a collider
        int32_t materialId = 0;                          // whose shared material the tree has taken
        bool IsWhole() const {
            return meshFilter && meshRenderer && (meshCollider || meshCollider.InstanceId() == 0);
        }
    };
    struct CameraNode : TreeNode {
        engine::Ref<engine::Camera> camera;
        engine::Ref<Kestrel::MinimapCamera> minimapCamera;
        int32_t minimapTextureWidth = 0, minimapTextureHeight = 0;
        float minimapSnapEulerAnglesY = 0;
        bool IsWhole() const { return bool(camera); }
    };
    struct LightNode : TreeNode {
        engine::Ref<engine::Light> light;
        bool IsWhole() const { return bool(light); }
    };
    struct ReflectionProbeNode : TreeNode {
        engine::Ref<engine::ReflectionProbe> reflectionProbe;
        bool IsWhole() const { return bool(reflectionProbe); }
    };
    template <class Node>
    using Nodes = std::vector<std::shared_ptr<Node>>;

    void Initialize(const engine::Ref<engine::Transform>& root, RSceneDatas::Data sceneData);
    // What scripts have hung on the objects is kept for them, under an inactive one.
    void Release();
    void ReleaseRenderers();   // ahead of the rest, for the next scene to use
    static void OnGameStop();  // forgets the objects kept for later scenes

    // In the order of their records.
    const Nodes<RendererNode>& GetRendererNodes() const { return rendererNodes; }
    const Nodes<TreeNode>& GetEffectNodes() const { return effectNodes; }
    const Nodes<ReflectionProbeNode>& GetRefelctionProbeNodes() const { return reflectionProbeNodes; }

    std::shared_ptr<TreeNode> GetLinkNode(int32_t linkId) const;
    static void SetNodeIsActive(const std::shared_ptr<TreeNode>& node, bool isActive);  // and all below it
    engine::Ref<engine::Light> GetHeroLight() const;  // the scene's first: it casts the hero's shadow
    std::shared_ptr<CameraNode> GetMinimapCameraNode() const;
    engine::Ref<Kestrel::MinimapCamera> GetMinimapCamera() const;
    // Follow the camera at every call. Zeros for a scene without a minimap.
    engine::Vector2 TransformWorldToMinimapUV(engine::Vector3 position) const;
    engine::Vector3 TransformMinimapUVToWorld(engine::Vector2 uv) const;

private:
    // One from the pool, or a new one that `addComponents` completes; in its place and active.
    template <class Node, class AddComponents>
    Node& AddNode(Nodes<Node>& nodes, Nodes<Node>& pool, std::string_view kind,
                  const RSceneData::TransformItem& item, AddComponents addComponents);
    void UpdateNodeTransform(const std::shared_ptr<TreeNode>& node, const RSceneData::TransformItem& item);
    void UpdateParentAndChilds();
    void AddRenderer(const RSceneData::RendererItem& item);
    void AddCamera(const RSceneData::CameraItem& item);
    void AddLight(const RSceneData::LightItem& item);
    void AddReflectionProbe(const RSceneData::ReflectionProbeItem& item);

    engine::Ref<engine::Transform> root;
    RSceneDatas::Data sceneData;
    Nodes<RendererNode> rendererNodes;
    Nodes<TreeNode> effectNodes;
    Nodes<CameraNode> cameraNodes;
    Nodes<LightNode> lightNodes;
    Nodes<ReflectionProbeNode> reflectionProbeNodes;
    Nodes<TreeNode> emptys;
    // The first node of each link id.
    struct LinkNode {
        std::shared_ptr<TreeNode> node;
        int32_t parentLinkId;
    };
    const LinkNode* FindLinkNode(int32_t linkId) const;
    std::vector<LinkNode> linkNodes;
    size_t rendererLinkCount = 0;     // the first of them
    std::vector<int32_t> linkPlaces;  // in `linkNodes` from 1, by the 16 bits of the id; 0 for none
};

}  // namespace QelEngine::WebGL
