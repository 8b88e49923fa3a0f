/*
 * These tests fill a setting by hand and check what WebGLBaseRes makes of its name lists: which
 * archives and assets may be unloaded, which templates stay, and what is loaded ahead for a new
 * player. The lists are static state, so each test ends with Dispose.
 */
#include "assets/WebGLBaseRes.h"

#include <gtest/gtest.h>

#include "support/TestEngine.h"

using namespace QelEngine::WebGL;

TEST(BaseRes, NamesDecideWhatStays) {
    test::TestEngine world;
    WebGLBaseResSetting setting;
    setting.cacheAbNames = {"always"};
    setting.unloadInMemWarmNames = {"archive", "both"};
    setting.notUnloadNames = {"asset", "both"};
    // The repeated name checks that duplicates in the list do no harm.
    setting.notDestoryTemplateAndAttach = {"hero", "hero"};
    WebGLBaseRes::Initialize(setting);

    EXPECT_TRUE(WebGLBaseRes::IsHoldCacheAb("always"));
    EXPECT_FALSE(WebGLBaseRes::IsHoldCacheAb("archive"));
    using enum AssetUnloadPolicy;
    EXPECT_EQ(WebGLBaseRes::GetAssetUnloadPolicy("archive", "asset"), UnloadInMemWarm);
    EXPECT_EQ(WebGLBaseRes::GetAssetUnloadPolicy("other", "asset"), NotUnload);
    // "both" is in two lists, and UnloadInMemWarm wins over NotUnload. That list is also compared
    // with archive names, as the first case shows.
    EXPECT_EQ(WebGLBaseRes::GetAssetUnloadPolicy("other", "both"), UnloadInMemWarm);
    EXPECT_EQ(WebGLBaseRes::GetAssetUnloadPolicy("other", "other"), Normal);

    auto destroyPolicy = [] { return WebGLBaseRes::GetGoDestroyPolicy("models", "hero"); };
    EXPECT_EQ(destroyPolicy(), GoDestroyPolicy::Normal);  // until it is loaded
    // The name in the list is not enough; the policy changes when the loaded object is handed
    // over.
    WebGLBaseRes::TryChangeDestroyPolicy("hero", engine::SceneObject::Create("hero"));
    EXPECT_EQ(destroyPolicy(), GoDestroyPolicy::NotDestroy);
    WebGLBaseRes::Dispose();
    EXPECT_EQ(destroyPolicy(), GoDestroyPolicy::Normal);
}

TEST(BaseRes, NewPlayersAssetsAreChosenOnce) {
    test::TestEngine world;
    WebGLBaseResSetting setting;
    // An entry of two parts counts for everybody, and one of three begins with the pair it is
    // meant for. "x_0" cannot be read and is reported, and "alone" has too few parts and is left
    // out.
    setting.enterBornScenePreloadAsset = {"scene,tree", "1_0,cg,hero", "x_0,cg,hero", "alone",
                                          "2_0,cg,other"};
    WebGLBaseRes::Initialize(setting);
    WebGLBaseRes::TryAddBornScenePreloadAsset(1, 0);
    // The first choice, 1 and 0, has already picked cg/hero. The second call must not add
    // cg/other.
    WebGLBaseRes::TryAddBornScenePreloadAsset(2, 0);
    std::string chosen;
    for (const auto& item : WebGLBaseRes::GetEnterScenePreloadAssets())
        chosen += item.bundleName + "/" + item.assetName + " ";
    EXPECT_EQ(chosen, "scene/tree cg/hero ");
    EXPECT_TRUE(world.Logged("x_0,cg,hero"));
    WebGLBaseRes::Dispose();
}
