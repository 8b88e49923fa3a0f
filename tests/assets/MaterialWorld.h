// The asset pools with materials: two of them on one shader, each with two pictures.
#pragma once

#include <nlohmann/json.hpp>

#include "assets/AssetWorld.h"
#include "assets/MaterialDatas.h"
#include "assets/MaterialPools.h"
#include "assets/RegisterTypes.h"
#include "core/SystemInfos.h"
#include "engine/AuthoredData.h"

namespace test {

class MaterialWorld : public AssetWorld {
protected:
    using Property = content::MaterialProperty;
    using Material = MaterialDatas::Material;

    MaterialWorld() {
        assets::RegisterTypes(world.engine.types);
        // A static flag that outlives the fixture, so the destructor has to set it back for tests
        // that run later.
        QelEngine::SystemInfos::s_isAssetBundle = true;
        MaterialPools::Initialize();
        AddMany("pictures", "Engine.Texture", 3);
        AddMany("small", "Engine.Texture", 3);
        auto& materials = release.configuration.materials;
        // The default of _Glow is 1. Steel overrides it with 7, which lets tests tell a reset
        // material from a used one.
        materials.AddShader("Fx/Lit", {{"_Glow", Property::Type::Float, {1}}});
        steel =
            materials.Add({.shader = "Fx/Lit",
                           .renderQueue = 2450,
                           .keywords = {"FOG", "", "LIT"},
                           .properties = {{"_Glow", Property::Type::Float, {7}},
                                          {"_Tint", Property::Type::Color, {1, 2, 3, 4}},
                                          {"_Main", Property::Type::ScaleOffset, {2, 2, 0, 1}}},
                           .textures = {{"_Main", "pictures/0", "small/0"}, {"_Bump", "pictures/1", ""}}});
        // Shares pictures/0 with steel but has pictures/2 to itself, so the state of picture 2
        // shows whether glass was asked for.
        glass = materials.Add({.shader = "Fx/Lit",
                               .keywords = {},
                               .properties = {},
                               .textures = {{"_Main", "pictures/0", ""}, {"_Bump", "pictures/2", ""}}});
        plain = materials.Add({.shader = "Fx/Lit", .keywords = {}, .properties = {}, .textures = {}});
    }
    ~MaterialWorld() override {
        MaterialDatas::OnGameStop();
        MaterialPools::OnGameStop();
        QelEngine::SystemInfos::s_isAssetBundle = false;
    }

    // Hides the base version and calls it first. MaterialDatas comes last because it takes the
    // shader templates from the archive built here; the template for "Fx/Lit" is looked up as
    // "fx_lit.mat".
    void Publish() {
        AssetWorld::Publish();
        content::ArchiveWriter shaders("shaders");
        shaders.AddAuthored("lit", R"({"type":"Engine.Shader"})")
            .AddAuthored("fx_lit.mat",
                         R"({"type":"Engine.Material","shader":{"archive":"shaders","asset":"lit"}})");
        MaterialDatas::Initialize(engine::Archive::Open(shaders.Write()));
    }
    // Assets move first, then the pools that wait for them, then the materials, so a texture that
    // arrives can be passed on within the same frame.
    void Frame() {
        AssetWorld::Frame();
        MaterialPools::Update();
        MaterialDatas::Update();
    }
    // Checks before each frame, so a condition that already holds costs none, and gives up after
    // 30. The condition is evaluated again for the result and must bear repeated calls.
    testing::AssertionResult Soon(const std::function<bool()>& holds) {
        for (int i = 0; i < 30 && !holds(); ++i) Frame();
        return holds() ? testing::AssertionSuccess() : testing::AssertionFailure();
    }

    int32_t Guid(const std::string& guid) { return release.configuration.strings.Id(guid); }

    // An object from a template, with these components.
    engine::Ref<engine::SceneObject> Make(const std::string& components) {
        return engine::ReadTree(
            nlohmann::json::parse(R"({"name":"thing","components":[)" + components + "]}"),
            engine::ResolvePackaged, false);
    }
    // All who took it have given it back.
    template <class Pool>
    void ExpectUnused(const std::string& bundle, const std::string& asset) {
        // Clearing the log keeps an earlier complaint from passing for this one. The release is
        // one too many on purpose: it is reported only if nobody holds the asset. The count stays
        // changed, so a test that needs the asset afterwards has to call TryGet first.
        world.log.clear();
        Pool::Release(bundle, asset);
        EXPECT_TRUE(world.Logged("BigBug!!! " + bundle + " " + asset + "，引用小于0")) << bundle << asset;
    }

    // 0 names no material; the constructor fills in the real ids.
    int32_t steel = 0, glass = 0, plain = 0;
};

}  // namespace test
