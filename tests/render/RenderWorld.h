// A running engine core with a pipeline asset, cameras and things to draw; tells what a frame did.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "app/ObjectLayers.h"
#include "assets/RegisterTypes.h"
#include "core/QELEngine.h"
#include "core/RegisterTypes.h"
#include "core/SystemInfos.h"
#include "engine/Graphics.h"
#include "render/RegisterTypes.h"
#include "render/TarnRenderPipelineAsset.h"
#include "root/Connections.h"
#include "support/TestEngine.h"

namespace test {

// Builds on the test engine a world that can draw: a pipeline asset in force and helpers that add
// cameras, lights and objects to the scene. A test sets up its scene, calls Frame and compares the
// lines returned, which name objects, shaders and passes.
class RenderWorld : public TestEngine {
public:
    using Lines = std::vector<std::string>;

    RenderWorld() : graphics(*engine.graphics) {
        // The types are registered before the first asset is made, and the asset is in force
        // before the engine is told that a scene has loaded.
        core::RegisterTypes(engine.types);
        assets::RegisterTypes(engine.types);
        render::RegisterTypes(engine.types);
        root::ConnectAreas();
        // A static flag, set here so that each world starts as a desktop one whatever ran before.
        QelEngine::SystemInfos::s_IsMobileDevice = false;
        engine.layers = app::ObjectLayers();
        asset = MakeAsset("pipeline");
        graphics.SetPipelineAsset(asset);
        QelEngine::QELEngine::OnFirstSceneLoaded();
    }

    static engine::Ref<engine::Shader> Shader(const std::string& name, int32_t queue, const Lines& tags) {
        auto shader = engine::CreateAsset<engine::Shader>(name);
        shader->keep = true;
        shader->renderQueue = queue;
        // Each tag becomes a pass that also has the tag as its name, so a trace line such as
        // "HutShader:Forward" tells which pass was used.
        for (const std::string& tag : tags)
            shader->passes.push_back({tag, tag, engine::Shader::PropertyToID(tag)});
        return shader;
    }
    // One pass, and three more for the effects that ask for them.
    static engine::Ref<engine::Shader> Screen(const std::string& name) {
        return Shader(name, 2000, {"Screen", "Second", "Third", "Fourth"});
    }

    static engine::Ref<QelEngine::TarnRenderPipelineAsset> MakeAsset(const std::string& name) {
        using namespace QelEngine;
        auto made = engine::CreateAsset<TarnRenderPipelineAsset>(name);
        made->keep = true;
        // Each asset gets resources and settings of its own, so a test can change one quality
        // level without touching another.
        made->builtinResources = engine::CreateAsset<PipelineResources>("resources");
        auto& shaders = made->builtinResources->builtinShaders;
        shaders.blit = Screen("Blit");
        shaders.finalBlit = Screen("FinalBlit");
        made->builtinResources->postShaders.bloom = Screen("Bloom");
        made->builtinResources->postShaders.uber = Screen("Uber");
        made->builtinResources->featureMaterials.blur = engine::Material::Create(Screen("Blur"));
        made->optimizeSetting = engine::CreateAsset<PipelineOptimizeSetting>("optimize");
        made->modulesSetting = engine::CreateAsset<ModulesSetting>("modules");
        made->cullingSetting = engine::CreateAsset<CullingSetting>("culling");
        return made;
    }

    engine::Ref<engine::Camera> Camera(const std::string& tag, float depth,
                                       engine::CameraClear clear = engine::CameraClear::SolidColor) {
        // An empty tag still gives the object a name, but the tag itself stays empty, so the
        // camera is neither the main one nor the UI one.
        auto object = engine::SceneObject::Create(tag.empty() ? "Camera" : tag);
        object->tag = tag;
        auto camera = object->AddComponent<engine::Camera>();
        // Cameras with a lower depth draw first: the tests have the main camera at 0 and the UI
        // camera at 1.
        camera->depth = depth;
        camera->clearFlags = clear;
        return camera;
    }

    engine::Ref<engine::Renderer> Thing(const std::string& name, engine::Vector3 at, int32_t queue = 2000,
                                        const Lines& tags = {"Forward", "ShadowCaster"}) {
        auto object = engine::SceneObject::Create(name);
        object->Transform().SetPlace(at);
        auto mesh = engine::CreateAsset<engine::Mesh>(name);
        mesh->SetBounds({{}, {0.5f, 0.5f, 0.5f}});
        object->AddComponent<engine::MeshFilter>()->SetSharedMesh(mesh);
        auto renderer = object->AddComponent<engine::MeshRenderer>();
        // Mesh, shader and material are made for this object alone and named after it. Lines in
        // the trace can thus be told apart, and a texture set on one material does not show on
        // another object.
        renderer->SetSharedMaterial(engine::Material::Create(Shader(name + "Shader", queue, tags)));
        // The bit with value 2 is left out on purpose: tests of water reflections add it to the
        // objects they want mirrored.
        renderer->renderingLayerMask = 1 | 4;
        return renderer;
    }

    engine::Ref<engine::Light> Light(engine::LightType type, engine::Vector3 at = {}) {
        auto object = engine::SceneObject::Create("Light");
        object->Transform().SetPlace(at);
        auto light = object->AddComponent<engine::Light>();
        light->type = type;
        return light;
    }

    // One frame's trace: those lines that begin with one of the words.
    Lines Frame(const Lines& words = {""}) {
        // Tracing is on for this one step only, so frames run by calling Step directly leave no
        // lines of their own.
        graphics.tracing = true;
        Step();
        graphics.tracing = false;
        Lines kept;
        // Lines keep the order of the frame, whatever the order of the words. The default empty
        // word begins any line and so keeps them all; "draw: Hut" also keeps mirrored draws, which
        // differ only at their end.
        for (const std::string& line : graphics.trace)
            for (const std::string& word : words)
                if (line.starts_with(word)) {
                    kept.push_back(line);
                    // A line that begins with two of the words is kept once.
                    break;
                }
        return kept;
    }

    // Refers to the graphics of the base class's engine, which exists before this member is bound.
    engine::Graphics& graphics;
    engine::Ref<QelEngine::TarnRenderPipelineAsset> asset;
};

}  // namespace test
