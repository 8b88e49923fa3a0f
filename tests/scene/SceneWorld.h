// The whole client with scenes on its update server.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <list>
#include <map>
#include <set>

#include "base/Format.h"
#include "content/ArchiveWriter.h"
#include "content/SceneData.h"
#include "scene/RSceneLoads.h"
#include "support/AuthoredArchive.h"
#include "support/TestClient.h"

namespace test {

// Tests describe their scenes with AddScene, call Start once, then load scenes with Load or
// LoadNow and look at Root, the server's files or the log. AddScene and the private Add functions
// depend on each other by name: each archive, asset and material number a scene mentions has to be
// among those that AddShared and AddMeshs publish.
class SceneWorld : public testing::Test {
protected:
    static constexpr uint32_t Urgent = 0x8000;  // of a renderer's layers
    // AddScene deals these numbers out in turn and AddShared creates as many materials. A higher
    // count also needs more numbered names in the texture set of AddShared.
    static constexpr int MaterialCount = 3;     // 1, 2, 3

    SceneWorld() {
        // The scenes are read when the server calls this, not when they are added, which is why a
        // test may still change what AddScene returned.
        client.server.addContent = [this](content::Release& release) { AddContent(release); };
        client.server.firstArchives = {"misc/bundle", "misc/material", "shaders"};
    }
    ~SceneWorld() override {
        // An exception that the client merely logged fails the test too, even if all its own
        // checks passed.
        EXPECT_FALSE(client.Logged("[exception]"));
        client.server.Release();
    }

    // A sound one, to be changed until the client starts: things in a row of one every 10 m, seen from 70 m,
    // an effect, a light, a minimap and what else belongs to a scene. Its name ends in "_main".
    content::Scene& AddScene(const std::string& name, int thingCount) {
        content::Scene scene{.name = name,
                             .shadowLightAngles = {30, 60, 90},
                             .skyboxMesh = "scenes/sky/dome",
                             .skyboxTexture = "scenes/env_textures/sky",
                             .skyboxTextureSmall = "scenes/env_textures_lod1/sky",
                             .lightmaps = {{"scenes/env_textures/light", "scenes/env_textures_lod1/light"}}};
        // Thing 7 stands at x = 70 with link 17, mesh 7 of size 1, material 2, layers 1 and a
        // collider. Thing 22 has mesh 7 again and also size 1, because 15 is a multiple of 3.
        // Another modulus could give one mesh number two sizes.
        for (int i = 0; i < thingCount; ++i)
            scene.renderers.push_back({.node = {.position = {10.0f * float(i), 0, 0}, .link = 10 + i},
                                       .distance = 0,
                                       .meshSize = i % 3,
                                       .mesh = i % 15,  // its size is always the same
                                       .material = 1 + i % MaterialCount,
                                       .lightmap = 0,
                                       .renderingLayers = i % 3 == 2 ? Urgent : 1,
                                       .collider = i % 4 == 3});
        scene.effects = {{.node = {}, .distance = 0, .archive = "effects", .asset = "fire"}};
        // The rotation is a quarter turn: 0.70710678 is both the sine and the cosine of 45
        // degrees, half the angle, as quaternions want it.
        scene.cameras = {{.node = {.position = {10, 50, 20}, .rotation = {0.70710678f, 0, 0, 0.70710678f}},
                          .orthographic = true,
                          .orthographicSize = 100,
                          .minimap = true,
                          .minimapWidth = 512,
                          .minimapHeight = 512}};
        scene.lights = {{.node = {}}};
        scene.reflectionProbes = {{.node = {}, .cubemap = "scenes/env_textures/cube"}};
        scene.empties = {{.link = 1}};
        // The gate is the empty object with link 1, the first thing is renderer 0 with link 10.
        // With a thingCount of 0 the second link has no renderer to point to.
        scene.links = {{"gate", 1}, {"first thing", 10}};
        return scenes.emplace_back(std::move(scene));
    }
    void Start() {
        client.server.Publish();
        client.StepUntilPlaying();
        // The calls made while starting are dropped, so a test that looks at the server's calls
        // sees just those that its own loads cause.
        client.server.ForgetCalls();
    }

    // Its end stands in `ended`: the scene's name, with " failed" if it did.
    void Load(const std::string& name) {
        // The name is captured by value because the callback may run frames later, when the
        // caller's string is gone.
        QelEngine::WebGL::RSceneLoads::LoadScene(name, Callback_bool([this, name](bool success) {
                                                     ended.push_back(name + (success ? "" : " failed"));
                                                 }));
    }
    // The condition is tested before each step, so one that already holds costs no frame. It is
    // asked once more for the result and should therefore have no side effects.
    bool Soon(const std::function<bool()>& holds, int frames = 300) {
        for (int i = 0; i < frames && !holds(); ++i) client.Step();
        return holds();
    }
    bool LoadNow(const std::string& name) {
        // Counted before Load, so that a load which ends within the call is noticed as well. The
        // first load to end decides: if that is another scene, or this one with " failed" behind
        // its name, the result is false.
        const size_t before = ended.size();
        Load(name);
        return Soon([&] { return ended.size() > before; }) && ended.back() == name;
    }
    // The object that all of the scene stand under.
    engine::Ref<engine::SceneObject> Root() const {
        for (const auto& root : client.engine.Roots())
            if (root->Name().starts_with("Main")) return root;
        return nullptr;
    }
    std::string PathOf(const std::string& file) const {
        // Published names carry a suffix after an underscore. Looking for a slash from the end of
        // the given name onwards skips files in folders that merely begin like it: "scenes/sky"
        // finds "scenes/sky_x" but not "scenes/sky_x/y".
        for (const auto& [path, bytes] : client.server.files)
            if (path.starts_with(file + "_") && path.find('/', file.size()) == path.npos)
                return "/game/" + path;
        ADD_FAILURE() << "no file of " << file;
        return {};
    }
    HttpReply Reply(const std::string& file) const {
        // Cuts off the 6 characters of "/game/" that PathOf put in front. For an unknown file
        // PathOf returns an empty string, and substr then throws std::out_of_range.
        const content::Bytes& bytes = client.server.files.at(PathOf(file).substr(6));
        return {.body = {bytes.begin(), bytes.end()}};
    }

    TestClient client{""};
    // A list, because AddScene hands out references that must stay valid when further scenes are
    // added.
    std::list<content::Scene> scenes;
    std::vector<std::string> ended;

private:
    static void AddArchive(content::Release& release, const std::string& name,
                           const std::set<std::string>& assets, const std::string& json) {
        std::vector<Authored> all;
        for (const std::string& asset : assets) all.push_back({asset, json});
        AddAuthoredArchive(release, name, all);
    }
    static void AddShared(content::Release& release) {
        const std::string texture = R"({"type":"Engine.Texture","width":64,"height":64})";
        const std::set<std::string> textures{"light", "sky", "cube", "1", "2", "3"};
        AddArchive(release, "scenes/env_textures", textures, texture);
        AddArchive(release, "scenes/env_textures_lod1", textures, texture);
        AddArchive(release, "scenes/sky", {"dome"}, R"({"type":"Engine.Mesh"})");
        AddArchive(release, "effects", {"fire"}, R"({"name":"fire"})");
        AddArchive(release, "misc/material", {"skybox.mat"}, R"({"type":"Engine.Material"})");
        // Built by hand because its two assets differ, while AddArchive gives the same JSON to all
        // assets of an archive.
        content::ArchiveWriter shaders("shaders");
        shaders.AddAuthored("lit", R"({"type":"Engine.Shader"})")
            .AddAuthored("lit.mat",
                         R"({"type":"Engine.Material","shader":{"archive":"shaders","asset":"lit"}})");
        release.AddArchive("shaders", shaders.Write());
        auto& materials = release.configuration.materials;
        materials.AddShader("Lit", {});
        for (int i = 1; i <= MaterialCount; ++i)
            materials.Add({.shader = "Lit",
                           .keywords = {},
                           .properties = {},
                           .textures = {{"_Main", base::Format("scenes/env_textures/{0}", i),
                                         base::Format("scenes/env_textures_lod1/{0}", i)}}});
    }
    static void AddMeshs(content::Release& release, const content::Scene& scene) {
        const std::string folder =
            base::Format("scenes/map/{0}/scenemeshs/", base::ReplaceAll(scene.name, "_main"));
        std::map<std::string, std::set<std::string>> archives;
        for (const auto& renderer : scene.renderers) {
            // Thing 0 puts "0_0.asset" into the archive "base", thing 8 puts "2_8.asset" into
            // "high", and thing 7 gets an archive "1_7" of its own. Things that share a mesh add
            // it once, since the names are kept in a set.
            const std::string key = base::Format("{0}_{1}", renderer.meshSize, renderer.mesh);
            archives[renderer.meshSize == 0   ? "base"
                     : renderer.meshSize == 2 ? "high"
                                              : key]
                .insert(key + ".asset");
        }
        for (const auto& [name, meshs] : archives)
            AddArchive(release, folder + name, meshs,
                       R"({"type":"Engine.Mesh","vertexCount":100,"attributeCount":3,"indexCounts":[300]})");
    }
    void AddContent(content::Release& release) const {
        AddShared(release);
        for (const content::Scene& scene : scenes) {
            AddMeshs(release, scene);
            release.AddScene(scene);
        }
    }
};

}  // namespace test
