/*
 * Reads two settings assets from JSON text and checks that the static Instance of their class is
 * the loaded asset until ClearInstance is called, after which the handle kept by the test is false
 * too. Loading is enough to publish an asset: the quality config also hands its pipeline to the
 * graphics without a further call.
 */
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "engine/AuthoredData.h"
#include "render/OptimizeShaderKeywordAsset.h"
#include "render/QualityConfig.h"
#include "render/RegisterTypes.h"
#include "support/TestEngine.h"

using Kestrel::QualityConfig;

namespace {

TEST(SettingsAssets, LastLoadedOneServesUntilItIsCleared) {
    test::TestEngine world;
    render::RegisterTypes(world.engine.types);
    auto pipeline = engine::CreateAsset<QelEngine::TarnRenderPipelineAsset>("pipeline");
    // The resolver ignores what it is asked for and returns the one pipeline, whatever name the
    // text gives.
    auto load = [&](const char* text) {
        return engine::ReadAsset(nlohmann::json::parse(text), [&](auto&, auto&) { return pipeline; });
    };

    auto keywords = load(R"({"type": "OptimizeShaderKeywordAsset", "name": "k",
                             "keywords": [{"mask": 4, "key": "Dissolve"}]})");
    EXPECT_EQ(OptimizeShaderKeywordAsset::Instance, keywords);
    EXPECT_EQ(OptimizeShaderKeywordAsset::Instance->key2IndexMap["Dissolve"], 4);
    EXPECT_EQ(OptimizeShaderKeywordAsset::Instance->index2Keymap[4], "Dissolve");
    OptimizeShaderKeywordAsset::ClearInstance();
    EXPECT_FALSE(keywords);
    // Clearing again, with no instance left, must do no harm.
    OptimizeShaderKeywordAsset::ClearInstance();

    auto quality = load(R"({"type": "Kestrel.QualityConfig", "name": "q",
                            "levels": [{"name": "low", "androidWebRenderPipeline": {"asset": "pipeline"}}]})");
    EXPECT_EQ(QualityConfig::Instance, quality);
    EXPECT_EQ(world.engine.graphics->PipelineAsset(), pipeline);
    QualityConfig::ClearInstance();
    EXPECT_FALSE(quality);
}

}  // namespace
