// Effects and actors in the scene, as their templates' records tell of them.
#include "actors/ActorWorld.h"
#include "diagnostics/profiles/Profiles.h"
#include "engine/Particles.h"
#include "support/ProfileWorld.h"

using namespace QelEngine::WebGL;
using engine::Ref;
using engine::SceneObject;
using testing::HasSubstr;

namespace {

// Runs the object profiles on a world with actors and reads their tables from a host that keeps
// uploaded files. The effects archive holds one template, orb, whose two renderers get the numbers
// of steel and glass in place of {0} and {1}.
class ObjectProfiles : public test::ActorWorld {
protected:
    using Kind = WebGLProfileType;

    ObjectProfiles() {
        world.engine.types.Add<test::ReportHost>();
        host = SceneObject::Create("host")->AddComponent<test::ReportHost>();
        WebGLLoadUtility::SetWebGlLoadInterface(host);
        diagnostics::ConnectProfiles();
        WebGLProfiles::OpenProfile();
        AddArchive("effects", {{"orb.prefab", base::Format(R"({"name":"orb","components":[
            {"type":"Engine.Transform","scale":[2,0.5,3]},
            {"type":"QelEngine.QELEffect","overdraw":10,"cullingRendererList":[{"renderer":"glow#1"}]},
            {"type":"QelEngine.WebGL.MaterialAttach","renderers":[
              {"renderer":"glow#1","materialId":{0}},{"renderer":"core#1","materialId":{1}}]}],
          "children":[{"name":"glow","components":[{"type":"Engine.ParticleRenderer"},
                                                   {"type":"Engine.ParticleSystem"}]},
                      {"name":"core","components":[{"type":"Engine.MeshRenderer"}]}]})",
                                                           steel, glass)}});
        Publish();
        Hold("effects");
    }
    ~ObjectProfiles() override {
        WebGLProfiles::OnGameStop();
        WebGLLoadUtility::SetWebGlLoadInterface(nullptr);
    }

    // Hides the Frame of ActorWorld, so the profiles are updated after each frame of the world.
    // Tests pass long frames, such as 60 seconds, instead of many short ones.
    void Frame(float seconds = 1.0f / 60) {
        ActorWorld::Frame(seconds);
        WebGLProfiles::Update();
    }
    static void Start(Kind kind) { WebGLProfiles::GetProfile(kind)->Start(); }
    std::string Report(Kind kind, const std::string& file) {
        WebGLProfiles::GetProfile(kind)->GenerateReport(std::make_shared<std::string>(),
                                                        [](bool, const std::string&) {});
        const std::string& text = host->files["hero_" + file];
        // Cuts off the header line. If there is no line break, find gives npos, npos + 1 wraps to
        // 0, and the whole text is returned.
        return text.substr(text.find('\n') + 1);
    }
    static Ref<engine::Mesh> Triangles(const std::string& name, int32_t count) {
        auto mesh = engine::CreateAsset<engine::Mesh>(name);
        // Three indices make a triangle, so 2000 triangles are 6000 indices.
        mesh->indexCounts = {count * 3};
        return mesh;
    }

    Ref<test::ReportHost> host;
};

TEST_F(ObjectProfiles, AnActorsWayIsInEveryTable) {
    // Started before the hero is made, so that its download and load fall within the collection.
    for (Kind kind :
         {Kind::WebGLDownloadProfile, Kind::WebGLLoadProfile, Kind::WebGLABProfile, Kind::WebGLAssetProfile})
        Start(kind);
    MakeHero();
    ASSERT_EQ(CountCalls("heroes"), 1u);
    // In units of 1024 bytes with one decimal, as both the download table and the archive table
    // show it.
    const std::string size = base::FixedDecimals(float(files[FileOf("heroes")].size()) / 1024, 1);
    EXPECT_THAT(Report(Kind::WebGLDownloadProfile, "download.csv"),
                testing::ContainsRegex("^0, heroes, .*, " + size + ", Normal, Lv.-1, 1\n"));
    EXPECT_THAT(Report(Kind::WebGLLoadProfile, "load.csv"),
                testing::ContainsRegex("^0, hero, heroes, .*, Normal, Lv.-1, 1\n"));
    EXPECT_THAT(Report(Kind::WebGLABProfile, "ab.csv"),
                testing::ContainsRegex("^heroes, 1, 1, " + size + ", .*, False\n"));
    EXPECT_THAT(Report(Kind::WebGLAssetProfile, "asset.csv"),
                testing::ContainsRegex("^hero, heroes, -, -, -, 1, .*, 1, True\n"));
}

TEST_F(ObjectProfiles, EffectsOfATemplateAreCountedAndTimed) {
    Start(Kind::WebGLEffectProfile);
    Start(Kind::WebGLGoProfile);
    auto make = [] { return SceneObjects::TryGetOrCreate("effects", "orb.prefab", true); };
    // No frame sees this one active, so the effect table leaves it out and ends with 2 uses. The
    // table of objects counts it and says 3.
    const auto brief = make();
    brief->SetActive(false);  // before anybody counts
    Frame();
    EXPECT_EQ(Report(Kind::WebGLEffectProfile, "effect.csv"), "");

    const auto first = make();
    Frame(0.001f);
    EXPECT_EQ(Report(Kind::WebGLEffectProfile, "effect.csv"), "effects, orb.prefab, 2, 1, 5, 1, 0, False\n");
    Frame(1);
    const auto second = make();
    Frame(1);
    first->SetActive(false);
    // From the first count to the hiding of the second orb 1 + 1 + 2.01 seconds pass, shown as 4.
    // The second in which both were active is not added twice.
    Frame(2.01f);
    second->SetActive(false);
    EXPECT_EQ(Report(Kind::WebGLEffectProfile, "effect.csv"), "effects, orb.prefab, 2, 1, 5, 2, 4, True\n");
    EXPECT_THAT(Report(Kind::WebGLGoProfile, "go.csv"), HasSubstr("orb.prefab, effects, 3, "));
    EXPECT_THAT(host->files["hero_go.csv"],
                HasSubstr(", 1, " + std::to_string(QelEngine::QELEngine::FrameCount - 2)));
}

TEST_F(ObjectProfiles, WhatEndedBetweenTwoCollectionsIsOver) {
    for (Kind kind : {Kind::WebGLEffectProfile, Kind::WebGLSkinProfile}) Start(kind);
    const auto orb = SceneObjects::TryGetOrCreate("effects", "orb.prefab", true);
    // Stays 0 until the callback brings the number, which is what Soon waits for.
    int32_t id = 0;
    SceneObjects::Create(
        "heroes", "hero", true, [&](int32_t made, const Ref<SceneObject>&) { id = made; },
        LoadPriority::Normal);
    ASSERT_TRUE(Soon([&] { return id != 0; }));
    Frame(10);
    for (Kind kind : {Kind::WebGLEffectProfile, Kind::WebGLSkinProfile})
        WebGLProfiles::GetProfile(kind)->Stop({});
    orb->SetActive(false);
    SceneObjects::Release(id);
    // Orb and hero ended while both profiles were stopped, so these 600 seconds must show up
    // nowhere. Afterwards the effect table has just the new use of 2 seconds, while the skin keeps
    // its 10 from the first collection.
    Frame(600);

    for (Kind kind : {Kind::WebGLEffectProfile, Kind::WebGLSkinProfile}) Start(kind);
    orb->SetActive(true);
    Frame(2.01f);
    orb->SetActive(false);
    EXPECT_EQ(Report(Kind::WebGLEffectProfile, "effect.csv"), "effects, orb.prefab, 2, 1, 5, 1, 2, False\n");
    EXPECT_THAT(Report(Kind::WebGLSkinProfile, "skin.csv"), HasSubstr("heroes, hero, hair, -, 10, "));
}

TEST_F(ObjectProfiles, ParticlesCostByTrianglesAndMinutes) {
    constexpr Kind kind = Kind::WebGLParticleSystemProfile;
    Start(kind);
    // The child bare has a renderer without a particle system and gets no row. "(Clone)" is left
    // off the name in the report.
    auto make = [] {
        auto go = Read(R"json({"name":"fire(Clone)","components":[{"type":"QelEngine.QELEffect"}],"children":[
            {"name":"smoke","components":[{"type":"Engine.ParticleRenderer"},
                                          {"type":"Engine.ParticleSystem","maxParticles":50}]},
            {"name":"bare","components":[{"type":"Engine.ParticleRenderer"}]}]})json");
        ;
        go->GetInChildren<engine::ParticleRenderer>()[0]->mesh = Triangles("puff", 2000);
        return go;
    };
    const auto fire = make();
    Frame(30);
    fire->SetActive(false);
    Frame(60);
    EXPECT_EQ(Report(kind, "particlesystem.csv"), "");  // hidden, it shows no particles; nothing is lost
    fire->SetActive(true);
    Frame(30);
    // 60 is 30 seconds before and 30 after the pause, without the 60 hidden ones. 50 is
    // maxParticles, and 2000 the triangles of the mesh.
    const std::string minute = "1.4, fire, smoke, 60, 50, 2000\n";
    EXPECT_EQ(Report(kind, "particlesystem.csv"), minute);
    // Asking again must not count the same time twice, and below the row outlives the destroyed
    // object.
    EXPECT_EQ(Report(kind, "particlesystem.csv"), minute);
    engine::DestroyImmediate(fire);
    EXPECT_EQ(Report(kind, "particlesystem.csv"), minute);
    const auto next = make();
    Frame(2.5f);
    // A new object of the same name adds to the old row: 60 + 2.5 seconds, shown as 62.
    engine::DestroyImmediate(next);
    EXPECT_THAT(Report(kind, "particlesystem.csv"), HasSubstr("fire, smoke, 62, "));
}

TEST_F(ObjectProfiles, SkinsAreKnownByTheirArchiveAlsoFromThePool) {
    constexpr Kind kind = Kind::WebGLSkinProfile;
    Start(kind);
    int32_t id = 0;
    SceneObjects::Create(
        "heroes", "hero", true, [&](int32_t made, const Ref<SceneObject>&) { id = made; },
        LoadPriority::Normal);
    ASSERT_TRUE(Soon([&] { return id != 0; }));
    Frame(10);
    // Once released, the hero no longer counts: the row says 10 seconds, not 30.
    SceneObjects::Release(id);
    Frame(20);
    EXPECT_THAT(Report(kind, "skin.csv"), testing::StartsWith("0.1, heroes, hero, hair, -, 10, -, -, -\n"));

    // Made from a record and not from an archive, so its row has a dash in place of the archive's
    // name.
    const auto ghost = Read(R"json({"name":"ghost(Clone)","components":[{"type":"QelEngine.QELEffect"}],
        "children":[{"name":"veil","components":[{"type":"Engine.SkinnedMeshRenderer"}]}]
})json");
    ;
    const auto veil = ghost->GetInChildren<engine::SkinnedMeshRenderer>()[0];
    veil->SetSharedMesh(Triangles("cloth_lod1", 1500));
    Frame(60);
    // Read while the first mesh is still on, before the swap below. The endings _lod1 and _lod2
    // are left off, so both meshes share the row cloth, with 1500 and 800 triangles in columns of
    // their own.
    Report(kind, "skin.csv");
    veil->SetSharedMesh(Triangles("cloth_lod2", 800));
    EXPECT_THAT(Report(kind, "skin.csv"), HasSubstr("\n1.1, -, ghost, veil, cloth, 60, -, 1500, 800\n"));
}

}  // namespace
