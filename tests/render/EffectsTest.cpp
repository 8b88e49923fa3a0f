/*
 * Checks which renderers of an effect are drawn, and what their particles and textures do, as
 * quality, distance, cameras and user interface change. One group of tests builds effects with
 * particle systems, lets the render world step and reads the outcome as one letter for each
 * renderer. The other gives the renderers a shared material and waits for its textures to be
 * loaded. Effects are built inactive and then activated, because several rules depend on what was
 * set before they woke. Static switches are shared by the tests, so a fixture that changes them
 * must put them back.
 */
#include "render/Effects.h"

#include "assets/MaterialAttach.h"
#include "assets/MaterialWorld.h"
#include "base/Format.h"
#include "render/QELEffect.h"
#include "render/RenderWorld.h"

using namespace QelEngine;
using engine::ParticleSystem;
using engine::Ref;
using testing::ElementsAre;
using Level = QELQualityLevel;

namespace {

class EffectsModule : public testing::Test {
protected:
    // What a test may say about one renderer: its layer mask, the size entered in the culling
    // list, and its place. The default place lies in front of a camera at the origin; the tests
    // use a negative z for something behind it.
    struct Part {
        int32_t layers = 1;
        float size = 1;
        engine::Vector3 at{0, 0, 5};
    };

    // These tests are about renderers alone, so the switch for textures is off. It is static, and
    // the destructor sets it to true again for the tests that come after.
    EffectsModule() { Effects::isUseLodTexture = false; }
    ~EffectsModule() override {
        Effects::isUseLodTexture = true;
        SystemInfos::s_isAssetBundle = false;
    }

    // Not active yet. Each renderer has a looping particle system.
    Ref<QELEffect> Make(const std::string& name, const std::vector<Part>& parts) {
        auto root = engine::SceneObject::Create(name);
        // Off before the component is added, so that the effect wakes only when a test activates
        // the root, with its list of renderers already filled.
        root->SetActive(false);
        auto effect = root->AddComponent<QELEffect>();
        for (const Part& part : parts) {
            // The index comes from the address of the element, so the loop must run over
            // references and not copies. The objects are called Fire0, Fire1 and so on, and the
            // test of the drawing order looks for such a name.
            auto object = engine::SceneObject::Create(name + std::to_string(&part - parts.data()), root);
            object->Transform().SetPosition(part.at);
            object->AddComponent<ParticleSystem>();
            auto renderer = object->AddComponent<engine::ParticleRenderer>();
            renderer->renderingLayerMask = part.layers;
            renderer->SetSharedMaterial(engine::Material::Create(world.Shader("Fire", 3000, {"Forward"})));
            effect->cullingRendererList.push_back({renderer, part.size});
        }
        return effect;
    }
    Ref<QELEffect> Show(const std::string& name, const std::vector<Part>& parts) {
        auto effect = Make(name, parts);
        effect->Owner().SetActive(true);
        return effect;
    }
    // A letter a renderer: shown, or else its particles are paused or stopped.
    static std::string Look(const Ref<QELEffect>& effect) {
        std::string look;
        for (const auto& item : effect->cullingRendererList) {
            // A destroyed renderer stays in the list as an empty reference and gives '-'. An 'S'
            // only says that the renderer is not hidden; whether its particles run again has to be
            // asked separately.
            auto particles = item.renderer ? item.renderer->Get<ParticleSystem>() : nullptr;
            look += !particles                          ? '-'
                    : !item.renderer->forceRenderingOff ? 'S'
                    : particles->IsPaused()             ? 'p'
                                                        : 'x';
        }
        return look;
    }

    test::RenderWorld world;
    ModulesSetting& modules = *world.asset->modulesSetting;
};

TEST_F(EffectsModule, ShowWhatTheQualityAllows) {
    world.Camera("MainCamera", 0);
    // Bit 1 is in every mask; the second bit decides. By the expected looks, 32 shows only at
    // Perfect, 64 from Good upwards and 128 from Normal upwards.
    auto effect = Show("Fire", {{1}, {1 | 32}, {1 | 64}, {1 | 128}});
    auto steady = effect->cullingRendererList[3].renderer->Get<ParticleSystem>();
    // Set on a renderer that Low hides, to check that such a system too is playing once it is
    // shown again.
    steady->cullingMode = engine::ParticleCulling::AlwaysSimulate;
    // The levels go down and up again, so renderers have to come back as well as vanish.
    const std::pair<Level, const char*> levels[] = {
        {Level::Good, "SxSS"}, {Level::Low, "Sxxx"}, {Level::Normal, "SxxS"}, {Level::Perfect, "SSSS"}};
    for (const auto& [level, look] : levels) {
        world.asset->quality.qualityLevel = level;
        world.Step();
        EXPECT_EQ(Look(effect), look) << int(level);
    }
    EXPECT_TRUE(effect->cullingRendererList[1].renderer->Get<ParticleSystem>()->IsPlaying());
    EXPECT_TRUE(steady->IsPlaying());

    // The quality is still Perfect here. A bias of 2 brings the look down to that of Normal, SxxS.
    modules.webGLEffect.qualityLodBias = 2;
    world.Step();
    EXPECT_EQ(Look(effect), "SxxS");
    // Both calls take effect at once: no frame is drawn between them and the look.
    effect->DisableOptimizeInUI();
    EXPECT_EQ(Look(effect), "SSSS");
    effect->ResumeOptimizeInUI();
    EXPECT_EQ(Look(effect), "SxxS");
    // Counts the systems of shown renderers only, here the two with an S. The numbers are static
    // and cover all effects, which is why both effects are destroyed before they are expected to
    // be 0.
    EXPECT_EQ(QELEffect::totalActParticleSystemCount, 2);

    auto early = Make("Early", {{1}, {1 | 128}});  // told before it wakes
    early->SetOverrideQualityLevel(3);
    early->Owner().SetActive(true);
    EXPECT_EQ(Look(early), "Sx");
    engine::DestroyImmediate(&early->Owner());
    engine::DestroyImmediate(&effect->Owner());
    EXPECT_EQ(QELEffect::totalActParticleSystemCount, 0);
    EXPECT_EQ(QELEffect::totalParticleSystemCount, 0);
}

// Far effects take the level of their distance; small and unseen renderers pause.
TEST_F(EffectsModule, PauseWhatIsFarOrSmall) {
    world.Camera("MainCamera", 0);
    modules.effect.useCulling = modules.effect.useQualityLod = true;
    // The limit of 9 belongs to another mask and must not touch this effect. The entry for mask 1
    // applies: size 0.01 falls under its limit of 0.05, while size 1 at distance 5 passes.
    modules.effect.cullings = {{.assetMask = 2, .screenSizeCulling = 9},
                               {.assetMask = 1, .cullingNear = 1, .screenSizeCulling = 0.05f}};
    modules.effect.qualityLods = {{.assetMask = 1, .distance = 30, .QualityLevel = Level::Good}};
    auto effect = Show("Fire", {{1, 9}, {1, 1}, {1, 0.01f}, {1, 1, {0, 0, -9}}, {1 | 32, 1}});
    // The list keeps its empty entry from here on, so each later pass over the renderers has to
    // step over it.
    engine::DestroyImmediate(&effect->cullingRendererList[0].renderer->Owner());
    world.Step();
    EXPECT_EQ(Look(effect), "-SppS");
    world.Step();
    effect->cullingRendererList[3].renderer->Transform().SetPosition({0, 0, 5});
    effect->Transform().SetPosition({0, 0, 1});  // only then are the boxes made anew
    world.Steps(2);
    EXPECT_EQ(Look(effect), "-SpSS");

    // The effect is now beyond the distance of 30, so it gets level Good, which hides the renderer
    // with bit 32. The renderers themselves are put back to z 5, so neither size nor view can be
    // the cause. The hidden one is paused, not stopped.
    effect->Transform().SetPosition({0, 0, 31});
    for (const auto& item : effect->cullingRendererList)
        if (item.renderer) item.renderer->Transform().SetPosition({0, 0, 5});
    world.Steps(2);
    EXPECT_EQ(Look(effect), "-SpSp");

    // Switched off in the middle: everything comes back.
    modules.effect.useCulling = modules.effect.useQualityLod = false;
    // Tells the module that its settings have changed, so that it lets go of what it had hidden.
    modules.effect.isDirty = true;
    world.Step();
    EXPECT_EQ(Look(effect), "-SSSS");
    EXPECT_TRUE(effect->cullingRendererList[4].renderer->Get<ParticleSystem>()->IsPlaying());
    EXPECT_EQ(WebGLBoundsCullings::Instance().AddCullingBounds({}, {}, 0, 0, nullptr, 0), 3);
}

TEST_F(EffectsModule, SurviveARestartOfTheCore) {
    world.Camera("MainCamera", 0);
    // All three effects lie behind the camera and would be paused by a running core. One lives
    // through the restart, one is destroyed while the core is down, and one is made while it is
    // down.
    modules.effect.useCulling = true;
    auto old = Show("Old", {{1, 1, {0, 0, -9}}}), gone = Show("Gone", {{1, 1, {0, 0, -9}}});
    world.Step();
    EXPECT_EQ(Look(old), "p");
    QELEngine::DisposeEngine();
    engine::DestroyImmediate(&gone->Owner());
    auto fresh = Show("Fresh", {{1, 1, {0, 0, -9}}});
    world.Step();
    // With the core disposed nothing culls, so the effect stays visible although it is behind the
    // camera.
    EXPECT_EQ(Look(fresh), "S");
    QELEngine::StartUpEngine();
    old->Transform().SetPosition({0, 0, 20});
    world.Steps(2);
    // Both are known to the new core: the old one, moved into view, is released from its pause,
    // and the one made in between is now paused.
    EXPECT_EQ(Look(old) + Look(fresh), "Sp");
}

TEST_F(EffectsModule, HideRenderersMuchSmallerThanTheRest) {
    modules.webGLEffect.useParticleAvageSizeCulling = true;
    // The average is (5 + 30 + 30 + 30) / 4 = 23.75. Neither a camera nor a step is needed, since
    // the choice is made when the effect wakes, with the percentage set at that time.
    const std::vector<Part> parts{{1, 5}, {1, 30}, {1, 30}, {1, 30}};
    EXPECT_EQ(Look(Show("Even", parts)), "SSSS");
    modules.webGLEffect.avageSizePercent = 1.5f;
    EXPECT_EQ(Look(Show("Uneven", parts)), "xSSS");
    // Three renderers are too few for the comparison, so the small one stays although the
    // percentage is still 1.5.
    EXPECT_EQ(Look(Show("Few", {{1, 5}, {1, 30}, {1, 30}})), "SSS");
}

TEST_F(EffectsModule, SlowDownWhileNobodyWatches) {
    SystemInfos::s_isAssetBundle = modules.webGLEffect.useDynaimcSimulationSpeed = true;
    auto effect = Show("Fire", {{1}, {1 | 32}});
    // Set after the effect has woken. The slowed speed must be a tenth of this 3, and the 3 must
    // come back later.
    effect->cullingRendererList[0].renderer->Get<ParticleSystem>()->simulationSpeed = 3;
    auto speeds = [&] {
        std::vector<float> all;
        for (const auto& item : effect->cullingRendererList)
            all.push_back(item.renderer->Get<ParticleSystem>()->simulationSpeed);
        return all;
    };
    world.Step();
    EXPECT_THAT(speeds(), ElementsAre(3 * 0.1f, 0.1f));
    // Level 1 hides the renderer with bit 32. When the camera appears only the shown one gets its
    // speed back; the hidden one stays at 0.1.
    effect->SetOverrideQualityLevel(1);
    world.Camera("MainCamera", 0);
    world.Steps(2);
    EXPECT_THAT(speeds(), ElementsAre(3, 0.1f));
    effect->SetOverrideQualityLevel(0);  // shown again, at the speed of the day
    EXPECT_THAT(speeds(), ElementsAre(3, 1));
}

// Each name has its place in the order of drawing, also far up.
TEST_F(EffectsModule, OfOneNameAreDrawnTogether) {
    world.Camera("MainCamera", 0);
    modules.effect.useOrder = true;
    auto order = [](const Ref<QELEffect>& effect) {
        return effect->cullingRendererList[0].renderer->sortingOrder;
    };
    auto smoke = Show("Smoke", {{}, {}}), fire = Show("Fire", {{}}), more = Show("Smoke", {{}, {}});
    // Smoke takes 0 for its two renderers and Fire follows at 2. The second Smoke goes back to 0
    // but still moves the next free place on, so Last gets 2 + 1 + 2 = 5.
    EXPECT_THAT((std::vector{order(smoke), order(fire), order(more), order(Show("Last", {{}}))}),
                ElementsAre(0, 2, 0, 5));
    fire->cullingRendererList[0].renderer->sortingOrder = 4096;  // also above all others
    EXPECT_THAT(world.Frame({"draw"}).back(), testing::StartsWith("draw: Fire0"));
}

// ---- textures -----------------------------------------------------------------------------------

class EffectTextures : public test::MaterialWorld {
protected:
    // Unlike the fixture above, this one leaves Effects::isUseLodTexture as it finds it and relies
    // on the true that the other's destructor restores.
    EffectTextures() { render::RegisterTypes(world.engine.types); }

    // Not active yet. All renderers have one material.
    Ref<QELEffect> MakeEffect(std::initializer_list<int32_t> layers) {
        auto root = Make(base::Format(
            R"({"type":"QelEngine.WebGL.MaterialAttach","materials":[{"materialId":{0},"isAutoEnable":false}]})",
            steel));
        root->SetActive(false);
        auto attach = root->Get<QelEngine::WebGL::MaterialAttach>();
        attach->CreateSharedMaterials();
        // Each call overwrites this member, so after two effects Shows() asks about the material
        // of the one made last.
        material = attach->materials[0].material;
        auto effect = root->AddComponent<QELEffect>();
        for (const int32_t mask : layers) {
            auto renderer = engine::SceneObject::Create("Part", root)->AddComponent<engine::MeshRenderer>();
            renderer->renderingLayerMask = mask;
            renderer->SetSharedMaterial(material);
            effect->cullingRendererList.push_back({renderer, 1});
        }
        return effect;
    }
    bool Shows(const char* archive) {
        return material->textures["_Main"] == QelEngine::WebGL::TexturePools::Detection(archive, "0");
    }

    Material material;
};

// Two renderers with one material: it keeps its textures while either shows.
TEST_F(EffectTextures, StayWhileARendererShowsThem) {
    Publish();
    Hold("pictures");
    Hold("small");
    auto effect = MakeEffect({1, 1 | 32, 1 | 64});
    engine::SceneObject* root = &effect->Owner();
    auto attach = root->Get<QelEngine::WebGL::MaterialAttach>();
    auto shown = [&] {
        std::string look;
        for (const auto& item : effect->cullingRendererList)
            look += item.renderer->forceRenderingOff ? 'x' : 'S';
        return look;
    };
    root->SetActive(true);
    EXPECT_EQ(shown(), "xxx");  // until it can be drawn
    ASSERT_TRUE(Soon([&] { return shown() == "SSS"; }));
    EXPECT_TRUE(Shows("small"));
    effect->SetOverrideQualityLevel(1);
    Frame();
    EXPECT_EQ(shown(), "SxS");
    // One hidden renderer must not take the textures from the two that still show the same
    // material.
    EXPECT_TRUE(attach->IsMaterialCanRendering(material));
    effect->SetForceRendereringOff(true);
    Frame();
    EXPECT_FALSE(attach->IsMaterialCanRendering(material));
    effect->SetForceRendereringOff(false);
    // The material was given up while everything was off, so it takes some frames to return. The
    // level set before still holds, hence SxS and not SSS.
    EXPECT_TRUE(Soon([&] { return shown() == "SxS" && attach->IsMaterialCanRendering(material); }));
}

// Near the eye it gets the full ones, also while others of its kind show the small ones in the scene.
TEST_F(EffectTextures, AreFullInAWindow) {
    Publish();
    for (const char* archive : {"pictures", "small"}) Hold(archive);
    auto inScene = MakeEffect({1}), glow = MakeEffect({1});
    inScene->Owner().SetActive(true);
    glow->Owner().SetActive(true);
    ASSERT_TRUE(Soon([&] { return Shows("small"); }));
    const auto isHidden = [&] { return glow->cullingRendererList[0].renderer->forceRenderingOff; };
    ASSERT_TRUE(Soon([&] { return !isHidden(); }));

    glow->DisableOptimizeInUI();
    EXPECT_FALSE(isHidden());  // the small ones stay until then
    EXPECT_TRUE(Soon([&] { return Shows("pictures"); }));

    // One that enters before it is shown.
    for (const auto& effect : {inScene, glow}) effect->Owner().SetActive(false);
    glow->ResumeOptimizeInUI();
    inScene->Owner().SetActive(true);
    ASSERT_TRUE(Soon([&] { return Shows("small"); }));
    // The wish for full textures is given while the effect is inactive and has to be remembered
    // until it wakes. The other effect stays in the scene and must not pull the material back to
    // the small ones.
    glow->DisableOptimizeInUI();
    glow->Owner().SetActive(true);
    EXPECT_TRUE(Soon([&] { return Shows("pictures") && !isHidden(); }));
}

}  // namespace
