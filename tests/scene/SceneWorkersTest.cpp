// The sky, light, fog and effects of a scene: loaded from a server and drawn by the real pipeline.
#include "assets/MaterialWorld.h"
#include "content/SceneData.h"
#include "core/RunNumber.h"
#include "delivery/StringPool.h"
#include "render/RenderWorld.h"
#include "scene/RSceneEffects.h"
#include "scene/RSceneEnvironment.h"
#include "scene/RSceneHeightFog.h"
#include "scene/RSceneLightmap.h"
#include "scene/RSceneReflectionProbes.h"
#include "scene/RSceneSkybox.h"
#include "scene/RegisterTypes.h"
#include "scene/SceneLightmap.h"
#include "scene/SceneSkybox.h"

using namespace QelEngine::WebGL;
using engine::Ref;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Runs one lightmap worker and one skybox worker against a test server and reads the results from
// the graphics state or from a traced frame. Load starts both, Frame updates both, and told
// gathers their answers. The effects, probes and fog are made by the tests that need them, which
// also have to update them.
class SceneWorkers : public test::MaterialWorld {
protected:
    using Lines = std::vector<std::string>;

    SceneWorkers() : graphics(*world.engine.graphics) {
        scene::RegisterTypes(world.engine.types);
        render::RegisterTypes(world.engine.types);
        root::ConnectAreas();
        world.engine.layers = app::ObjectLayers();
        const std::string texture = R"({"type":"Engine.Texture"})";
        AddArchive("full", {{"light", texture}, {"light2", texture}, {"sky", texture}, {"cube", texture}});
        AddArchive("lod", {{"light_lod", texture}, {"light2_lod", texture}, {"sky_lod", texture}});
        AddArchive("cubes", {{"cube2", texture}});
        AddArchive("domes", {{"dome", R"({"type":"Engine.Mesh"})"}});
        AddArchive("effects", {{"fire", R"({"name":"fire"})"}});
        AddArchive("misc/material",
                   {{"sky", R"({"type":"Engine.Shader","passes":[{"name":"Sky"}]})"},
                    {"skybox.mat",
                     R"({"type":"Engine.Material","shader":{"archive":"misc/material","asset":"sky"}})"}});
        Publish();
        // The sky's shader and material are held from the start, so what a sky still waits for is
        // its mesh and texture.
        Hold("misc/material");
        graphics.SetPipelineAsset(pipeline);
        auto camera = engine::SceneObject::Create("Camera");
        camera->tag = "MainCamera";
        // Makes the camera draw a sky, without which Sky would find nothing in the trace.
        camera->AddComponent<engine::Camera>()->clearFlags = engine::CameraClear::Skybox;
    }
    ~SceneWorkers() override {
        // The workers let go before the pipeline and the static scene data go. Many tests have
        // released them already, so Release must bear being repeated.
        skybox.Release();
        lightmap.Release();
        graphics.SetPipelineAsset(nullptr);
        RSceneDatas::OnGameStop();
        RSceneNodeTree::OnGameStop();
        // Clearing world.log in a test keeps what was logged until then out of these two checks.
        EXPECT_FALSE(world.Logged("BigBug"));
        EXPECT_FALSE(world.Logged("[exception]"));
    }

    // The sharp textures are in "full" and the small ones in "lod", so the requests to either
    // archive tell which stage is being loaded.
    static content::Scene Valley() {
        return {.name = "valley_main",
                .skyboxMesh = "domes/dome",
                .skyboxTexture = "full/sky",
                .skyboxTextureSmall = "lod/sky_lod",
                .lightmaps = {{"full/light", "lod/light_lod"}}};
    }
    RSceneDatas::Data Read(const content::Scene& scene) {
        auto& strings = release.configuration.strings;
        // The scene is written first, as writing it may add strings to the table that is written
        // after it. The pool then has to read that table before the scene is created, because the
        // scene refers to its texts by id.
        const content::Bytes bytes = content::WriteScene(scene, strings), texts = strings.Write();
        StringPool::ReadDataInBuffer(base::ByteReader(texts));
        RSceneDatas::OnGameStop();
        return RSceneDatas::CreateSceneData(scene.name, base::ByteReader(bytes));
    }
    int32_t Guid(const std::string& guid) { return release.configuration.strings.Id(guid); }

    void Initialize(const content::Scene& scene) {
        const auto data = Read(scene);
        lightmap.Initialize(data);
        skybox.Initialize(data);
    }
    std::function<void(bool)> Tell(const std::string& who) {
        return [this, who](bool success) { told.push_back(who + (success ? " yes" : " no")); };
    }
    // Hands the answers over and empties the list, so the next check sees new ones only.
    Lines Told() { return std::exchange(told, {}); }
    void Load(bool isUseLod) {
        // The callback goes with the small textures only. Sharp ones load silently, so a complete
        // Load(true) gives exactly two answers.
        lightmap.LoadLightmaps(isUseLod, isUseLod ? Tell("light") : nullptr);
        skybox.LoadSkyboxAsset(isUseLod, isUseLod ? Tell("sky") : nullptr);
    }

    void Frame(float seconds = 1.0f / 60) {
        // The assets move on first, so the workers can use in the same frame what has just
        // arrived.
        AssetWorld::Frame(seconds);
        lightmap.Update();
        skybox.Update();
    }
    testing::AssertionResult Soon(const std::function<bool()>& holds, int frames = 30) {
        while (frames-- > 0 && !holds()) Frame();
        return holds() ? testing::AssertionSuccess() : testing::AssertionFailure();
    }
    void Pass(float seconds) {
        // Steps of 0.05 seconds keep long waits cheap: a minute takes about 1200 frames.
        for (float passed = 0; passed < seconds; passed += 0.05f) Frame(0.05f);
    }
    void Fail(const std::string& archive) { Replace(archive, {.status = 500}); }
    void Mend(const std::string& archive) {
        const content::Bytes& bytes = files[FileOf(archive)];
        Replace(archive, {.body = {bytes.begin(), bytes.end()}});
    }

    // What a frame drew or set by the buffers of this name.
    Lines Draw(const std::string& buffer) {
        // Traces a single step of the engine. The workers aren't updated in it, so looking doesn't
        // move their loading on by itself.
        graphics.tracing = true;
        world.Step();
        graphics.tracing = false;
        Lines lines;
        for (const std::string& line : graphics.trace)
            if (line.starts_with(buffer)) lines.push_back(line);
        return lines;
    }
    static std::string NameOf(const Ref<engine::Texture>& texture) {
        return texture ? texture->Name() : "nothing";
    }
    Lines Lightmaps() const {
        Lines names;
        for (const auto& each : graphics.environment.lightmaps) names.push_back(NameOf(each.color));
        return names;
    }
    // The texture that the sky is drawn with, if it is drawn.
    std::string Sky() {
        // Judges by what was really drawn: a sky that is set but not drawn counts as "nothing".
        // Each call costs a frame.
        const Lines drawn = Draw("DrawSkybox");
        if (drawn.empty()) return "nothing";
        EXPECT_EQ(drawn.front().find("DrawSkybox: mesh dome with skybox.mat"), 0u) << drawn.front();
        const auto* dome =
            dynamic_cast<RBackgroundDome*>(QelEngine::Features::Instance().GetOVerrideSkybox().Get());
        return NameOf(dome->GetMaterial()->textures["_MainTex"]);
    }

    engine::Graphics& graphics;
    Ref<QelEngine::TarnRenderPipelineAsset> pipeline = test::RenderWorld::MakeAsset("pipeline");
    RSceneLightmap lightmap;
    RSceneSkybox skybox;
    Lines told;
};

TEST_F(SceneWorkers, SkyAndLightAreSmallFirstAndReplaceThoseOfTheSceneBefore) {
    Initialize(Valley());
    Load(true);
    // Nothing has arrived yet, so both workers are still at the small textures when the sharp ones
    // are asked for.
    EXPECT_THAT(Told(), IsEmpty());
    Load(false);
    EXPECT_TRUE(world.Logged(
        "[SceneLightmap] LoadLightmaps失败，清晰图必须在LOD加载完成后才能启动, valley_main, Loading"));
    EXPECT_TRUE(world.Logged(
        "[SceneSkybox] LoadSkyboxAsset失败，清晰图必须在LOD加载完成后才能启动, valley_main, Loading"));
    EXPECT_TRUE(Soon([&] { return told.size() == 2; }));
    EXPECT_THAT(Told(), testing::UnorderedElementsAre("light yes", "sky yes"));
    EXPECT_THAT(Lightmaps(), ElementsAre("light_lod"));
    EXPECT_EQ(Sky(), "sky_lod");
    // The early request for sharp textures was refused, not put off: nothing of it reached the
    // server, and Load(false) has to be called again.
    EXPECT_EQ(CountCalls("full"), 0u);

    Load(false);
    // The small lightmap stays in place until the sharp one is there, so there is no gap.
    EXPECT_THAT(Lightmaps(), ElementsAre("light_lod"));
    EXPECT_TRUE(Soon([&] { return Sky() == "sky"; }));
    EXPECT_THAT(Lightmaps(), ElementsAre("light"));

    // The next scene is built while this one still lives. All it needs is here.
    RSceneLightmap nextLightmap;
    RSceneSkybox nextSkybox;
    content::Scene next = Valley();
    next.name = "next_main";
    next.skyboxTexture = "full/cube";
    const auto data = Read(next);
    nextLightmap.Initialize(data);
    nextSkybox.Initialize(data);
    nextLightmap.LoadLightmaps(true, Tell("light"));
    // This callback starts the sharp load of its own worker and releases the workers of the old
    // scene, so none of this may upset the call it comes from.
    nextSkybox.LoadSkyboxAsset(true, [&](bool success) {
        Tell("sky")(success);
        nextSkybox.LoadSkyboxAsset(false, nullptr);
        skybox.Release();
        lightmap.Release();
    });
    // No frame has passed: the small textures and the dome are still held by the old scene, so the
    // new workers answer within the call.
    EXPECT_THAT(Told(), ElementsAre("light yes", "sky yes"));
    // Releasing the old scene must not clear the lightmaps that the new one has just set.
    EXPECT_THAT(Lightmaps(), ElementsAre("light_lod"));
    EXPECT_TRUE(Soon([&] {
        // Frame updates the fixture's own skybox only, so this one needs a call of its own. The
        // cube texture is the one asset that has to be loaded now.
        nextSkybox.Update();
        return Sky() == "cube";
    }));
    nextSkybox.Release();
    EXPECT_EQ(Sky(), "nothing");
    nextLightmap.Release();
    // Two scenes have used these assets in turn. A hold returned too seldom would show up here.
    for (const char* asset : {"light", "sky", "cube"}) ExpectUnused<TexturePools>("full", asset);
    for (const char* asset : {"light_lod", "sky_lod"}) ExpectUnused<TexturePools>("lod", asset);
    ExpectUnused<MeshPools>("domes", "dome");
    world.log.clear();
}

TEST_F(SceneWorkers, WhatTheSceneBeforeLoadsLateDoesNotStay) {
    Initialize(Valley());
    Load(true);
    EXPECT_TRUE(Soon([&] { return told.size() == 2; }));
    RSceneLightmap nextLightmap;
    RSceneSkybox nextSkybox;
    // The small sky of this scene is the texture light2_lod, which tells it apart from the
    // valley's. It names no sharp sky.
    const auto data = Read({.name = "next_main",
                            .skyboxMesh = "domes/dome",
                            .skyboxTextureSmall = "lod/light2_lod",
                            .lightmaps = {{"full/light2", "lod/light2_lod"}}});
    nextLightmap.Initialize(data);
    nextSkybox.Initialize(data);
    nextLightmap.LoadLightmaps(true, nullptr);
    nextSkybox.LoadSkyboxAsset(true, nullptr);
    // The old scene asks for its sharp textures after the new one has taken over.
    Load(false);
    // The late lightmap does get in, while the sky remains that of the new scene. The sharp
    // lightmap of the new scene replaces the intruder further down.
    EXPECT_TRUE(Soon([&] { return Lightmaps() == Lines{"light"}; }));
    EXPECT_EQ(Sky(), "light2_lod");
    nextLightmap.LoadLightmaps(false, nullptr);
    // With no sharp sky to load, the small one stays.
    nextSkybox.LoadSkyboxAsset(false, nullptr);
    // Releasing the old skybox must not take down the sky that the new one has set.
    skybox.Release();
    EXPECT_EQ(Sky(), "light2_lod");
    EXPECT_TRUE(Soon([&] {
        nextLightmap.Update();
        return Lightmaps() == Lines{"light2"};
    }));
    nextSkybox.Release();
    nextLightmap.Release();
}

TEST_F(SceneWorkers, AnOutageEndsTheWaitAndWhatWasMissedComesLater) {
    Fail("lod");
    Fail("domes");
    Initialize(Valley());
    Load(true);
    Pass(1);
    EXPECT_THAT(Told(), IsEmpty());  // a short one is waited for
    // By now the outage has lasted 76 seconds, and the workers stop waiting and answer with a
    // failure.
    Pass(75);
    EXPECT_THAT(Told(), testing::UnorderedElementsAre("light no", "sky no"));
    EXPECT_EQ(world.CountLogged("[RSceneSkybox] 重要！ 天空盒资源异常，转场景失败 valley_main ,domes, dome"),
              1);
    // After a failed small stage the sharp one may start; it is refused only while the small one
    // is loading. The lightmap comes from "full", which works.
    Load(false);
    EXPECT_TRUE(Soon([&] { return Lightmaps() == Lines{"light"}; }));
    // The sky's texture can be had, but without the mesh from "domes" there is nothing to draw it
    // on.
    EXPECT_EQ(Sky(), "nothing");
    Mend("domes");
    Pass(65);
    EXPECT_EQ(Sky(), "sky");
    // The sky came late, yet its callback isn't called a second time.
    EXPECT_THAT(Told(), IsEmpty());
}

TEST_F(SceneWorkers, LeavingOrRestartingWhileLoadingLeavesNothing) {
    Initialize(Valley());
    Load(true);
    lightmap.Release();
    skybox.Release();
    for (int i = 0; i < 30; ++i) Frame();
    // A released worker must not call back, even though its files arrive during these 30 frames.
    EXPECT_THAT(Told(), IsEmpty());
    ExpectUnused<TexturePools>("lod", "light_lod");
    ExpectUnused<MeshPools>("domes", "dome");
    world.log.clear();

    Initialize(Valley());
    Load(true);
    EXPECT_TRUE(Soon([&] { return told.size() == 2; }));
    Load(false);
    // Imitates a restart in the middle of the sharp load: the run number goes up and the pools
    // stop before the workers are updated and released. They must not return assets of the old run
    // to the pools.
    RunNumber::Raise();
    StopPools();
    lightmap.Update();
    skybox.Update();
    lightmap.Release();
    skybox.Release();
    EXPECT_EQ(Sky(), "nothing");
    // The pools run again before the fixture is taken down.
    StartPools();
}

TEST_F(SceneWorkers, ScenesWithoutSkyOrLightAreShownAllTheSame) {
    // Stands for lightmaps left by an earlier scene. A scene without its own has to clear them,
    // which the check after Load(false) shows.
    graphics.environment.lightmaps.resize(3);
    Initialize({.name = "bare_main"});
    Load(true);
    // With nothing to wait for, the answers come within the call.
    EXPECT_THAT(Told(), ElementsAre("light no", "sky no"));
    for (const char* text : {"[SceneLightmap] 资源需要重新提取, 否则将影响渲染效果! bare_main",
                             "[SceneSkybox] 资源需要重新提取, 否则将影响渲染效果! bare_main",
                             "天空盒TextureLod纹理不存在，将导致转场景渲染效果不佳！bare_main",
                             "天空盒Mesh不存在，将导致转场景渲染效果不佳！bare_main"})
        EXPECT_EQ(world.CountLogged(text), 1) << text;
    Load(false);
    EXPECT_THAT(Lightmaps(), IsEmpty());
    lightmap.Release();
    // This scene has no lightmaps either, but its name is an exception: it answers with success
    // and logs no complaint.
    lightmap.Initialize(Read({.name = "k2_ts_xuanjue02_main"}));
    lightmap.LoadLightmaps(true, Tell("light"));
    EXPECT_THAT(Told(), ElementsAre("light yes"));
    EXPECT_FALSE(world.Logged("否则将影响渲染效果! k2_ts_xuanjue02_main"));

    lightmap.Release();  // one that can't be found keeps its place
    lightmap.Initialize(Read({.name = "a", .lightmaps = {{"?", "?"}, {"full/light2", "lod/light2_lod"}}}));
    lightmap.LoadLightmaps(true, Tell("light"));
    EXPECT_TRUE(Soon([&] { return !told.empty(); }));
    // The place must be kept because objects refer to lightmaps by index: if the second moved up
    // to 0, they would use the wrong one.
    EXPECT_THAT(Lightmaps(), ElementsAre("nothing", "light2_lod"));
    EXPECT_TRUE(world.Logged("[SceneLightmap] 通知道美术处理成了一张光照贴图"));
}

TEST_F(SceneWorkers, EngineScenesKeepTheirLightmapsPlacesAndTheirDome) {
    auto dome = engine::SceneObject::Create("Dome")->AddComponent<QelEngine::BackgroundDome>();
    dome->Shader = test::RenderWorld::Screen("Sky");
    dome->GetMaterial();
    // Two places, while the lists below have three entries. The first entry is 0 and stays empty,
    // the second is filled, and the third has no place, which is what the log line is about.
    graphics.environment.lightmaps.resize(2);
    const int32_t small = Guid("lod/light_lod"), large = Guid("full/light");
    SceneLightmap light;
    SceneSkybox sky;
    light.LoadLightmaps("valley", true, Tell("light"));
    // An empty setup makes the load fail at once, and the later Initialize with real data must
    // still be accepted.
    sky.Initialize({});
    sky.LoadSkyboxAsset("valley", true, Tell("sky"));
    EXPECT_THAT(Told(), ElementsAre("light no", "sky no"));

    light.Initialize({0, large, large}, {0, small, small});
    sky.Initialize({dome, Guid("domes/dome"), Guid("full/sky"), Guid("lod/sky_lod")});
    EXPECT_TRUE(light.IsInitialized() && sky.IsInitialized());
    light.LoadLightmaps("valley", true, Tell("light"));
    sky.LoadSkyboxAsset("valley", true, Tell("sky"));
    // These two workers aren't known to Frame, so they are updated in each test of the condition,
    // before it is looked at.
    const auto until = [&](auto holds) {
        return Soon([&] {
            light.UpdateLoadLightmaps();
            sky.UpdateLoadSkyAssets();
            return holds();
        });
    };
    EXPECT_TRUE(until([&] { return told.size() == 2; }));
    EXPECT_THAT(Lightmaps(), ElementsAre("nothing", "light_lod"));
    EXPECT_TRUE(world.Logged("[SceneLightmap] ApplyLightmaps失败，请重新提取场景光照贴图数据, valley"));
    EXPECT_EQ(NameOf(dome->texture), "sky_lod");
    // The scene's own dome is drawn with its own shader here, not with skybox.mat.
    EXPECT_FALSE(Draw("DrawSkybox: mesh dome with Sky").empty());
    light.LoadLightmaps("valley", false, nullptr);
    sky.LoadSkyboxAsset("valley", false, nullptr);
    EXPECT_TRUE(until([&] { return NameOf(dome->texture) == "sky" && Lightmaps()[1] == "light"; }));
    light.OnDestroy();
    sky.OnDestroy();
    // Repeated on purpose: the holds must be given back once, which the checks of the pools
    // confirm.
    sky.OnDestroy();
    ExpectUnused<TexturePools>("full", "light");
    ExpectUnused<MeshPools>("domes", "dome");
    world.log.clear();
}

TEST_F(SceneWorkers, EffectsExistOnlyNearTheHero) {
    auto root = engine::SceneObject::Create("Main");
    content::Scene scene{.name = "a"};
    for (float x : {29.0f, 31.0f, 100.0f, 200.0f})
        scene.effects.push_back(
            {.node = {.position = {x, 0, 0}}, .distance = 0, .archive = "effects", .asset = "fire"});
    scene.effects.back().distance = 10;  // never too far
    const auto data = Read(scene);
    RSceneNodeTree tree;
    tree.Initialize(&root->Transform(), data);
    RSceneEffects effects;
    effects.Initialize(data, tree);
    // Gives one character per effect in the order of the scene, x if something hangs on its node
    // and - if not. The 40 frames leave time for loading and removal.
    const auto shown = [&] {
        for (int i = 0; i < 40; ++i) {
            Frame();
            effects.Update();
        }
        std::string all;
        for (const auto& node : tree.GetEffectNodes())
            all += node->sceneObject->Children().empty() ? '-' : 'x';
        return all;
    };
    // The centre is still the origin and the limit lies at about 30, so 29 is near and 31 isn't.
    EXPECT_EQ(shown(), "x--x");
    effects.SetCenterPosition({60, 0, 0});
    // From 60 the distances are 31, 29, 40 and 140. The first two change places, and the last is
    // shown whatever its distance.
    EXPECT_EQ(shown(), "-x-x");
    effects.SetCullingDistanceFactor(2);
    effects.SetCenterPosition({60.1f, 0, 0});
    // The factor doubles the limit to about 60. The first three are now 31.1, 29.1 and 39.9 away,
    // so they all appear.
    EXPECT_EQ(shown(), "xxxx");
    // The effects hang on nodes of the tree, so they are released before it.
    effects.Release();
    tree.Release();
    for (int i = 0; i < 10; ++i) Frame();
    const auto counts = SceneObjects::GetCounts();
    // Released objects go back to the pool a little later, hence the frames above; afterwards none
    // may be in use.
    EXPECT_EQ(counts.goCount, counts.goCountInPool);
}

TEST_F(SceneWorkers, EffectsMissedInAnOutageComeToWhoStaysThere) {
    auto root = engine::SceneObject::Create("Main");
    const auto data =
        Read({.name = "a", .effects = {{.node = {}, .distance = 0, .archive = "effects", .asset = "fire"}}});
    Fail("effects");
    RSceneNodeTree tree;
    tree.Initialize(&root->Transform(), data);
    RSceneEffects effects;
    effects.Initialize(data, tree);
    const auto burns = [&] { return !tree.GetEffectNodes()[0]->sceneObject->Children().empty(); };
    // The effect is asked for here and effects.Update isn't called again, so what follows is the
    // work of the frames alone.
    for (int i = 0; i < 5; ++i) effects.Update();
    for (int i = 0; i < 200 && !world.Logged("[SceneObjects]UpdateLoad, 加载失败"); ++i) Pass(1);
    Mend("effects");
    // The server works again, but the next attempt comes after a pause: not within these 50
    // seconds, but within 15 more.
    Pass(50);
    EXPECT_FALSE(burns());
    Pass(15);
    EXPECT_TRUE(burns());
    effects.Release();
    tree.Release();
}

TEST_F(SceneWorkers, ReflectionProbesGetTheirTexturesTogether) {
    auto root = engine::SceneObject::Create("Main");
    const auto data = Read({.name = "a",
                            .reflectionProbes = {{.node = {}, .cubemap = "full/cube"},
                                                 {.node = {}, .cubemap = "?"},
                                                 {.node = {}, .cubemap = "cubes/cube2"}}});
    Fail("cubes");
    RSceneNodeTree tree;
    tree.Initialize(&root->Transform(), data);
    RSceneReflectionProbes probes;
    probes.Initialize(data, tree);
    // Given 0 seconds it runs no frame and just reads the names, so the check after Release shows
    // that the textures are taken away at once.
    const auto shown = [&](float seconds) {
        for (float passed = 0; passed < seconds; passed += 1.0f / 60) {
            Frame();
            probes.Update();
        }
        Lines names;
        for (const auto& node : tree.GetRefelctionProbeNodes())
            names.push_back(NameOf(node->reflectionProbe->customBakedTexture));
        return names;
    };
    // The first cubemap could be had, but it is held back while the third is still being tried.
    EXPECT_THAT(shown(0.5f), ElementsAre("nothing", "nothing", "nothing"));
    Mend("cubes");
    // A cubemap that can't be found at all doesn't hold up the others; its probe stays without a
    // texture.
    EXPECT_THAT(shown(2), ElementsAre("cube", "nothing", "cube2"));
    probes.Release();
    EXPECT_THAT(shown(0), ElementsAre("nothing", "nothing", "nothing"));
    ExpectUnused<TexturePools>("full", "cube");
    world.log.clear();
}

TEST_F(SceneWorkers, FogAndAmbientLightAreTheScenesOwn) {
    // The colours and numbers differ from field to field, so two that were swapped on the way
    // would be noticed.
    const auto data = Read({.name = "a",
                            .environment = {.shadowColor = {1, 0, 0, 1},
                                            .light = {0, 1, 0, 1},
                                            .ground = {0, 0, 1, 1},
                                            .equator = {1, 1, 0, 1},
                                            .sky = {0, 1, 1, 1},
                                            .ambientMode = 1,
                                            .intensity = 2,
                                            .fog = true,
                                            .fogColor = {1, 0, 1, 1},
                                            .fogMode = 2,
                                            .fogDensity = 3,
                                            .fogStart = 4,
                                            .fogEnd = 5},
                            .heightFog = {.enabled = true,
                                          .color = {1, 2, 3, 4},
                                          .density = 5,
                                          .rate = 6,
                                          .heightStart = 7,
                                          .heightEnd = 8,
                                          .heightRate = 9,
                                          .depthStart = 10,
                                          .depthEnd = 11,
                                          .depthRate = 12}});
    // A temporary is enough, as the values are copied into the graphics environment and nothing
    // has to be released.
    RSceneEnvironment().Initialize(data);
    const engine::Environment& now = graphics.environment;
    EXPECT_EQ(now.subtractiveShadowColor, (engine::Color{1, 0, 0, 1}));
    EXPECT_EQ(now.ambientLight, (engine::Color{0, 1, 0, 1}));
    EXPECT_EQ(now.ambientGroundColor, (engine::Color{0, 0, 1, 1}));
    EXPECT_EQ(now.ambientEquatorColor, (engine::Color{1, 1, 0, 1}));
    EXPECT_EQ(now.ambientSkyColor, (engine::Color{0, 1, 1, 1}));
    EXPECT_EQ(now.fogColor, (engine::Color{1, 0, 1, 1}));
    EXPECT_EQ(std::tuple(now.ambientMode, now.ambientIntensity, now.fog, now.fogMode, now.fogDensity,
                         now.fogStart, now.fogEnd),
              std::tuple(1, 2.0f, true, 2, 3.0f, 4.0f, 5.0f));

    RSceneHeightFog fog;
    fog.Initialize(data);
    // The first parameter holds density, rate, height rate and depth rate, 5 6 9 12. The second
    // holds the start and end of the height and of the depth, 7 8 10 11.
    EXPECT_THAT(
        Draw("SetHeightfog"),
        ElementsAre("SetHeightfog: _FogHightColor = 1 2 3 4", "SetHeightfog: _HightFogParam1 = 5 6 9 12",
                    "SetHeightfog: _HightFogParam2 = 7 8 10 11", "SetHeightfog: ENABLE_HEIGHT_FOG on",
                    "SetHeightfog: ENABLE_HEIGHT_FOG off"));
    // A later frame just switches the keyword on and off, since the values have been set and stay.
    EXPECT_EQ(Draw("SetHeightfog").size(), 2u);
    fog.Release();
    fog.Initialize(Read({.name = "b"}));
    // A scene without height fog must not touch the keyword, even with a worker that was used for
    // another scene before.
    EXPECT_THAT(Draw("SetHeightfog"), IsEmpty());
    fog.Release();
}

}  // namespace
