/*
 * Builds a scene's objects from its records, reusing sleeping objects of released scenes, and puts
 * them back to sleep on release. Initialize creates the nodes kind by kind, notes their link ids
 * and ties parents to children at the end. Those links live in the nodes alone and let
 * SetNodeIsActive switch a whole branch. The pools are shared by all trees, so a reused node
 * carries old settings, which the Add methods have to overwrite.
 */
#include "scene/RSceneNodeTree.h"

#include <utility>

#include "assets/MaterialDatas.h"
#include "base/Format.h"
#include "delivery/StringPool.h"

namespace QelEngine::WebGL {

using Tree = RSceneNodeTree;

namespace {

// Inactive objects of released scenes; the last released is used first.
struct Pools {
    Tree::Nodes<Tree::RendererNode> rendererNodePools, rendererColliderNodePools;
    Tree::Nodes<Tree::TreeNode> effectNodePools;
    Tree::Nodes<Tree::CameraNode> cameraNodePools;
    Tree::Nodes<Tree::LightNode> lightNodePools;
    Tree::Nodes<Tree::ReflectionProbeNode> reflectionProbeNodePools;
    engine::Ref<engine::SceneObject> leftovers;  // what scripts hung on released objects
};
Pools pools;

}  // namespace

void Tree::OnGameStop() { pools = {}; }

// ---- building -----------------------------------------------------------------------------------

void Tree::Initialize(const engine::Ref<engine::Transform>& newRoot, RSceneDatas::Data data) {
    root = newRoot;
    sceneData = std::move(data);
    // One entry for each 16-bit link id. 0 means that no node has it, and any other value is the
    // position in linkNodes plus one.
    linkPlaces.assign(1 << 16, 0);
    for (const auto& item : sceneData->renderers) AddRenderer(item);
    // Renderers are added first, so the entries below this count are theirs. ReleaseRenderers
    // tells them from the rest by it.
    rendererLinkCount = linkNodes.size();
    for (const auto& item : sceneData->effects)
        AddNode(effectNodes, pools.effectNodePools, "effect", item.transform, [](TreeNode&) {});
    for (const auto& item : sceneData->cameras) AddCamera(item);
    for (const auto& item : sceneData->lights) AddLight(item);
    for (const auto& item : sceneData->reflectionProbes) AddReflectionProbe(item);
    // Stays empty, so these are always created anew; Release destroys them instead of pooling
    // them.
    Nodes<TreeNode> noPool;
    for (const auto& item : sceneData->emptys) AddNode(emptys, noPool, "empty", item, [](TreeNode&) {});
    // Last, because a parent may be listed after its child or be of another kind.
    UpdateParentAndChilds();
}

// Null when there is none.
template <class Node>
static std::shared_ptr<Node> TakePooled(Tree::Nodes<Node>& pool) {
    while (!pool.empty()) {
        std::shared_ptr<Node> node = std::move(pool.back());
        pool.pop_back();
        // A node that lost something it needs is dropped with its object, and the next one is
        // tried.
        if (node->IsWhole()) return node;
        engine::Destroy(node->sceneObject);
    }
    return nullptr;
}

template <class Node, class AddComponents>
Node& Tree::AddNode(Nodes<Node>& nodes, Nodes<Node>& pool, std::string_view kind,
                    const RSceneData::TransformItem& item, AddComponents addComponents) {
    // A pooled node keeps its components and its old name, so only a new one gets them. Whatever
    // the record decides has to be set by the caller in both cases.
    std::shared_ptr<Node> node = TakePooled(pool);
    if (!node) {
        node = std::make_shared<Node>();
        node->sceneObject =
            engine::SceneObject::Create(base::Format("{0}_{1}", kind, nodes.size()), &root->Owner());
        node->transform = &node->sceneObject->Transform();
        addComponents(*node);
    }
    UpdateNodeTransform(node, item);
    // Woken after its transform, tag and layer are set, so that whatever wakes doesn't see those
    // of the former scene.
    node->sceneObject->SetActive(true);
    nodes.push_back(std::move(node));
    return *nodes.back();
}

void Tree::UpdateNodeTransform(const std::shared_ptr<TreeNode>& node, const RSceneData::TransformItem& item) {
    engine::Transform& transform = *node->transform;
    transform.SetPlace(sceneData->Float3(item.positionId));
    transform.SetLocalRotation(sceneData->Rotation(item.rotationId));
    transform.SetLocalScale(sceneData->Float3(item.scaleId));
    node->sceneObject->tag = StringPool::GetString(item.tagStrId);
    node->sceneObject->layer = item.layer;
    // The cast turns a negative id into a valid index: -1 becomes 65535.
    int32_t& place = linkPlaces[uint16_t(item.linkId)];
    // The first node with an id keeps it. A later one isn't listed in linkNodes at all, so it gets
    // no parent and can't be found by its id.
    if (place != 0) return;
    linkNodes.push_back({node, item.parentLinkId});
    // Read after the push, so the first node gets 1 and 0 stays free for none.
    place = int32_t(linkNodes.size());
}

void Tree::UpdateParentAndChilds() {
    for (const auto& [node, parentLinkId] : linkNodes) {
        const LinkNode* found = FindLinkNode(parentLinkId);
        if (!found) continue;
        // A node below itself could never be switched. Those that have no link share an id, often as parent,
        // too.
        const TreeNode* above = found->node.get();
        while (above && above != node.get()) above = above->parent;
        if (above) continue;
        node->parent = found->node.get();
        node->parent->childs.push_back(node);
    }
}

void Tree::AddRenderer(const RSceneData::RendererItem& item) {
    // Two pools, since the collider is added only when an object is made: a node from the wrong
    // pool would lack one or have one too many.
    auto& pool = item.useCollider ? pools.rendererColliderNodePools : pools.rendererNodePools;
    RendererNode& node = AddNode(rendererNodes, pool, "renderer", item.transform, [&](RendererNode& made) {
        made.meshFilter = made.sceneObject->AddComponent<engine::MeshFilter>();
        made.meshRenderer = made.sceneObject->AddComponent<engine::MeshRenderer>();
        if (item.useCollider) made.meshCollider = made.sceneObject->AddComponent<engine::MeshCollider>();
    });
    engine::MeshRenderer& renderer = *node.meshRenderer;
    renderer.lightmapIndex = item.lightmapIndex == 255 ? -1 : item.lightmapIndex;
    renderer.lightmapScaleOffset = sceneData->Float4(item.lightmapScaleOffsetId);
    // Kept so that ReleaseRenderers can give back the reference taken on the next line.
    node.materialId = item.materialId;
    renderer.SetSharedMaterial(MaterialDatas::GetSharedMaterial(item.materialId));
    renderer.reflectionProbeUsage = item.reflectionProbeUsage;
    renderer.lightProbeUsage = item.lightProbeUsage;
    renderer.renderingLayerMask = int32_t(item.renderingLayerMask);
}

void Tree::AddCamera(const RSceneData::CameraItem& item) {
    CameraNode& node =
        AddNode(cameraNodes, pools.cameraNodePools, "camera", item.transform,
                [](CameraNode& made) { made.camera = made.sceneObject->AddComponent<engine::Camera>(); });
    engine::Camera& camera = *node.camera;
    // A minimap's camera never draws; one used again doesn't wake again to be switched off.
    camera.SetEnabled(item.enabled && !item.isMinimapCamera);
    camera.orthographic = item.orthographic;
    camera.orthographicSize = item.orthographicSize;
    camera.clearFlags = engine::CameraClear(item.clearFlags);
    camera.backgroundColor = sceneData->Color(item.colorId);
    camera.cullingMask = item.cullingMask;
    camera.fieldOfView = item.fieldOfView;
    camera.nearClipPlane = item.nearClipPlane;
    camera.farClipPlane = item.farClipPlane;
    camera.depth = item.depth;
    // Kept in the node as well, because the conversions between world and minimap work from these
    // fields.
    node.minimapTextureWidth = item.minimapTextureWidth;
    node.minimapTextureHeight = item.minimapTextureHeight;
    node.minimapSnapEulerAnglesY = item.minimapSnapEulerAnglesY;
    if (!item.isMinimapCamera) {
        // At once: another scene may want one here before this frame ends.
        engine::DestroyImmediate(std::exchange(node.minimapCamera, nullptr));
        return;
    }
    // A reused node may have one already, which is then shown with the new values.
    node.minimapCamera = node.sceneObject->GetOrAdd<Kestrel::MinimapCamera>();
    node.minimapCamera->Show(item.minimapTextureWidth, item.minimapTextureHeight,
                             item.minimapSnapEulerAnglesY);
}

// The order of the records matters: GetHeroLight returns the light that was added first.
void Tree::AddLight(const RSceneData::LightItem& item) {
    engine::Light& light =
        *AddNode(lightNodes, pools.lightNodePools, "light", item.transform, [](LightNode& made) {
             made.light = made.sceneObject->AddComponent<engine::Light>();
         }).light;
    light.type = engine::LightType(item.type);
    light.color = sceneData->Color(item.colorId);
    light.intensity = item.intensity;
    light.cullingMask = item.cullingMask;
    light.renderingLayerMask = item.renderingLayerMask;
}

void Tree::AddReflectionProbe(const RSceneData::ReflectionProbeItem& item) {
    engine::ReflectionProbe& probe =
        *AddNode(reflectionProbeNodes, pools.reflectionProbeNodePools, "reflectionprobe", item.transform,
                 [](ReflectionProbeNode& made) {
                     made.reflectionProbe = made.sceneObject->AddComponent<engine::ReflectionProbe>();
                 })
             .reflectionProbe;
    probe.mode = engine::ReflectionProbeMode::Custom;
    probe.importance = item.importance;
    probe.intensity = item.intensity;
    probe.blendDistance = item.blendDistance;
    probe.size = sceneData->Float3(item.sizeId);
    probe.center = sceneData->Float3(item.centerId);
}

// ---- releasing ----------------------------------------------------------------------------------

// The object sleeps by then, so that nothing on it does so once more.
static void TakeOffLeftovers(const engine::SceneObject& object) {
    if (object.Children().empty()) return;
    if (!pools.leftovers) {
        pools.leftovers = engine::SceneObject::Create("leftovers", object.Parent());
        // Asleep from the start, so what is moved below it doesn't wake again.
        pools.leftovers->SetActive(false);
    }
    // A copy, because SetParent changes the list of children that the loop would be going through.
    const std::vector<engine::Ref<engine::SceneObject>> children(object.Children().begin(),
                                                                 object.Children().end());
    for (const auto& child : children) child->SetParent(pools.leftovers, false);
}

// Whoever sleeps with it may destroy it.
static void PutToSleep(const engine::Ref<engine::SceneObject>& object) {
    if (object) object->SetActive(false);
    if (object) TakeOffLeftovers(*object);
}

template <class Node, class GiveBack>
static void ReleaseNodes(Tree::Nodes<Node>& nodes, GiveBack giveBack) {
    // The tree's list is emptied before any object sleeps, so code that this sets off finds no
    // half-released nodes in it.
    for (const std::shared_ptr<Node>& node : std::exchange(nodes, {})) {
        // Cut here because a pooled node must come back without links. Otherwise it would switch
        // objects of an old scene, and parent would point to a node that may be gone.
        node->parent = nullptr;
        node->childs.clear();
        giveBack(node);
    }
}

template <class Node>
static void ReleaseInto(Tree::Nodes<Node>& pool, Tree::Nodes<Node>& nodes) {
    ReleaseNodes(nodes, [&](const std::shared_ptr<Node>& node) {
        PutToSleep(node->sceneObject);
        pool.push_back(node);
    });
}

// May follow a separate ReleaseRenderers: the renderer list is empty by then, so no material is
// given back twice. The link tables are cleared first, so FindLinkNode finds nothing while the
// objects go to sleep.
void Tree::Release() {
    root = nullptr;
    sceneData = nullptr;
    linkNodes.clear();
    linkPlaces.clear();
    ReleaseRenderers();
    ReleaseInto(pools.effectNodePools, effectNodes);
    ReleaseInto(pools.cameraNodePools, cameraNodes);
    ReleaseInto(pools.lightNodePools, lightNodes);
    ReleaseInto(pools.reflectionProbeNodePools, reflectionProbeNodes);
    ReleaseNodes(emptys, [](const std::shared_ptr<TreeNode>& node) {
        PutToSleep(node->sceneObject);
        engine::Destroy(node->sceneObject);
    });
}

// Lets go of the renderers while the other nodes stay. Their link entries remain but hold null,
// which SetNodeIsActive accepts, so the positions in linkPlaces still fit. The remaining nodes
// lose all their children, since a renderer may be among them.
void Tree::ReleaseRenderers() {
    // Whoever switches this scene's links from now on mustn't reach the next one's objects.
    for (size_t i = 0; i < linkNodes.size(); ++i)
        if (i < rendererLinkCount)
            linkNodes[i].node = nullptr;
        else
            linkNodes[i].node->childs.clear();
    ReleaseNodes(rendererNodes, [](const std::shared_ptr<RendererNode>& node) {
        // Set to 0 along with the release, so that the pooled node doesn't keep an id whose
        // reference is gone.
        MaterialDatas::ReleaseSharedMaterial(std::exchange(node->materialId, 0));
        // A pooled renderer must not hold on to the material and mesh of a scene that is gone.
        if (node->meshRenderer) node->meshRenderer->SetSharedMaterial(nullptr);
        if (node->meshFilter) node->meshFilter->SetSharedMesh(nullptr);
        PutToSleep(node->sceneObject);
        if (node->meshCollider) node->meshCollider->sharedMesh = nullptr;
        auto& pool = node->meshCollider ? pools.rendererColliderNodePools : pools.rendererNodePools;
        pool.push_back(node);
    });
}

// ---- asking -------------------------------------------------------------------------------------

const Tree::LinkNode* Tree::FindLinkNode(int32_t linkId) const {
    // The tables are empty before Initialize and after Release. An id beyond 16 bits is refused,
    // or it would wrap around to a stranger's: 70000 would become 4464.
    if (linkPlaces.empty() || linkId != int16_t(linkId)) return nullptr;
    const int32_t place = linkPlaces[uint16_t(linkId)];
    return place == 0 ? nullptr : &linkNodes[size_t(place) - 1];
}
std::shared_ptr<Tree::TreeNode> Tree::GetLinkNode(int32_t linkId) const {
    // An entry can be found and still hold null, once ReleaseRenderers has run.
    const LinkNode* found = FindLinkNode(linkId);
    return found ? found->node : nullptr;
}

void Tree::SetNodeIsActive(const std::shared_ptr<TreeNode>& node, bool isActive) {
    if (!node) return;
    // Listed first: what wakes or sleeps may change the scene.
    Nodes<TreeNode> nodes{node};
    for (size_t i = 0; i < nodes.size(); ++i) {
        // A copy and not a reference, because the insert may move the vector's storage. The list
        // grows while it is walked, parents before their children, and comes to an end since
        // UpdateParentAndChilds lets no node be below itself.
        const std::shared_ptr<TreeNode> at = nodes[i];
        nodes.insert(nodes.end(), at->childs.begin(), at->childs.end());
    }
    // The list shares ownership of the nodes, so they outlive a release that a switch sets off; an
    // object destroyed on the way is passed over.
    for (const std::shared_ptr<TreeNode>& each : nodes)
        if (each->sceneObject) each->sceneObject->SetActive(isActive);
}

engine::Ref<engine::Light> Tree::GetHeroLight() const {
    return lightNodes.empty() ? nullptr : lightNodes.front()->light;
}

std::shared_ptr<Tree::CameraNode> Tree::GetMinimapCameraNode() const {
    // The first camera in record order that still has both components, so further minimap cameras
    // in a scene aren't used.
    for (const std::shared_ptr<CameraNode>& node : cameraNodes)
        if (node->minimapCamera && node->camera) return node;
    return nullptr;
}
engine::Ref<Kestrel::MinimapCamera> Tree::GetMinimapCamera() const {
    const auto node = GetMinimapCameraNode();
    return node ? node->minimapCamera : nullptr;
}

// Shared with YawOf by both conversions, so that the way to the map and the way back use the same
// square and rotation.
static Kestrel::MinimapSquare SquareOf(const Tree::CameraNode& node) {
    return Kestrel::MinimapSquare::Of(*node.camera, node.minimapTextureWidth, node.minimapTextureHeight);
}
static float YawOf(const Tree::CameraNode& node) {
    return Kestrel::MinimapYaw(node.minimapSnapEulerAnglesY, *node.camera);
}
engine::Vector2 Tree::TransformWorldToMinimapUV(engine::Vector3 position) const {
    const auto node = GetMinimapCameraNode();
    // Without a minimap camera the result is a default vector and no error. Who must tell the two
    // apart asks GetMinimapCameraNode first.
    return node ? SquareOf(*node).WorldToUV(position, YawOf(*node)) : engine::Vector2();
}
engine::Vector3 Tree::TransformMinimapUVToWorld(engine::Vector2 uv) const {
    const auto node = GetMinimapCameraNode();
    return node ? SquareOf(*node).UVToWorld(uv, YawOf(*node)) : engine::Vector3();
}

}  // namespace QelEngine::WebGL
