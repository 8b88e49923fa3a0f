/*
 * Builds small scenes from records written in the tests and checks the objects that a node tree
 * makes of them. A record is turned into bytes, read back as scene data and set up below one root
 * object. Nodes that a tree releases are handed to scenes built later, so many tests build,
 * release and build again, then look for anything left over from the scene before. The others deal
 * with links between nodes, with settings copied from the records, and with the minimap camera,
 * which is reached both through its tree and through a static instance.
 */
#include "scene/RSceneNodeTree.h"

#include "assets/MaterialWorld.h"
#include "content/SceneData.h"
#include "delivery/StringPool.h"
#include "root/LuaBinder.h"
#include "scene/RegisterTypes.h"
#include "script/DelegateFactory.h"
#include "support/ScriptState.h"

using namespace QelEngine::WebGL;
using engine::Vector2;
using engine::Vector3;
using Tree = RSceneNodeTree;

namespace {

class SceneNodes : public test::MaterialWorld {
protected:
    SceneNodes() {
        scene::RegisterTypes(world.engine.types);
        Publish();
    }
    ~SceneNodes() override { Tree::OnGameStop(); }

    // The scene is written before the string table, because writing it takes the table along. The
    // tree isn't released here: a test that builds twice has to release it or move it away in
    // between.
    void Build(const content::Scene& scene) {
        auto& strings = release.configuration.strings;
        const content::Bytes bytes = content::WriteScene(scene, strings);
        const content::Bytes texts = strings.Write();
        StringPool::ReadDataInBuffer(base::ByteReader(texts));
        // All scenes go by the same name "scene" here, so what is kept of an earlier one is
        // dropped before the next is created.
        RSceneDatas::OnGameStop();
        tree.Initialize(&root->Transform(), RSceneDatas::CreateSceneData("scene", base::ByteReader(bytes)));
    }
    std::vector<std::string> RendererNames() const {
        std::vector<std::string> names;
        for (const auto& node : tree.GetRendererNodes()) names.push_back(node->sceneObject->Name());
        return names;
    }
    // The link has to exist in the tree, as the node found is used without a check for null.
    bool IsActive(int32_t linkId) const { return tree.GetLinkNode(linkId)->sceneObject->IsActive(); }

    engine::Ref<engine::SceneObject> root = engine::SceneObject::Create("Main");
    Tree tree;
};

// The camera stands above x 10, z 20, which is therefore the middle of the map. With an
// orthographic size of 100 the map is 200 units high, and just as wide at 512 by 512.
content::Scene::Camera Minimap(float angle = 0) {
    // Looks down.
    return {.node = {.position = {10, 50, 20}, .rotation = {0.70710678f, 0, 0, 0.70710678f}},
            .orthographic = true,
            .orthographicSize = 100,
            .minimap = true,
            .minimapWidth = 512,
            .minimapHeight = 512,
            .minimapAngle = angle};
}

void ExpectNear(Vector2 found, Vector2 expected) {
    EXPECT_NEAR(found.x, expected.x, 1e-4);
    EXPECT_NEAR(found.y, expected.y, 1e-4);
}
void ExpectNear(Vector3 found, Vector3 expected) {
    EXPECT_LT((found - expected).Length(), 1e-3) << found.x << ' ' << found.y << ' ' << found.z;
}

// Expects the pool to hand out the node released last, with nodes that have a collider kept apart
// from those without.
TEST_F(SceneNodes, ServeTheNextSceneLastReleasedFirst) {
    Build({.name = "a", .renderers = {{.node = {}}, {.node = {}, .collider = true}, {.node = {}}}});
    EXPECT_EQ(RendererNames(), (std::vector<std::string>{"renderer_0", "renderer_1", "renderer_2"}));
    // A copy of the list, so the nodes can still be compared after the tree has let go of them.
    const auto released = tree.GetRendererNodes();
    EXPECT_TRUE(released[1]->meshCollider && !released[0]->meshCollider);
    tree.Release();
    for (const auto& node : released) EXPECT_FALSE(node->sceneObject->IsActive());

    Build({.name = "b",
           .renderers = {{.node = {.tag = "Wall", .layer = 8, .position = {1, 2, 3}}},
                         {.node = {}},
                         {.node = {}},
                         {.node = {}, .collider = true}}});
    // Names stay from when a node was made. The plain nodes come back as 2, then 0; the third
    // plain record finds none left and gets a new node, named renderer_2 after its place; the one
    // with a collider gets renderer_1.
    EXPECT_EQ(RendererNames(),
              (std::vector<std::string>{"renderer_2", "renderer_0", "renderer_2", "renderer_1"}));
    const auto& first = tree.GetRendererNodes()[0];
    EXPECT_EQ(first, released[2]);
    EXPECT_TRUE(first->sceneObject->IsActive());
    EXPECT_EQ(std::pair(first->sceneObject->tag, first->sceneObject->layer),
              std::pair(std::string("Wall"), 8));
    EXPECT_EQ(first->transform->Position(), (Vector3{1, 2, 3}));
}

TEST_F(SceneNodes, DestroyedWithTheirRootAreNotUsedAgain) {
    Build({.name = "a", .renderers = {{.node = {}}}, .lights = {{.node = {}}}, .empties = {{}}});
    tree.Release();
    Build({.name = "a", .renderers = {{.node = {}}, {.node = {}}}, .lights = {{.node = {}}}});
    // The root goes while the tree still uses its nodes, so the release that follows is given
    // nodes whose objects are gone.
    engine::DestroyImmediate(root);
    tree.Release();
    root = engine::SceneObject::Create("Main");
    Build({.name = "a", .renderers = {{.node = {}}}, .lights = {{.node = {}}}});
    // One new renderer and one new light. A dead node taken from the pool would be missing from
    // this count.
    EXPECT_EQ(root->Children().size(), 2u);
    EXPECT_TRUE(tree.GetHeroLight()->IsActiveAndEnabled());
}

TEST_F(SceneNodes, HoldTheirMaterialsOnlyWhileInUse) {
    Build({.name = "a",
           .renderers = {{.node = {},
                          .material = steel,
                          .lightmap = 3,
                          .lightmapScaleOffset = {1, 2, 3, 4},
                          .reflectionProbes = 1,
                          .lightProbes = 2,
                          .renderingLayers = 0x8001},
                         {.node = {}, .material = steel},
                         {.node = {}, .material = 9999}}});
    const auto nodes = tree.GetRendererNodes();
    const engine::MeshRenderer& renderer = *nodes[0]->meshRenderer;
    EXPECT_TRUE(renderer.SharedMaterial());
    EXPECT_EQ(renderer.lightmapIndex, 3);
    EXPECT_EQ(renderer.lightmapScaleOffset, (engine::Vector4{1, 2, 3, 4}));
    // 0x8001 is 32769, which would turn negative if it went through a signed 16-bit number on its
    // way.
    EXPECT_EQ(
        std::tuple(renderer.reflectionProbeUsage, renderer.lightProbeUsage, renderer.renderingLayerMask),
        std::tuple(1, 2, 0x8001));
    EXPECT_EQ(nodes[1]->meshRenderer->lightmapIndex, -1);
    EXPECT_FALSE(nodes[2]->meshRenderer->SharedMaterial());
    // Two renderers share the steel material and it counts once; the id 9999 leads to no material
    // and adds nothing.
    EXPECT_EQ(MaterialDatas::GetCounts().usingMaterialCount, 1);

    nodes[0]->meshFilter->SetSharedMesh(engine::CreateAsset<engine::Mesh>());
    // Renderers are released on their own first, so the full release meets them a second time. The
    // count must still end at 0, and a node must keep neither material nor mesh for its next
    // scene.
    tree.ReleaseRenderers();
    tree.Release();
    EXPECT_EQ(MaterialDatas::GetCounts().usingMaterialCount, 0);
    EXPECT_FALSE(renderer.SharedMaterial());
    EXPECT_FALSE(nodes[0]->meshFilter->SharedMesh());
    EXPECT_FALSE(world.Logged("BigBug"));
}

TEST_F(SceneNodes, AreSwitchedWithThoseBelowThem) {
    // Link 1 names itself as parent, and 2 is below 4, 4 below 3, 3 below 2, which makes a ring.
    // Link 2 is also given twice. Walking up or down these links without a stop would never end.
    Build({.name = "a",
           .renderers = {{.node = {.link = 1, .parent = 1}}, {.node = {.link = 2, .parent = 4}}},
           .effects = {{.node = {.link = 3, .parent = 2}}},
           .empties = {{.link = 4, .parent = 3}, {.link = 5, .parent = 3}, {.link = 2, .parent = 1}}});
    EXPECT_EQ(tree.GetLinkNode(2), tree.GetRendererNodes()[1]);  // the first of two
    EXPECT_EQ(tree.GetLinkNode(6), nullptr);
    // A null node is accepted, so the result of GetLinkNode can be passed on even for an unknown
    // link.
    Tree::SetNodeIsActive(nullptr, false);
    Tree::SetNodeIsActive(tree.GetLinkNode(1), false);  // its own parent
    EXPECT_TRUE(!IsActive(1) && IsActive(2));
    Tree::SetNodeIsActive(tree.GetLinkNode(3), false);
    // Only 3 and its child 5 are checked. Whether 2 and 4 go off too depends on where the ring was
    // cut.
    EXPECT_TRUE(!IsActive(3) && !IsActive(5));
    Tree::SetNodeIsActive(tree.GetLinkNode(4), true);  // 2, 3 and 4 go round; one of the three is on top
    Tree::SetNodeIsActive(tree.GetLinkNode(3), true);
    EXPECT_TRUE(IsActive(2) && IsActive(3) && IsActive(5));
}

TEST_F(SceneNodes, AreOutOfTheLastScenesReach) {
    Build({.name = "a",
           .renderers = {{.node = {.link = 1}}, {.node = {.link = 2, .parent = 3}}},
           .empties = {{.link = 3}}});
    // Gives back the renderers alone; the empty node with link 3 stays with the tree, as is
    // checked below.
    tree.ReleaseRenderers();
    Tree last = std::exchange(tree, {});
    Build({.name = "b", .renderers = {{.node = {.link = 1}}, {.node = {.link = 2}}}});
    // The new scene now uses the nodes that links 1 and 2 stood for. Switching them through the
    // old tree must not reach them, nor may releasing the old tree later.
    for (const int32_t link : {1, 2, 3}) Tree::SetNodeIsActive(last.GetLinkNode(link), false);
    EXPECT_TRUE(IsActive(1) && IsActive(2));
    EXPECT_TRUE(last.GetLinkNode(3));
    last.Release();
    EXPECT_TRUE(IsActive(1) && IsActive(2));
}

TEST_F(SceneNodes, TakeTheSettingsOfTheirRecords) {
    EXPECT_FALSE(tree.GetHeroLight());
    Build({.name = "a",
           .cameras = {{.node = {}, .enabled = false, .clearFlags = 2, .color = {0, 1, 0, 1}, .depth = 3}},
           .lights = {{.node = {}, .type = 1, .color = {1, 0, 0, 1}, .intensity = 2, .cullingMask = 5},
                      {.node = {}}},
           .reflectionProbes = {
               {.node = {}, .cubemap = "sky", .importance = 4, .blendDistance = 2, .size = {4, 5, 6}}}});
    const engine::Light& light = *tree.GetHeroLight();
    // The recorded numbers have to match the engine's values: type 1 is Directional here, and
    // clearFlags 2 is Depth below.
    EXPECT_EQ(light.type, engine::LightType::Directional);
    EXPECT_EQ(light.color, (engine::Color{1, 0, 0, 1}));
    EXPECT_EQ(std::pair(light.intensity, light.cullingMask), std::pair(2.0f, 5));
    const engine::ReflectionProbe& probe = *tree.GetRefelctionProbeNodes().at(0)->reflectionProbe;
    // The record has a cubemap but sets no mode, and Custom is what comes out.
    EXPECT_EQ(probe.mode, engine::ReflectionProbeMode::Custom);
    EXPECT_EQ(std::pair(probe.importance, probe.blendDistance), std::pair(4, 2.0f));
    EXPECT_EQ(probe.size, (Vector3{4, 5, 6}));
    const auto camera = root->GetInChildren<engine::Camera>().at(0);
    EXPECT_FALSE(camera->IsEnabled());
    EXPECT_EQ(camera->clearFlags, engine::CameraClear::Depth);
    EXPECT_EQ(camera->backgroundColor, (engine::Color{0, 1, 0, 1}));
    EXPECT_EQ(camera->depth, 3);
}

TEST_F(SceneNodes, AMinimapCameraNeverDrawsAndGoesWithItsScene) {
    Build({.name = "a", .cameras = {Minimap()}});
    const auto minimap = tree.GetMinimapCamera();
    const auto camera = tree.GetMinimapCameraNode()->camera;
    EXPECT_EQ(Kestrel::MinimapCamera::Instance(), minimap);
    // The record doesn't turn the camera off; a plain record gives an enabled one, as the third
    // scene shows. It is the minimap that keeps it from drawing.
    EXPECT_FALSE(camera->IsEnabled());

    tree.Release();
    Build({.name = "b", .cameras = {Minimap(30)}});
    // The same component serves the second scene, so its angle has to be taken anew from the
    // record.
    EXPECT_EQ(tree.GetMinimapCamera(), minimap);
    EXPECT_EQ(minimap->snapEulerAnglesY, 30);
    EXPECT_FALSE(camera->IsEnabled());

    tree.Release();
    // The camera's node is used again for an ordinary camera: it has to be enabled, and the
    // minimap component has to be gone. Without a minimap both conversions give zero.
    Build({.name = "c", .cameras = {{.node = {}}}});
    EXPECT_TRUE(camera->IsEnabled());
    EXPECT_TRUE(!minimap && !tree.GetMinimapCamera() && !Kestrel::MinimapCamera::Instance());
    EXPECT_EQ(tree.TransformWorldToMinimapUV({1, 2, 3}), Vector2());
    EXPECT_EQ(tree.TransformMinimapUVToWorld({1, 2}), Vector3());

    tree.Release();  // and back before the frame has ended
    Build({.name = "d", .cameras = {Minimap()}});
    // Ends the frame in which one minimap was removed and another made. A removal put off until
    // now must not hit the new one.
    world.Step();
    EXPECT_TRUE(tree.GetMinimapCamera());
}

TEST_F(SceneNodes, TheMinimapIsThatOfTheLastScene) {
    const auto instance = [] { return Kestrel::MinimapCamera::Instance(); };
    Tree next;
    // Two trees take turns. The first two passes need new nodes, as the first scene is still alive
    // during the second; from the third on the nodes come from the scene before last. Releasing
    // the older scene must leave the newer one's instance in place.
    for (int i = 0; i < 4; ++i) {  // each is built while the one before lives, from what an earlier one left
        Build({.name = "a", .cameras = {Minimap(), {.node = {}}}});
        EXPECT_EQ(instance(), tree.GetMinimapCamera());
        next.Release();
        EXPECT_EQ(instance(), tree.GetMinimapCamera());
        std::swap(tree, next);
    }
    Build({.name = "b", .cameras = {Minimap()}});
    next.Release();
    Tree other = std::exchange(tree, {});
    // Taking the minimap off a reused node must not clear the instance, which by now belongs to
    // the other tree.
    Build({.name = "c", .cameras = {{.node = {}}, {.node = {}}}});  // one of them had a map
    EXPECT_EQ(instance(), other.GetMinimapCamera());
    other.Release();
}

TEST_F(SceneNodes, TheMinimapMapsPlacesBothWays) {
    struct Case {
        float angle;
        int width;
        Vector3 world;
        Vector2 uv;
    };
    // 100 units to the side are 100 / 200 = 0.5 at a width of 512, but 100 / 400 = 0.25 at 1024,
    // where the map is twice as wide; 50 units down in z are -0.25 in both. Turned by 90 degrees,
    // a step along x shows up in the second coordinate.
    for (const Case& c :
         {Case{0, 512, {10, 7, 20}, {0, 0}}, Case{0, 512, {110, 7, 20}, {0.5f, 0}},
          Case{0, 1024, {110, 7, -30}, {0.25f, -0.25f}}, Case{90, 512, {110, 7, 20}, {0, 0.5f}}}) {
        auto camera = Minimap(c.angle);
        camera.minimapWidth = c.width;
        Build({.name = "a", .cameras = {camera}});
        // A map position has no height, so the way back ends at y 0 although the place started at
        // 7.
        const Vector3 ground{c.world.x, 0, c.world.z};
        ExpectNear(tree.TransformWorldToMinimapUV(c.world), c.uv);
        ExpectNear(tree.TransformMinimapUVToWorld(c.uv), ground);
        ExpectNear(tree.GetMinimapCamera()->TransformWorldToUV(c.world), c.uv);
        ExpectNear(tree.GetMinimapCamera()->TransformUVToWorld(c.uv), ground);
        tree.Release();
    }
}

TEST_F(SceneNodes, AMinimapWithoutAngleTakesItsCameras) {
    auto camera = Minimap();
    camera.node.rotation = {0.5f, 0.5f, -0.5f, 0.5f};  // turned by 90 degrees, then down
    Build({.name = "a", .cameras = {camera}});
    const auto minimap = tree.GetMinimapCamera();
    // The recorded angle is 0, so the turn of 90 degrees can only come from the camera's rotation.
    EXPECT_NEAR(minimap->snapEulerAnglesY, 90, 1e-3);

    // The tree follows the camera, the component only when told.
    tree.GetMinimapCameraNode()->transform->SetPosition({110, 50, 20});
    ExpectNear(tree.TransformWorldToMinimapUV({110, 0, 20}), {0, 0});
    // Still measured from the old position at x 10: 100 units along x, which the 90 degrees turn
    // into 0.5 upwards.
    ExpectNear(minimap->TransformWorldToUV({110, 0, 20}), {0, 0.5f});
    minimap->Refresh();
    ExpectNear(minimap->TransformWorldToUV({110, 0, 20}), {0, 0});
}

TEST_F(SceneNodes, ScriptsReachTheMinimap) {
    LuaState scripts;
    LuaBinder::Bind(scripts);
    DelegateFactory::Init();
    scripts.Start();
    EXPECT_EQ(test::Eval(scripts.L, "return MinimapCamera.Instance"), "nil");
    Build({.name = "a", .cameras = {Minimap(30)}});
    // Goes from the map to the world and back. Adding 0.5 before floor rounds, so 24.9999 counts
    // as 25 and small float errors don't show.
    EXPECT_EQ(test::Eval(scripts.L,
                         "local map = MinimapCamera.Instance map.SnapEulerAnglesY = 60 map:Refresh() "
                         "local uv = map:TransformWorldToUV(map:TransformUVToWorld(Vector2(0.25, 0.5))) "
                         "return map.SnapEulerAnglesY, map.MapTexture, math.floor(uv.x * 100 + 0.5), "
                         "math.floor(uv.y * 100 + 0.5)"),
              "60,nil,25,50");
    scripts.Dispose();
}

}  // namespace
