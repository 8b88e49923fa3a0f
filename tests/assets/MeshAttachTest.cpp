/*
 * Covers the components that put pooled meshes on renderers and particle systems. MeshAttach picks
 * a level of detail, either fixed by its method or given by TryDynamicEnable, takes that mesh from
 * MeshPools and sets it on the filter and the collider alike. ShapeMeshAttach does the same for
 * the shapes of particle systems. The tests check which mesh is shown and that it is given back
 * when the level changes or the component goes away.
 */
#include "assets/MeshAttach.h"

#include "assets/MaterialWorld.h"
#include "assets/ShapeMeshAttach.h"
#include "base/Format.h"
#include "engine/MeshCollider.h"

using namespace QelEngine::WebGL;
using engine::Ref;
using Method = MeshAttach::LodEnableMethod;

namespace {

class MeshComponents : public test::MaterialWorld {
protected:
    MeshComponents() {
        // The meshes must be added before Publish.
        AddMany("meshes", "Engine.Mesh", 3);
        for (int i = 0; i < 3; ++i) guids[i] = Guid("meshes/" + std::to_string(i));
        Publish();
        Hold("meshes");
    }
    // Yields null while the mesh isn't loaded, which one test below uses to show that nothing was
    // requested.
    Ref<engine::Mesh> Mesh(int number) { return MeshPools::Detection("meshes", std::to_string(number)); }

    // A renderer with a filter, a collider and as many levels of detail.
    Ref<MeshAttach> MakeRendered(Method method, int levels) {
        // An id of 0 stands for a missing level: with two levels guidStrIdLod2 is 0. The empty
        // entry at the end of "meshs" has to be tolerated.
        return Make(base::Format(R"({"type":"Engine.MeshRenderer"},{"type":"Engine.MeshFilter"},
            {"type":"Engine.MeshCollider"},{"type":"QelEngine.WebGL.MeshAttach","lodEnableMethod":{0},
             "meshs":[{"renderer":"","guidStrId":{1},"guidStrIdLod1":{2},"guidStrIdLod2":{3}},{}]})",
                                 int(method), guids[0], levels > 1 ? guids[1] : 0, levels > 2 ? guids[2] : 0))
            ->Get<MeshAttach>();
    }
    static Ref<engine::Mesh> Shown(const Ref<MeshAttach>& attach) {
        // Each look at the shown mesh also checks that the collider has the same one.
        EXPECT_EQ(attach->Get<engine::MeshFilter>()->SharedMesh(),
                  attach->Get<engine::MeshCollider>()->sharedMesh);
        return attach->Get<engine::MeshFilter>()->SharedMesh();
    }

    int32_t guids[3];
};

TEST_F(MeshComponents, TakeTheLevelThatTheyAreSetTo) {
    const struct {
        Method method;
        int levels, mesh;
    } cases[] = {{Method::AutoEnableLevel0, 3, 0},
                 {Method::AutoEnableLevel1, 3, 1},
                 {Method::AutoEnableLevel1, 1, 0},
                 {Method::AutoEnableLevel2, 3, 2},
                 {Method::AutoEnableLevel2, 2, 0}};
    for (const auto& [method, levels, mesh] : cases) {
        const auto attach = MakeRendered(method, levels);
        ASSERT_TRUE(Soon([&] { return attach->IsCanRendering(); }));
        EXPECT_TRUE(Shown(attach));
        EXPECT_EQ(Shown(attach), Mesh(mesh));
        attach->SetEnabled(false);
        EXPECT_FALSE(attach->IsCanRendering());
        ExpectUnused<MeshPools>("meshes", std::to_string(mesh));
        // Makes up for the surplus release in ExpectUnused, since later cases use the same meshes
        // again.
        MeshPools::TryGet("meshes", std::to_string(mesh));
    }
}

TEST_F(MeshComponents, FollowTheLevelOfTheirOwner) {
    const auto attach = MakeRendered(Method::DynamicEnable, 2);
    // With DynamicEnable nothing is loaded until somebody names a level.
    for (int i = 0; i < 5; ++i) Frame();
    EXPECT_FALSE(attach->IsCanRendering() || Mesh(0));
    attach->SetLoadPriority(LoadPriority::Sync);
    attach->TryDynamicEnable(0);
    EXPECT_TRUE(attach->IsCanRendering());  // urgent: inside the call
    attach->TryDynamicEnable(2);
    // Level 2 is missing here, and the dynamic choice takes mesh 1, unlike the fixed methods,
    // which go back to 0.
    EXPECT_EQ(Shown(attach), Mesh(1));
    ExpectUnused<MeshPools>("meshes", "0");
    // Past the last level nothing is shown. That counts as ready, and the mesh held so far is
    // given back.
    attach->TryDynamicEnable(3);
    EXPECT_TRUE(attach->IsCanRendering());
    EXPECT_FALSE(Shown(attach));
    ExpectUnused<MeshPools>("meshes", "1");

    MeshPools::TryGet("meshes", "0");
    attach->SetEnabled(false);
    // A level named while the component is disabled is still applied, so destroying the component
    // has to give that mesh back.
    attach->TryDynamicEnable(0);
    EXPECT_EQ(Shown(attach), Mesh(0));
    engine::DestroyImmediate(attach);
    ExpectUnused<MeshPools>("meshes", "0");
}

TEST_F(MeshComponents, CanBeGivenOtherMeshes) {
    const auto attach = MakeRendered(Method::AutoEnableLevel0, 1);
    const auto renderer = attach->Get<engine::Renderer>();
    // Exchanged before any frame has passed, so the mesh first asked for must not turn up in place
    // of mesh 2.
    attach->ChangeRendererUseMeshData(renderer, guids[2], 0, 0);
    ASSERT_TRUE(Soon([&] { return attach->IsCanRendering(); }));
    EXPECT_EQ(Shown(attach), Mesh(2));
    EXPECT_EQ(attach->GetMeshItem(renderer)->guidStrId, guids[2]);
    const auto sprite = attach->Owner().AddComponent<engine::SpriteRenderer>();
    attach->ApplyMesh(sprite, Mesh(2));
    EXPECT_TRUE(world.Logged("不支持的Renderer类似应该在脚本生成时剔除, thing, thing"));
}

TEST_F(MeshComponents, EmitParticlesOnlyFromAMesh) {
    // "#1" and "#2" tell apart two systems on one object. The first gets a real mesh, the second
    // an id that names none, and the third entry is empty.
    const auto thing = Make(base::Format(R"({"type":"Engine.ParticleSystem"},{"type":"Engine.ParticleSystem"},
        {"type":"QelEngine.WebGL.ShapeMeshAttach",
         "meshs":[{"particleSystem":"#1","guidStrId":{0}},{"particleSystem":"#2","guidStrId":99999},{}]})",
                                         guids[1]));
    const auto systems = thing->GetInChildren<engine::ParticleSystem>();
    // Emission from the shape stays off until its mesh is there, so the second system never gets
    // it.
    EXPECT_FALSE(systems[0]->shape.enabled || systems[1]->shape.enabled);
    ASSERT_TRUE(Soon([&] { return systems[0]->shape.enabled; }));
    EXPECT_EQ(systems[0]->shape.mesh, Mesh(1));
    EXPECT_FALSE(systems[1]->shape.enabled);
    thing->SetActive(false);
    // Deactivating gives the mesh back but leaves the shape switched on.
    EXPECT_TRUE(systems[0]->shape.enabled);
    ExpectUnused<MeshPools>("meshes", "1");
}

}  // namespace
