/*
 * Tests numbers that are drawn as rows of letters in one mesh. Showing a number fills the next row
 * and starts over after the last one; the mesh is then read back as a line of signs for each row.
 * The fixture makes a controller with three rows of ten letters and a font that has digits only.
 * One controller at a time is the shared instance, and the tests also follow what happens when it
 * is doubled or replaced.
 */
#include "widgets/text/DamageText.h"

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "engine/AuthoredData.h"
#include "support/TestEngine.h"

using engine::Ref;

namespace {

class DamageTexts : public testing::Test {
protected:
    DamageTexts() {
        world.engine.types.Add<DamageTextControllerUV>();
        controller = Make();
        world.Step();
        // Digits, 20 wide and 30 high.
        nlohmann::json data{{"type", "Engine.Font"}};
        for (int digit = '0'; digit <= '9'; ++digit)
            data["characters"].push_back({{"index", digit}, {"maxX", 20}, {"minY", -30}});
        font = engine::Cast<engine::Font>(engine::ReadAsset(data, engine::ResolvePackaged));
    }
    static Ref<DamageTextControllerUV> Make(int32_t maxFontCount = 3) {
        auto tree = nlohmann::json::parse(R"({"name": "o", "components": [{"type": "Engine.MeshRenderer"},
            {"type": "DamageTextControllerUV", "oneFontSize": 10,
             "listFightText": [{"assetName": "hit"}, {"assetName": "odd", "animationDataId": -1}],
             "listAnimationData": [{"lifeTime": 2}]}]})");
        tree["components"][1]["maxFontCount"] = maxFontCount;
        return engine::Instantiate(engine::ReadTree(tree, engine::ResolvePackaged, true))
            ->Get<DamageTextControllerUV>();
    }
    void Show(const std::string& value) {
        // The offset is added to the place, so uv2 becomes {10 + 1, 20 + 1}, and the 100 of
        // `move1` reaches the y of the tangents.
        const AnimationData animation{.lifeTime = 2, .baseOffset = {1, 1, 0}, .move1 = {0, 100, 1}};
        controller->ShowMeshDamage(font, value, animation, {10, 20, 0});
    }
    // A sign for each letter of a row: one that is seen, a hidden one, or none.
    std::string Row(size_t row) {
        std::string signs;
        const engine::Mesh& mesh = *controller->FontMesh();
        // A row is 10 letters of 4 vertices, and the first vertex speaks for its letter. A z of 0
        // means that nothing was set there; a uv of -1 hides a letter that still takes up its
        // place.
        for (size_t vertex = row * 40; vertex < row * 40 + 40; vertex += 4)
            signs += mesh.vertices[vertex].z == 0 ? ' ' : mesh.uv[vertex].x == -1 ? '.' : '#';
        return signs;
    }

    const std::string empty = std::string(10, ' ');
    test::TestEngine world;
    Ref<engine::Font> font;
    Ref<DamageTextControllerUV> controller;
};

TEST_F(DamageTexts, ThereIsRoomForSoManyOnly) {
    // The old controller goes first, as two at a time are reported. INT32_MAX rows of 40 vertices
    // would overflow 32 bits, so the number has to be capped; the bound below allows fewer than
    // 25,000 rows.
    engine::DestroyImmediate(&controller->Owner());
    controller = Make(INT32_MAX);
    world.Step();
    EXPECT_LT(controller->FontMesh()->vertices.size(), 1'000'000u);
}

TEST_F(DamageTexts, EachNumberTakesTheNextRow) {
    // A number starts at (10 - length) / 2, cut to a whole one: 3 for "123" and for "1234", 0 for
    // nine digits. "x" is not in the font and leaves a hidden letter. Of eleven digits the first
    // ten places are filled.
    const std::pair<const char*, const char*> cases[] = {{"123", "...###...."},
                                                         {"1234", "...####..."},
                                                         {"123456789", "#########."},
                                                         {"1x3", "...#.#...."},
                                                         {"12345678901", "##########"}};
    for (size_t i = 0; i < std::size(cases); ++i) {
        controller->ResetMesh();
        Show(cases[i].first);
        // ResetMesh empties the rows but does not start the count again: the fifth number, with i
        // = 4, stands in row 1.
        for (size_t row = 0; row < 3; ++row) EXPECT_EQ(Row(row), row == i % 3 ? cases[i].second : empty);
    }
    EXPECT_EQ(world.CountLogged("单个伤害超过网格数量，OneFontSize=10 value=11"), 1);

    const engine::Mesh& mesh = *controller->FontMesh();
    const size_t first = 10 * 4;  // of the last one
    // Ten digits of 20 make 200, so the first begins at -100 and ends at -80. A height of 30
    // around 0 gives -15 and 15.
    EXPECT_EQ(mesh.vertices[first], (engine::Vector3{-100, -15, 2}));
    EXPECT_EQ(mesh.vertices[first + 2], (engine::Vector3{-80, 15, 2}));
    EXPECT_EQ(mesh.uv2[first], (engine::Vector2{11, 21}));
    EXPECT_EQ(mesh.tangents[first].y, 100);
}

TEST_F(DamageTexts, WhatIsMissingIsTold) {
    controller->ShowDamage("none", "1", false, {});
    controller->ShowDamage("odd", "1", false, {});
    controller->ShowDamage("hit", "1", true, {});
    EXPECT_TRUE(world.Logged("FightTextAsset is null or not have name none"));
    EXPECT_TRUE(world.Logged("AnimationDatas out of range assetName(odd) isBreak(False)"));
    EXPECT_TRUE(world.Logged("AnimationDatas out of range assetName(hit) isBreak(True)"));
}

TEST_F(DamageTexts, NumbersGoOnWhenTheScreenOrTheSceneIsReplaced) {
    auto second = Make();
    world.Step();
    EXPECT_TRUE(world.Logged("Multiple create DamageTextControllerUV"));
    engine::DestroyImmediate(&second->Owner());
    EXPECT_EQ(DamageTextControllerUV::GetInstance(), controller);

    // Destroy waits for the end of the frame, unlike DestroyImmediate, so the old controller and
    // the new one overlap. The new one must still end up as the instance.
    engine::Destroy(&controller->Owner());
    controller = Make();
    world.Steps(2);
    EXPECT_EQ(DamageTextControllerUV::GetInstance(), controller);
    Show("1");
    EXPECT_NE(Row(0), empty);
    world.engine.time.sceneStart = world.engine.time.scaled;  // as with another scene
    world.Step();
    EXPECT_EQ(Row(0), empty);
}

}  // namespace
