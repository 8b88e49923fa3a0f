/*
 * Tests how MaterialMgr swaps the shared materials of a renderer for clones of its own and back.
 * It remembers the shared list while the clones are shown, so GetSharedMaterials answers the same
 * in both states. The clones come from MaterialDatas, whose list of clones tells the tests whether
 * they were really given back. Clones of destroyed renderers are collected by Update.
 */
#include "assets/MaterialMgr.h"

#include "assets/MaterialWorld.h"

using namespace QelEngine::WebGL;
using engine::Ref;
using engine::Renderer;
using testing::IsEmpty;

namespace {

class OwnMaterials : public test::MaterialWorld {
protected:
    OwnMaterials() {
        Publish();
        // The hole in the middle is deliberate: cloning drops it, so three slots become two clones
        // and that of glass moves to index 1, while resuming brings back all three slots.
        shared = {MaterialDatas::GetSharedMaterial(steel), nullptr, MaterialDatas::GetSharedMaterial(glass)};
    }
    // Runs before the base destructor, so MaterialMgr stops while MaterialDatas and MaterialPools
    // are still up.
    ~OwnMaterials() override { MaterialMgr::OnGameStop(); }

    Ref<Renderer> MakeShown() {
        auto renderer = engine::SceneObject::Create("thing")->AddComponent<engine::MeshRenderer>();
        renderer->sharedMaterials = shared;
        return renderer;
    }
    static size_t CountClones(const Material& material) {
        return MaterialDatas::TryGetClonedMaterials(material).size();
    }

    MaterialMgr::Materials shared;
};

TEST_F(OwnMaterials, AreMadeOnceAndGivenBack) {
    const auto renderer = MakeShown();
    EXPECT_THAT(MaterialMgr::TryGetClonedMaterials(renderer), IsEmpty());
    EXPECT_EQ(MaterialMgr::GetSharedMaterials(renderer), shared);
    // Without clones, resuming must leave the renderer as it is.
    MaterialMgr::ResumeSharedMaterials(renderer);
    EXPECT_EQ(renderer->sharedMaterials, shared);

    const auto clones = MaterialMgr::GetClonedMaterials(renderer);
    ASSERT_EQ(clones.size(), 2u);  // nothing isn't cloned
    EXPECT_EQ(renderer->sharedMaterials, clones);
    EXPECT_EQ(MaterialMgr::GetClonedMaterials(renderer), clones);
    EXPECT_EQ(MaterialMgr::GetClonedMaterial(renderer), clones[0]);
    EXPECT_EQ(CountClones(shared[0]), 1u);
    EXPECT_EQ(MaterialMgr::GetSharedMaterials(renderer), shared);
    EXPECT_EQ(MaterialMgr::GetSharedMaterial(renderer), shared[0]);

    MaterialMgr::ResumeSharedMaterials(renderer);
    EXPECT_EQ(renderer->sharedMaterials, shared);
    EXPECT_EQ(CountClones(shared[0]), 0u);

    MaterialMgr::GetClonedMaterials(renderer);
    // Setting a material while clones are shown gives them back first and replaces the whole list,
    // not just the first slot.
    MaterialMgr::SetSharedMaterial(renderer, shared[2]);
    EXPECT_EQ(renderer->sharedMaterials, MaterialMgr::Materials{shared[2]});
    EXPECT_EQ(CountClones(shared[2]), 0u);
}

TEST_F(OwnMaterials, AreNotClonedAgain) {
    const auto first = MakeShown(), second = MakeShown();
    // The second renderer now shows clones that belong to the first. Asking for its own yields
    // nothing and leaves them in place.
    const auto clones = second->sharedMaterials = MaterialMgr::GetClonedMaterials(first);
    EXPECT_THAT(MaterialMgr::GetClonedMaterials(second), IsEmpty());
    EXPECT_EQ(second->sharedMaterials, clones);
    EXPECT_FALSE(MaterialMgr::GetClonedMaterial(nullptr));
}

TEST_F(OwnMaterials, OfDestroyedRenderersComeBackOneAFrame) {
    for (int i = 0; i < 3; ++i) {
        const auto renderer = MakeShown();
        MaterialMgr::GetClonedMaterials(renderer);
        engine::DestroyImmediate(&renderer->Owner());
    }
    const auto alive = MakeShown();
    MaterialMgr::GetClonedMaterials(alive);
    // Four clones of steel exist, three of them from destroyed renderers. Each update gives back
    // one, so 4 becomes 3, 2 and 1; the last belongs to the living renderer and stays.
    for (size_t left : {3, 2, 1, 1}) {
        MaterialMgr::Update();
        EXPECT_EQ(CountClones(shared[0]), left);
    }
}

}  // namespace
