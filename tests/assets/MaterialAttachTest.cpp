/*
 * Exercises how materials get their textures and give them back. A test publishes records and
 * archives, brings a material into use, mostly through a MaterialAttach on an object built from
 * JSON, and steps frames until the textures are set. It then compares the material's texture map
 * with what TexturePools holds. Uses are counted per asset, so many steps end with ExpectUnused,
 * which makes one release too many and looks for the complaint. A test that goes on with the same
 * asset has to take it once more to even out the count.
 */
#include "assets/MaterialAttach.h"

#include "assets/MaterialWorld.h"
#include "base/Format.h"
#include "ui/RegisterTypes.h"
#include "ui/canvas/Canvas.h"
#include "ui/graphics/Image.h"
#include "ui/masks/Mask.h"
#include "widgets/RegisterTypes.h"
#include "widgets/effects/UIClipModifier.h"

using namespace QelEngine::WebGL;
using engine::Ref;
using Flag = MaterialAttach::EnableTriggerFlag;
using testing::ElementsAre;
using testing::Key;

namespace {

class MaterialTextures : public test::MaterialWorld {
protected:
    // An object that shows `steel`, and has `glass` only when somebody asks for it.
    Ref<MaterialAttach> MakeShown() {
        // The order of the "materials" array fixes the indices used by the tests: 0 is steel,
        // which is enabled by itself, and 1 is glass, which waits for EnableMaterial.
        auto attach = Make(base::Format(R"({"type":"Engine.MeshRenderer"},
            {"type":"QelEngine.WebGL.MaterialAttach","renderers":[{"renderer":"","materialId":{0}}],
             "materials":[{"materialId":{0}},{"materialId":{1},"isAutoEnable":false}]})",
                                        steel, glass))
                          ->Get<MaterialAttach>();
        // Called by hand for objects that come from Make. The orb made through
        // SceneObjects::Create below has its material without such a call from the test.
        attach->CreateSharedMaterials();
        return attach;
    }
    static bool IsBare(const Material& material) { return material->textures.empty(); }
    bool IsReady(const Ref<MaterialAttach>& attach, size_t index) {
        return attach->IsMaterialCanRendering(attach->materials[index].material);
    }
};

TEST_F(MaterialTextures, ComeWithTemplatesAllAtOnce) {
    AddArchive("things", {{"orb", base::Format(R"({"name":"orb","components":[{"type":"Engine.MeshRenderer"},
        {"type":"QelEngine.WebGL.MaterialAttach","renderers":[{"renderer":"","materialId":{0}}],
         "materials":[{"materialId":{0}}]}]})",
                                               steel)}});
    Publish();
    WebGLBaseResSetting setting;
    // The list names just the template, yet the policy checked below belongs to pictures/1, the
    // _Bump texture of steel. Keeping a template therefore extends to the textures its materials
    // refer to.
    setting.notDestoryTemplateAndAttach = {"orb"};
    WebGLBaseRes::Initialize(setting);
    Hold("things");
    Withhold();
    Ref<engine::SceneObject> orb;
    const int32_t id = SceneObjects::Create(
        "things", "orb", false, [&](int32_t, const Ref<engine::SceneObject>& go) { orb = go; },
        LoadPriority::Sync);
    ASSERT_TRUE(orb);
    EXPECT_EQ(WebGLBaseRes::GetAssetUnloadPolicy("pictures", "1"), AssetUnloadPolicy::NotUnload);
    const Material material = orb->Get<engine::Renderer>()->SharedMaterial();
    ASSERT_TRUE(material);
    EXPECT_EQ(material->renderQueue, 2450);
    // Cloned while the shared material is still bare, so the comparison of both texture maps
    // further down shows that textures set later also reach clones that already exist.
    const Material clone = MaterialDatas::GetClonedMaterial(material);
    const auto attach = orb->Get<MaterialAttach>();
    TexturePools::TryLoad("pictures", "0", LoadPriority::Normal, true);
    // Steel names two textures, and a half-filled material must never be seen: until
    // server.Release the maps of the material and its clone stay empty and the component reports
    // that it can't render.
    for (int i = 0; i < 5; ++i) {
        Frame();
        EXPECT_TRUE(IsBare(material) && IsBare(clone));
        EXPECT_FALSE(attach->IsAllMaterialCanRendering());
    }
    server.Release();
    ASSERT_TRUE(Soon([&] { return attach->IsAllMaterialCanRendering(); }));
    // ElementsAre also checks the order, and the keys come sorted: _Bump stands before _Main
    // although the record lists _Main first.
    EXPECT_THAT(material->textures, ElementsAre(Key("_Bump"), Key("_Main")));
    EXPECT_EQ(material->textures["_Main"], TexturePools::Detection("pictures", "0"));
    EXPECT_EQ(clone->textures, material->textures);

    SceneObjects::Release(id);
    Frame();
    // The extra release drops below zero, so the TryLoad made by the test above did not count as a
    // use. The instance was the one holding the texture.
    ExpectUnused<TexturePools>("pictures", "0");
    // One use of the material is left after the instance is gone. It ends together with the
    // template, as the last two checks show.
    EXPECT_EQ(MaterialDatas::GetCounts().usingMaterialCount, 1);
    memoryMb = 240;  // else nothing is unloaded
    // MaterialWorld::Frame hides the overload with an argument, hence the qualified call. These
    // frames run without the updates of MaterialPools and MaterialDatas, so the use count has to
    // fall to 0 without their help.
    for (int i = 0; i < 5; ++i) AssetWorld::Frame(61);
    EXPECT_FALSE(TemplatePools::IsExists("things", "orb"));
    EXPECT_EQ(MaterialDatas::GetCounts().usingMaterialCount, 0);
}

TEST_F(MaterialTextures, StayWhileAnybodyWantsThem) {
    Publish();
    Hold("pictures");
    const auto attach = MakeShown();
    const Material material = attach->materials[1].material;
    ASSERT_TRUE(Soon([&] { return IsReady(attach, 0); }));
    EXPECT_FALSE(IsReady(attach, 1));
    // Two flags ask for the same material. Taking back Actor leaves QELEffect, so the material
    // stays ready; it loses its textures only when the second flag goes too, and then at once,
    // with no frame in between.
    attach->EnableMaterial(material, Flag::Actor, false);
    attach->EnableMaterial(material, Flag::QELEffect, false);
    ASSERT_TRUE(Soon([&] { return IsReady(attach, 1); }));
    attach->DisableMaterial(material, Flag::Actor);
    EXPECT_TRUE(IsReady(attach, 1));

    attach->Owner().SetActive(false);  // gives back all, and remembers
    EXPECT_FALSE(IsReady(attach, 0) || IsReady(attach, 1));
    ExpectUnused<TexturePools>("pictures", "2");
    // Evens out the release too many in ExpectUnused. Without it the count for pictures/2 would be
    // off by one when the object takes it again, and the last check would no longer fit.
    TexturePools::TryGet("pictures", "2");
    attach->Owner().SetActive(true);
    ASSERT_TRUE(Soon([&] { return IsReady(attach, 0) && IsReady(attach, 1); }));
    attach->DisableMaterial(material, Flag::QELEffect);
    EXPECT_FALSE(IsReady(attach, 1));
    ExpectUnused<TexturePools>("pictures", "2");
}

TEST_F(MaterialTextures, AreAskedForByInactiveObjectsLater) {
    Publish();
    Hold("pictures");
    const auto attach = MakeShown();
    const Material material = attach->materials[1].material;
    attach->Owner().SetActive(false);
    // The withdrawn request has to come first. Picture 2 belongs to glass alone, so its absence
    // proves that an inactive object loads nothing, and after a round that really loads it the
    // picture could still be in the pool.
    for (bool isWithdrawn : {true, false}) {
        attach->EnableMaterial(material, Flag::Actor, false);
        if (isWithdrawn) attach->DisableMaterial(material, Flag::Actor);
        for (int i = 0; i < 3; ++i) Frame();
        EXPECT_FALSE(TexturePools::IsExists("pictures", "2"));
        attach->Owner().SetActive(true);
        // In the withdrawn round Soon uses up its 30 frames and fails, which is the expected
        // result. In the other round the request made while inactive is carried out after
        // activation.
        EXPECT_EQ(bool(Soon([&] { return IsReady(attach, 1); })), !isWithdrawn);
        attach->Owner().SetActive(false);
    }
}

// More groups: what nobody knows is ready, and a destroyed component leaves nothing behind.
TEST_F(MaterialTextures, OfFurtherGroupsGoWithTheComponent) {
    Publish();
    Hold("pictures");
    const auto attach = MakeShown();
    const Material extra = MaterialDatas::GetSharedMaterial(plain);
    EXPECT_TRUE(attach->IsMaterialCanRendering(extra));
    // The record of plain has no textures; the list of glass is passed for it instead. From here
    // on the component knows the material and reports it as not ready until those textures are
    // set.
    attach->AddAttachItem(3, {{extra, plain, true, MaterialDatas::GetSharedMaterialAttachTextures(glass)}});
    EXPECT_FALSE(attach->IsMaterialCanRendering(extra));
    ASSERT_TRUE(Soon([&] { return attach->IsMaterialCanRendering(extra); }));
    attach->Owner().SetActive(false);
    // A second group with the same material, now with no textures and added while the object is
    // inactive, so destruction meets a material that is listed twice.
    attach->AddAttachItem(4, {{extra, plain, true, {}}});
    engine::DestroyImmediate(&attach->Owner());
    ExpectUnused<TexturePools>("pictures", "0");
    EXPECT_FALSE(world.Logged("ReleaseMatAssets"));
    // One release more than was taken, made by the test itself, must be reported with the name of
    // the shader.
    MaterialPools::ReleaseMatAssets(extra);
    EXPECT_TRUE(world.Logged("[MaterialPool] ReleaseMatAssets!!! Fx/Lit "));
}

// Masks and clips draw them with copies of their material.
TEST_F(MaterialTextures, ReachGraphicsThatAreCutOff) {
    // The fixture registers just the asset components; Canvas, Image, Mask and the clip modifier
    // need these two calls before objects can use them.
    ui::RegisterTypes(world.engine.types);
    widgets::RegisterTypes(world.engine.types);
    Publish();
    Hold("pictures");
    const auto canvas = engine::SceneObject::Create("canvas");
    canvas->AddComponent<engine::RectTransform>();
    canvas->AddComponent<Canvas>();
    const auto shape = engine::SceneObject::Create("shape", canvas);
    shape->AddComponent<Image>();
    shape->AddComponent<Mask>();
    const Material shared = MaterialDatas::GetSharedMaterial(steel);
    const auto add = [](const Ref<engine::SceneObject>& parent, const Material& material) {
        auto image = engine::SceneObject::Create("image", parent)->AddComponent<Image>();
        image->SetMaterial(material);
        return image;
    };
    // Three ways to a copy: a masked image with the shared material, a masked one that already has
    // a clone, and an image outside the mask that gets a clip modifier instead.
    const auto masked = add(shape, shared), cloned = add(shape, MaterialDatas::GetClonedMaterial(shared)),
               clipped = add(canvas, shared);
    clipped->Owner().AddComponent<Kestrel::UIClipModifier>();
    // This frame passes while the shared material is still bare and the one after loading passes
    // with its textures set, so a copy drawn from the bare material has to catch up.
    Frame();
    MaterialPools::TryGetMatAssets(shared, MaterialDatas::GetSharedMaterialAttachTextures(steel),
                                   LoadPriority::Normal, false, MemoryTag::Defualt);
    ASSERT_TRUE(Soon([&] { return MaterialPools::IsMatAssetLoaded(shared); }));
    Frame();
    for (const auto& image : {masked, cloned, clipped}) {
        const Material drawn = image->renderer.Materials().at(0);
        // The renderer must not draw with the image's own material, since the mask or clip
        // settings would then show up wherever else that material is used.
        EXPECT_NE(drawn, image->Material());
        EXPECT_EQ(drawn->textures, shared->textures);
    }
    const Material drawn = masked->renderer.Materials().at(0);
    EXPECT_EQ(drawn->GetFloat(engine::Shader::PropertyToID("_Stencil")), 1);
    EXPECT_TRUE(clipped->renderer.Materials().at(0)->IsKeywordEnabled("ENABLE_UI_CLIP"));
}

TEST_F(MaterialTextures, OutliveALostDownload) {
    Publish();
    Replace("pictures", {.status = 500});
    const auto attach = MakeShown();
    // Waits for the failure itself, for up to 600 frames instead of the 30 of Soon; the bound
    // keeps a pool that never gives up from hanging the test.
    for (int i = 0; i < 600 && !TexturePools::IsLoadFail("pictures", "0"); ++i) Frame();
    ASSERT_TRUE(TexturePools::IsLoadFail("pictures", "0"));
    for (int i = 0; i < 3; ++i) Frame();
    const auto& bytes = files[FileOf("pictures")];
    Replace("pictures", {.body = {bytes.begin(), bytes.end()}});
    // These frames leave out MaterialPools::Update, so the material is completed by the ordinary
    // frames inside Soon.
    for (int i = 0; i < 5; ++i) AssetWorld::Frame(2);  // when the pool tries again by itself
    EXPECT_TRUE(Soon([&] { return IsReady(attach, 0); }));
}

TEST_F(MaterialTextures, AreSmallWhenAsked) {
    Publish();
    const Material material = MaterialDatas::GetSharedMaterial(steel);
    const auto textures = MaterialDatas::GetSharedMaterialAttachTextures(steel);
    MaterialPools::TryGetMatAssets(material, textures, LoadPriority::Steal, true, MemoryTag::Defualt);
    EXPECT_FALSE(MaterialPools::IsMatAssetLoaded(material));
    MaterialPools::TryChangeLoadPriority(material, LoadPriority::WxSync);
    // The second request passes false where the first passed true, and _Main still ends up as
    // small/0: a later request doesn't switch a material that is already being loaded.
    MaterialPools::TryGetMatAssets(material, textures, LoadPriority::Steal, false, MemoryTag::Defualt);
    ASSERT_TRUE(Soon([&] { return MaterialPools::IsMatAssetLoaded(material); }));
    EXPECT_EQ(material->textures["_Main"], TexturePools::Detection("small", "0"));
    EXPECT_EQ(material->textures["_Bump"], TexturePools::Detection("pictures", "1"));  // has no small one
    // Two requests were made, so two releases are needed before small/0 is unused.
    MaterialPools::ReleaseMatAssets(material);
    MaterialPools::ReleaseMatAssets(material);
    ExpectUnused<TexturePools>("small", "0");
}

}  // namespace
