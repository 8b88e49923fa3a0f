// Scenes get their materials' textures: small ones first, then those of what is near in full.
#include "scene/RSceneMaterials.h"
#include "scene/SceneMaterialLoader.h"
#include "scene/StreamingWorld.h"

using namespace QelEngine::WebGL;
using engine::Ref;

namespace {

// Each test enters a scene with one renderer per material id and then plays the part of the
// culling: it asks for an item's material when the item comes near and cancels it when it goes.
// Small textures have to be started before full ones. The results are read from the renderers and
// from the list of reports.
class SceneMaterials : public test::StreamingWorld {
protected:
    SceneMaterials() {
        const char* small = R"({"type":"Engine.Texture","width":4})";
        AddArchive("env_textures_lod1", {{"0", small}, {"1", small}});
        // A texture is given by its property, the place of the full one and the place of the small
        // one. All small ones here are 4 wide, which is how Texture tells them apart.
        rock = release.configuration.materials.Add(
            {.shader = "Fx/Lit",
             .keywords = {},
             .properties = {},
             .textures = {{"_Main", "pictures/0", "env_textures_lod1/0"},
                          {"_Bump", "pictures/1", "env_textures_lod1/1"}}});
        broken = release.configuration.materials.Add(
            {.shader = "Fx/Lit", .keywords = {}, .properties = {}, .textures = {{"_Main", "nowhere", ""}}});
        AddArchive("lost/env_textures_lod1", {{"0", small}});
        // Its second small texture sits in an archive of its own, so a test can lose that one
        // while the first still arrives.
        patchy = release.configuration.materials.Add(
            {.shader = "Fx/Lit",
             .keywords = {},
             .properties = {},
             .textures = {{"_Main", "pictures/0", "env_textures_lod1/0"},
                          {"_Bump", "pictures/1", "lost/env_textures_lod1/0"}}});
        Publish();
    }
    ~SceneMaterials() override {
        // Runs even where a test has left already, so leaving twice has to work. The count is
        // taken afterwards, since a scene still entered would hold its materials.
        Leave();
        EXPECT_EQ(MaterialDatas::GetCounts().usingMaterialCount, 0);
    }

    // Items keep the order of the ids, so item i shows the material materialIds[i]. Items are only
    // added here; leave before entering again.
    void Enter(const std::vector<int>& materialIds) {
        content::Scene scene{.name = "town"};
        for (const int id : materialIds) scene.renderers.push_back({.node = {}, .material = id});
        materials.Initialize(Build(tree, scene), tree);
        for (const auto& node : tree.GetRendererNodes()) items.push_back(ItemOf(node->meshRenderer));
    }
    static std::shared_ptr<CullingRenderItem> ItemOf(const Ref<engine::MeshRenderer>& renderer) {
        auto item =
            std::make_shared<CullingRenderItem>(renderer, CullingDisType::CullNone, engine::Vector3());
        item->UpdateRenderVisibility();
        return item;
    }
    void Leave() {
        // Users go before what they use: the items hold renderers of the tree, and the materials
        // were set up with the tree.
        items.clear();
        materials.Release();
        tree.Release();
    }
    auto Report() {
        return [this](bool isSucc) { reports.push_back(isSucc); };
    }
    bool IsShown(size_t i) const { return !items[i]->renderer->forceRenderingOff; }
    // Needs a renderer that has a material. Any width other than 4 counts as full.
    std::string Texture(size_t i) {
        const auto texture =
            engine::Cast<engine::Texture>(items[i]->renderer->SharedMaterial()->textures["_Main"]);
        if (!texture) return "none";
        return texture->width == 4 ? "small" : "full";
    }
    // Updates the materials before the rest of the frame, as the base class knows nothing of them.
    void Frame(float seconds = 1.0f / 60) {
        materials.Update();
        StreamingWorld::Frame(seconds);
    }
    testing::AssertionResult Soon(const std::function<bool()>& holds) {
        // Waits for 30 frames at most and then asks once more, so the condition is evaluated many
        // times and must bear that.
        for (int i = 0; i < 30 && !holds(); ++i) Frame();
        return holds() ? testing::AssertionSuccess() : testing::AssertionFailure();
    }

    Tree tree;
    RSceneMaterials materials;
    std::vector<std::shared_ptr<CullingRenderItem>> items;
    std::vector<bool> reports;
    int32_t rock = 0, broken = 0, patchy = 0;  // the last lacks a small texture if that is lost
};

using testing::ElementsAre;
using testing::IsEmpty;

TEST_F(SceneMaterials, HaveSmallTexturesFirstAndFullOnesWhereSomebodyIsNear) {
    // Id 0 stands for no material, and its renderer is never shown. Glass has no small texture: it
    // is shown with the others but has none until the full one comes.
    Enter({rock, glass, rock, 0});
    materials.StartLoadMaterial(true, Report());
    for (const auto& item : items) materials.TryLoadMaterial(item);
    EXPECT_FALSE(IsShown(0) || IsShown(1));
    EXPECT_THAT(reports, IsEmpty());
    EXPECT_TRUE(Soon([&] { return !reports.empty(); }));
    EXPECT_THAT(reports, ElementsAre(true));
    EXPECT_TRUE(IsShown(0) && IsShown(1) && IsShown(2) && !IsShown(3));
    EXPECT_EQ(Texture(0), "small");
    EXPECT_EQ(Texture(1), "none");

    // Glass has no other renderer, so cancelling this one keeps its full texture from loading.
    // Rock is still wanted by the third item and loads anyway.
    materials.TryCancelLoadMaterial(items[1]);
    materials.TryCancelLoadMaterial(items[0]);  // another renderer of the same material stays
    materials.StartLoadMaterial(false, nullptr);
    EXPECT_TRUE(Soon([&] { return Texture(0) == "full"; }));
    for (int i = 0; i < 5; ++i) Frame();
    EXPECT_EQ(Texture(1), "none");
    materials.TryLoadMaterial(items[1]);
    EXPECT_TRUE(Soon([&] { return Texture(1) == "full"; }));

    Leave();
    EXPECT_FALSE(world.Logged("BigBug"));
    for (const char* archive : {"pictures", "env_textures_lod1"})
        for (const char* texture : {"0", "1"}) ExpectUnused<TexturePools>(archive, texture);
    world.log.clear();
}

TEST_F(SceneMaterials, KeepTheirSmallTexturesUntilTheFullOnesAreShown) {
    Enter({rock});
    materials.StartLoadMaterial(true, Report());
    materials.TryLoadMaterial(items[0]);
    EXPECT_TRUE(Soon([&] { return !reports.empty(); }));
    // The archive's real content is kept at hand, to be served again after the failures.
    const content::Bytes& pictures = files[FileOf("pictures")];
    Replace("pictures", {.status = 500});
    memoryMb = 100'000;  // what nobody holds goes at once
    materials.StartLoadMaterial(false, nullptr);
    // For a minute of failed loads under full memory, the small texture must not be missing in a
    // single frame.
    for (int i = 0; i < 60; ++i) {
        Frame(1);
        ASSERT_EQ(Texture(0), "small") << i;
    }
    Replace("pictures", {.body = {pictures.begin(), pictures.end()}});
    for (int i = 0; i < 100 && Texture(0) != "full"; ++i) Frame(1);
    EXPECT_EQ(Texture(0), "full");
    // Once the full textures are shown, both small ones have to be given back.
    for (const char* texture : {"0", "1"}) ExpectUnused<TexturePools>("env_textures_lod1", texture);
    world.log.clear();
}

TEST_F(SceneMaterials, AlsoKeepThemWhenOneIsLost) {
    Replace("lost/env_textures_lod1", {.status = 404});
    Replace("pictures", {.status = 500});
    Enter({patchy});
    materials.StartLoadMaterial(true, Report());
    materials.TryLoadMaterial(items[0]);
    // Long enough for the loader to give up on the lost archive, which takes more than 50 and at
    // most 62 seconds in the test of small textures that can't be had.
    for (int i = 0; i < 70; ++i) Frame(1);
    EXPECT_EQ(Texture(0), "small");
    EXPECT_EQ(reports.size(), 1u);
    memoryMb = 100'000;
    materials.StartLoadMaterial(false, nullptr);
    for (int i = 0; i < 60; ++i) Frame(1);
    // Neither the missing second texture nor the failing full ones may cost the material the small
    // one it has.
    EXPECT_EQ(Texture(0), "small");
    world.log.clear();
}

TEST_F(SceneMaterials, WithoutSmallTexturesAreShownAtOnce) {
    Enter({glass, plain});
    materials.TryLoadMaterial(items[0]);
    // Asking for full textures before the small ones are done is refused with a log entry, and the
    // report isn't called.
    materials.StartLoadMaterial(false, Report());
    EXPECT_TRUE(world.Logged("[RSceneMaterials] LoadMaterials失败，清晰图必须在LOD加载完成后才能启动"));
    EXPECT_THAT(reports, IsEmpty());
    materials.StartLoadMaterial(true, Report());
    // With no small textures to wait for, the report comes from within the call, before any frame
    // has run.
    EXPECT_THAT(reports, ElementsAre(true));
    EXPECT_TRUE(IsShown(0));
}

TEST_F(SceneMaterials, WithUnknownTexturesAreReportedAndShown) {
    Enter({broken, glass});
    for (const auto& item : items) materials.TryLoadMaterial(item);
    materials.StartLoadMaterial(true, Report());
    // The report says false, yet the renderers are shown and full textures can still be started
    // for the rest.
    EXPECT_THAT(reports, ElementsAre(false));
    EXPECT_TRUE(world.Logged("资源需要重新提取, 否则将影响渲染效果! town"));
    EXPECT_TRUE(IsShown(0) && IsShown(1));
    materials.StartLoadMaterial(false, nullptr);
    EXPECT_TRUE(Soon([&] { return Texture(1) == "full"; }));
}

TEST_F(SceneMaterials, ThatCantBeHadKeepNoSceneBack) {
    Enter({rock});
    Replace("env_textures_lod1", {.status = 404});
    materials.StartLoadMaterial(true, Report());
    materials.TryLoadMaterial(items[0]);
    // Frames of one second: after 50 the scene still waits for its small textures, and by 62 it
    // gives up on them. The report is true all the same, and the renderer is shown without them.
    for (int i = 0; i < 50; ++i) Frame(1);
    EXPECT_THAT(reports, IsEmpty());
    for (int i = 0; i < 12; ++i) Frame(1);
    EXPECT_THAT(reports, ElementsAre(true));
    EXPECT_TRUE(IsShown(0));
    materials.StartLoadMaterial(false, nullptr);
    EXPECT_TRUE(Soon([&] { return Texture(0) == "full"; }));
}

TEST_F(SceneMaterials, AReportMayStartTheNextScene) {
    Enter({rock});
    // The report leaves the scene that is calling it and enters another one. After the call
    // nothing of the old scene may be touched, and the new scene's own report still has to come.
    materials.StartLoadMaterial(true, [this](bool) {
        Leave();
        Enter({glass, rock});
        materials.StartLoadMaterial(true, Report());
    });
    EXPECT_TRUE(Soon([&] { return !reports.empty(); }));
    EXPECT_EQ(items.size(), 2u);
}

TEST_F(SceneMaterials, AfterARestartNobodyTakesThemBack) {
    Enter({rock, glass});
    materials.StartLoadMaterial(true, Report());
    // The static pools are emptied while the scene still uses them. Asking for materials, updating
    // and leaving must all bear that, and the destructor still expects a count of 0.
    MaterialDatas::OnGameStop();
    MaterialPools::OnGameStop();
    for (const auto& item : items) materials.TryLoadMaterial(item);
    Frame();
    Leave();
}

// ---- ready-made scenes --------------------------------------------------------------------------

TEST_F(SceneMaterials, OfAReadyMadeSceneAreLoadedByItsList) {
    const auto component = root->AddComponent<MaterialAttach>();
    component->materials = {{.materialId = rock, .isAutoEnable = false},
                            {.materialId = glass, .isAutoEnable = false}};
    // The loader looks its materials up in this component, so they are created before any loader
    // is set up with it.
    component->CreateSharedMaterials();
    std::vector<Ref<engine::MeshFilter>> filters;
    for (int i = 0; i < 3; ++i) {
        const auto thing = engine::SceneObject::Create("thing", root);
        filters.push_back(thing->AddComponent<engine::MeshFilter>());
        thing->AddComponent<engine::MeshRenderer>();
    }
    struct Case {
        std::vector<int32_t> ids;
        Ref<MaterialAttach> attach;
        const char* error;
    };
    // One case for each refusal: no component, no ids, and a list that doesn't fit the renderers.
    // The last message ends in the two counts, 3 renderers to 1 id.
    for (const Case& c : {Case{{rock}, nullptr, "没有挂载MaterialAttach.   town"},
                          Case{{}, component, "请开启materialLod功能, town"},
                          Case{{rock}, component, "需要重新生成, town 3, 1"}}) {
        SceneMaterialLoader loader;
        EXPECT_FALSE(loader.InitializeMeshRenderers(filters, c.ids, "town", c.attach));
        EXPECT_TRUE(world.Logged(c.error)) << c.error;
        loader.OnDestroy();
    }
    SceneMaterialLoader loader;
    // Nothing was initialized successfully, so the report is false at once. The list is emptied in
    // the same step for the reports that follow.
    loader.StartLoadMaterial("town", true, Report());
    EXPECT_THAT(std::exchange(reports, {}), ElementsAre(false));

    // Equal ids share one material, and 0 leaves its renderer without any.
    EXPECT_TRUE(loader.InitializeMeshRenderers(filters, {rock, 0, rock}, "town", component));
    for (const auto& filter : filters) items.push_back(ItemOf(filter->Get<engine::MeshRenderer>()));
    EXPECT_EQ(items[0]->renderer->SharedMaterial(), items[2]->renderer->SharedMaterial());
    EXPECT_FALSE(items[1]->renderer->SharedMaterial());
    loader.StartLoadMaterial("town", true, Report());
    loader.TryLoadMaterial(items[0]);
    // Frame updates only the fixture's own materials, so this loader is updated by hand each time
    // the condition is asked.
    auto soon = [&](const std::function<bool()>& holds) {
        return Soon([&] {
            loader.Update();
            return holds();
        });
    };
    EXPECT_TRUE(soon([&] { return !reports.empty(); }));
    EXPECT_TRUE(IsShown(0));
    EXPECT_EQ(Texture(0), "small");
    loader.StartLoadMaterial("town", false, nullptr);
    EXPECT_TRUE(soon([&] { return Texture(0) == "full"; }));

    // The loader goes before the component's materials, as it still uses them. Only after both is
    // the count back at 0 for the destructor.
    loader.OnDestroy();
    component->ReleaseMaterials();
    engine::DestroyImmediate(component);
}

}  // namespace
