// Actors from templates on an update server, in front of a camera that draws.
#pragma once

#include "actors/ActorRender.h"
#include "actors/RegisterTypes.h"
#include "actors/WebGLActors.h"
#include "assets/MaterialWorld.h"
#include "assets/MeshAttach.h"
#include "base/Format.h"
#include "render/RenderWorld.h"
#include "scene/RegisterTypes.h"

namespace test {

// Sets up the engine, the camera and a hero template on top of MaterialWorld. Nothing is published
// here, so that a test can add archives of its own; it has to call Publish before it makes an
// actor.
class ActorWorld : public MaterialWorld {
protected:
    ActorWorld() {
        // The templates name components by their type, so the types are registered before any is
        // read.
        render::RegisterTypes(world.engine.types);
        scene::RegisterTypes(world.engine.types);
        actors::RegisterTypes(world.engine.types);
        world.engine.layers = app::ObjectLayers();
        pipeline = RenderWorld::MakeAsset("pipeline");
        world.engine.graphics->SetPipelineAsset(pipeline);
        WebGLActors::Initialize();
        camera = engine::SceneObject::Create("camera")->AddComponent<engine::Camera>();
        camera->Owner().tag = "MainCamera";
        // Actors begin at the origin, so they are 10 m away and in view until a test turns the
        // camera.
        camera->Transform().SetPlace({0, 0, -10});

        std::vector<Authored> meshes;
        for (const char* name : {"0", "1", "2"})
            meshes.push_back(
                {name, R"({"type":"Engine.Mesh","vertexCount":8,"bounds":{"extents":[1,1,1]}})"});
        AddArchive("meshes", meshes);
        // Hair and body share mesh 0 and the material steel; glass is for the body in the UI.
        const int32_t mesh = Guid("meshes/0");
        // Its hair looks the same in the UI.
        AddArchive("heroes", {{"hero", base::Format(R"({"name":"hero","components":[
            {"type":"ActorRender","materialAttach":"#2","meshAttach":"#3","renderList":[
              {"renderer":"hair#1","highMaterialId":{0}},
              {"renderer":"body#1","highMaterialId":{0},"uiMaterialId":{1}}]},
            {"type":"QelEngine.WebGL.MaterialAttach","materials":[
              {"materialId":{0},"isAutoEnable":false},{"materialId":{1},"isAutoEnable":false}]},
            {"type":"QelEngine.WebGL.MeshAttach","lodEnableMethod":2,"meshs":[
              {"renderer":"hair#1","guidStrId":{2}},{"renderer":"body#1","guidStrId":{2}}]}],
          "children":[{"name":"hair","components":[{"type":"Engine.SkinnedMeshRenderer"}]},
                      {"name":"body","components":[{"type":"Engine.SkinnedMeshRenderer"}]}]})",
                                                    steel, glass, mesh)}});
    }
    // Stops the actors before the base classes take down the engine they use.
    ~ActorWorld() override { WebGLActors::OnGameStop(); }

    // Assets come first, then the materials made of them, then the actors, which can so use in a
    // frame what arrived in it. The base is named because a plain Frame would call this method
    // again.
    void Frame(float seconds = 1.0f / 60) {
        AssetWorld::Frame(seconds);
        MaterialPools::Update();
        MaterialDatas::Update();
        WebGLActors::Update();
    }
    void Frames(int count, float seconds = 1.0f / 60) {
        while (count--) Frame(seconds);
    }
    // Tries before the first frame and then after each, for 60 frames or one second at most. The
    // condition is asked once more for the result, so it should change nothing.
    testing::AssertionResult Soon(const std::function<bool()>& holds) {
        for (int i = 0; i < 60 && !holds(); ++i) Frame();
        return holds() ? testing::AssertionSuccess() : testing::AssertionFailure();
    }

    // From the pool, 10 m before the camera.
    engine::Ref<ActorRender> MakeHero() {
        engine::Ref<engine::SceneObject> hero;
        SceneObjects::Create(
            "heroes", "hero", false, [&](int32_t, const engine::Ref<engine::SceneObject>& go) { hero = go; },
            LoadPriority::Normal);
        // The template has to be loaded from the server first, so the object comes frames after
        // the call.
        EXPECT_TRUE(Soon([&] { return bool(hero); }));
        return hero->Get<ActorRender>();
    }
    static void Init(const engine::Ref<ActorRender>& actor) {
        // 5 is the sorting order and the final 2 the quality, which the tests compare with.
        actor->Init(false, 5, 0, 0, false, 0, false, -1, true, false, 2);
    }
    // Needs published archives and a camera that faces the origin; otherwise the wait fails.
    engine::Ref<ActorRender> MakeShownHero() {
        const auto hero = MakeHero();
        Init(hero);
        EXPECT_TRUE(Soon([&] { return IsShown(hero); }));
        return hero;
    }
    // Looks at all renderers for being hidden and having a mesh, but not at textures or at whether
    // they are enabled.
    static bool IsShown(const engine::Ref<ActorRender>& actor) {
        for (const auto& renderer : actor->GetRenderers())
            if (renderer->forceRenderingOff || !renderer->DrawnMesh()) return false;
        return true;
    }
    // Builds a tree straight from JSON, without server or pool.
    static engine::Ref<engine::SceneObject> Read(const std::string& json) {
        return engine::ReadTree(nlohmann::json::parse(json), engine::ResolvePackaged, false);
    }

    engine::Ref<QelEngine::TarnRenderPipelineAsset> pipeline;
    engine::Ref<engine::Camera> camera;
};

}  // namespace test
