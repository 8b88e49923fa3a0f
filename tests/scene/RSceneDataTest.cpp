/*
 * Checks a scene description on its way to bytes and back, with sound input, with one wrong size,
 * and with cut or changed bytes. Valley gives the sample, Write serializes it and loads its
 * strings into StringPool, and RSceneDatas parses the bytes and keeps the result under a name.
 * Positions, colours and texts come back as ids, so the tests resolve them through Float3, Color
 * and Text before comparing.
 */
#include "scene/RSceneData.h"

#include <gtest/gtest.h>

#include "content/SceneData.h"
#include "delivery/StringPool.h"
#include "support/TestEngine.h"

using namespace QelEngine::WebGL;

static content::Scene Valley() {
    content::Scene scene{.name = "valley_main", .lightmaps = {{"a", "b"}, {"c", "d"}}};
    scene.environment.fogEnd = 300;
    scene.environment.sky = {0.5f, 0.6f, 0.7f, 1};
    scene.heightFog = {.enabled = true, .depthRate = 4};
    // The first renderer has link 5; the second names 5 as its parent but has no link of its own,
    // which is the case the negative linkId check below depends on.
    scene.renderers = {{.node = {.layer = 8, .position = {1, 2, 3}, .link = 5}, .mesh = 7, .lightmap = 1},
                       {.node = {.parent = 5}, .renderingLayers = 0xffffffff, .collider = true}};
    scene.effects = {{.node = {}, .distance = 3, .archive = "fx", .asset = "fire"}};
    scene.cameras = {{.node = {}, .depth = 3, .minimap = true, .minimapWidth = 512, .minimapAngle = 90}};
    scene.lights = {{.node = {}, .intensity = 2, .renderingLayers = 6}};
    scene.reflectionProbes = {{.node = {}, .cubemap = "sky", .size = {4, 5, 6}}};
    scene.empties = {{.position = {9, 8, 7}}};
    scene.links = {{"gate", 5}};
    return scene;
}

class RSceneDataTest : public testing::Test {
protected:
    std::string Text(int32_t id) const { return StringPool::GetString(id); }
    content::Bytes Write(const content::Scene& scene) {
        content::Bytes bytes = content::WriteScene(scene, strings);
        // The table can only be written after WriteScene, which is handed it and puts in the
        // strings that the scene's bytes refer to by id.
        const content::Bytes texts = strings.Write();
        StringPool::ReadDataInBuffer(base::ByteReader(texts));
        return bytes;
    }

    test::TestEngine world;
    content::StringTable strings;
};

TEST_F(RSceneDataTest, ReadsWhatWasWritten) {
    const content::Bytes bytes = Write(Valley());
    const RSceneDatas::Data scene = RSceneDatas::CreateSceneData("valley", base::ByteReader(bytes));
    ASSERT_TRUE(scene);
    EXPECT_EQ(scene->sceneName, "valley_main");
    EXPECT_EQ(Text(scene->lightmapGuidStrIdsLod.at(1)), "d");
    EXPECT_EQ(scene->environment.fogEndDistance, 300);
    EXPECT_EQ(scene->Color(scene->environment.ambientSkyColorId), (engine::Color{0.5f, 0.6f, 0.7f, 1}));
    EXPECT_TRUE(scene->heightFog.isEnable);
    EXPECT_EQ(scene->heightFog.depthRate, 4);
    ASSERT_EQ(scene->renderers.size(), 2u);
    const auto& [first, second] = std::tie(scene->renderers[0], scene->renderers[1]);
    EXPECT_EQ(scene->Float3(first.transform.positionId), (engine::Vector3{1, 2, 3}));
    EXPECT_EQ(std::tuple(first.transform.layer, first.transform.linkId, first.meshId, first.lightmapIndex),
              std::tuple(8, 5, 7, 1));
    EXPECT_EQ(std::tuple(second.transform.parentLinkId, second.renderingLayerMask, second.useCollider),
              std::tuple(5, 0xffffffffu, true));
    // The tree would take nodes of one id for one node, and 0 for a parent.
    EXPECT_LT(second.transform.linkId, 0);
    EXPECT_NE(second.transform.linkId, scene->effects.at(0).transform.linkId);
    EXPECT_EQ(Text(scene->effects[0].assetNameStrId), "fire");
    EXPECT_EQ(scene->effects[0].cullingDisType, CullingDisType::Cull90);
    EXPECT_EQ(scene->cameras.at(0).minimapSnapEulerAnglesY, 90);
    EXPECT_EQ(scene->lights.at(0).renderingLayerMask, 6);
    EXPECT_EQ(scene->Float3(scene->reflectionProbes.at(0).sizeId), (engine::Vector3{4, 5, 6}));
    EXPECT_EQ(scene->Float3(scene->emptys.at(0).positionId), (engine::Vector3{9, 8, 7}));
    EXPECT_EQ(std::pair(Text(scene->links.at(0).nameStrId), int(scene->links[0].linkId)),
              std::pair(std::string("gate"), 5));

    // The reader is empty, so the equal result can only come from what is kept under the name;
    // after OnGameStop that name is unknown again.
    EXPECT_EQ(RSceneDatas::CreateSceneData("valley", base::ByteReader({})), scene);
    RSceneDatas::OnGameStop();
    RSceneDatas::Data none;
    EXPECT_FALSE(RSceneDatas::TryGetSceneData("valley", none));
}

TEST_F(RSceneDataTest, ReadsOnWhereOnlyASizeIsWrong) {
    content::Bytes bytes = Write(Valley());
    // The head is taken as 4 bytes followed by 11 entries of 8, an offset and then a size. Entry 4
    // starts at 4 + 32 = 36, so its offset is read at 36 and the first byte of its size is lowered
    // at 40.
    const size_t effects = 8 * 4;  // their entry in the head
    int32_t offset = 0;
    std::memcpy(&offset, &bytes[4 + effects], sizeof offset);
    --bytes[8 + effects];
    // Sections start after the head, at 4 + 88 = 92 plus their offset; 4 more bytes lead to the
    // first effect, and 15 into it lies its culling class.
    bytes[size_t(4 + 8 * 11 + offset + 4 + 15)] = 200;  // no class: seen from anywhere
    const RSceneDatas::Data scene = RSceneDatas::CreateSceneData("valley", base::ByteReader(bytes));
    ASSERT_TRUE(scene);
    EXPECT_GE(scene->effects.at(0).cullingDisType, CullingDisType::CullNone);
    EXPECT_EQ(scene->links.size(), 1u);
    EXPECT_TRUE(world.Logged("UnSerializeEffects，反序列化失败! " + std::to_string(4 + 8 * 11 + offset) +
                             ", 27, 个数：1"));
}

// Every cut and every changed byte is read within bounds; a cut one is no scene.
TEST_F(RSceneDataTest, KeepsNothingOfADamagedDescription) {
    const content::Bytes whole = Write(Valley());
    RSceneDatas::Data scene;
    for (size_t size = 0; size < whole.size(); ++size) {
        const std::span cut(whole.data(), size);
        EXPECT_FALSE(RSceneDatas::CreateSceneData("cut", base::ByteReader(cut))) << size;
    }
    EXPECT_FALSE(RSceneDatas::TryGetSceneData("cut", scene));
    // Whether a changed description still parses isn't checked, since a changed byte may leave it
    // readable. Float3 is called because a damaged positionId must not lead outside the data.
    for (size_t i = 0; i < whole.size(); ++i) {
        content::Bytes changed = whole;
        changed[i] = 0xff;
        RSceneData data;
        data.ReadDataInBuffer(base::ByteReader(changed));
        for (const auto& renderer : data.renderers) data.Float3(renderer.transform.positionId);
    }
}
