/*
 * Blends the volumes of a scene into one stack and checks the effect values that come out.
 * Components are written as JSON, read through ReadAsset into a profile and given to a volume on a
 * new scene object; Blended then updates the shared manager and reads the Bloom from its stack.
 * Each check of a blend updates anew, so changes made to a volume in between are taken in. The
 * last two tests leave the manager aside: one writes a profile out and reads it back, the other
 * asks single effects whether they are active.
 */
#include "render/PostVolumes.h"

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "engine/AuthoredData.h"
#include "engine/Engine.h"
#include "render/RegisterTypes.h"
#include "support/TestEngine.h"

using namespace engine;
using namespace QelEngine;

namespace {

class PostVolumes : public testing::Test {
protected:
    PostVolumes() { render::RegisterTypes(world.engine.types); }

    static Ref<VolumeProfile> Profile(const char* components) {
        auto data = nlohmann::json{{"type", "Engine.VolumeProfile"}};
        data["components"] = nlohmann::json::parse(components);
        return Cast<VolumeProfile>(ReadAsset(data, ResolvePackaged));
    }
    static Ref<Volume> Put(const char* components, int32_t layer = 0) {
        auto volume = SceneObject::Create("volume")->AddComponent<Volume>();
        volume->Owner().layer = layer;
        volume->profile = Profile(components);
        return volume;
    }
    // The mask has one bit for each layer: 1 takes layer 0, where Put places volumes unless told
    // otherwise, and 2 takes layer 1. The result is null while no volume is enabled.
    Ref<Bloom> Blended(int32_t layerMask = 1) {
        VolumeManager::Instance().Update(layerMask);
        return VolumeManager::Instance().stack.Get<Bloom>();
    }
    test::TestEngine world;
};

constexpr const char* Strong = R"([{"type": "QelEngine.Bloom",
    "intensity": {"value": 4, "overrideState": true}, "scatter": {"value": 7, "overrideState": true},
    "threshold": {"value": 0.2}}])";

TEST_F(PostVolumes, BlendWhatIsOverriddenByWeightOverTheDefaults) {
    EXPECT_FALSE(Blended());
    auto volume = Put(Strong);
    EXPECT_EQ(Blended()->intensity.value, 4);
    EXPECT_EQ(Blended()->scatter.value, 1);  // within its limits
    EXPECT_EQ(Blended()->threshold.value, 0.9f);
    volume->weight = 0.25f;
    // A quarter of the way from the default 0 to 4 gives 1.
    EXPECT_EQ(Blended()->intensity.value, 1);
    auto other = Put(R"([{"type": "QelEngine.Bloom", "intensity": {"value": 3, "overrideState": true}}])");
    other->weight = 0.5f;
    // Volumes are blended one after another: the first goes from 0 to 1, the second half way from
    // 1 to 3, which is 2. The other order would give 2.125.
    EXPECT_EQ(Blended()->intensity.value, 2);
    EXPECT_EQ(Blended(2)->intensity.value, 0);  // another layer
}

TEST_F(PostVolumes, WhatIsSwitchedOffLeavesTheDefaults) {
    auto volume = Put(Strong);
    EXPECT_TRUE(Blended()->IsActive());
    volume->profile->Get<Bloom>()->active = false;
    EXPECT_FALSE(Blended()->IsActive());
    volume->profile->Get<Bloom>()->active = true;
    volume->SetEnabled(false);
    EXPECT_FALSE(Blended());
    volume->SetEnabled(true);
    EXPECT_TRUE(Blended()->IsActive());
    volume->profile = nullptr;
    // An enabled volume without a profile still leaves a Bloom with default values in the stack; a
    // disabled or destroyed one leaves none.
    EXPECT_FALSE(Blended()->IsActive());
    DestroyImmediate(&volume->Owner());
    EXPECT_FALSE(Blended());
}

TEST_F(PostVolumes, ProfilesKeepTheirComponentsWhenWritten) {
    auto profile = Profile(Strong);
    auto copy = Cast<VolumeProfile>(ReadAsset(WriteAsset(*profile), ResolvePackaged));
    ASSERT_TRUE(copy->Get<Bloom>());
    EXPECT_EQ(copy->Get<Bloom>()->intensity.value, 4);
    EXPECT_FALSE(copy->Get<Distortion>());
    // Unloading must spare the components of a profile that is still in use.
    world.engine.UnloadUnusedAssets();
    world.Step();
    EXPECT_TRUE(copy->Get<Bloom>());
}

TEST_F(PostVolumes, KnowWhenTheyHaveAnEffect) {
    ColorLookup lookup;
    lookup.texture.value = CreateAsset<Texture>();
    lookup.texture.value->height = 16;
    EXPECT_FALSE(lookup.IsActive());
    lookup.texture.value->height = 32;
    EXPECT_TRUE(lookup.IsActive());
    lookup.contribution.value = 0;
    EXPECT_FALSE(lookup.IsActive());
    Distortion distortion;
    distortion.mode.value = DistortionMode::Wave;
    EXPECT_TRUE(distortion.IsActive());
    distortion.waveStrength.value = 0;
    EXPECT_FALSE(distortion.IsActive());
    ColorAdjustments adjustments;
    adjustments.colorFilter.value = {1, 0, 0, 1};
    EXPECT_FALSE(adjustments.IsActive());
}

}  // namespace
