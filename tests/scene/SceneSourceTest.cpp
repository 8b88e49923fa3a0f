/*
 * Reads a scene written by hand as JSON, in which letters of a map stand for ground cells and
 * things, and checks the numbers, archives and links made of it. The second test alters one detail
 * of the same source at a time and expects reading to throw.
 */
#include "content/SceneSource.h"

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

using nlohmann::json;

static const json Source = json::parse(R"({
    "id": 3,
    "map": {"cellSize": 2, "letters": {".": {"cell": 1}, "T": {"cell": 0, "thing": "tree"}}, "rows": ["..", ".T"]},
    "meshes": {"base": {"tree": {}}, "own": {"inn": {}}},
    "things": {"tree": {"mesh": "tree", "material": "wood", "distance": 4}},
    "renderers": [{"mesh": "inn", "material": "wood", "link": "inn"}],
    "empties": [{"parent": "inn"}],
    "sky": {"mesh": "a", "texture": "b", "small": "c"}
})");

static content::SceneSource Read(const json& source) { return {"wood_main", source, {{"wood", 9}}}; }

TEST(SceneSource, LettersStandForCellsAndThings) {
    const auto source = Read(Source);
    EXPECT_EQ(source.grid.cells, (content::Bytes{1, 1, 1, 0}));
    ASSERT_EQ(source.scene.renderers.size(), 2u);
    const auto& tree = source.scene.renderers[1];
    // The T is in column 1 of row 1, and things stand in the middle of their cell: (1 + 0.5) * 2 =
    // 3 on both axes.
    EXPECT_EQ(tree.node.position, (content::Float3{3, 0, 3}));
    EXPECT_EQ(std::tuple(tree.meshSize, tree.mesh, tree.material, tree.distance), std::tuple(0, 0, 9, 4));
    EXPECT_EQ(source.meshes.at(1).archive, "scenes/map/wood/scenemeshs/1_1");
    EXPECT_EQ(source.scene.empties.at(0).parent, source.scene.links.at(0).link);
}

TEST(SceneSource, SlipsOfTheAuthorAreErrors) {
    // Merging a patch replaces arrays whole but keeps the other keys of an object, so a new "rows"
    // still has the letters and cell size of Source.
    for (const char* patch : {R"({"rendrers": []})",
                              R"({"renderers": [{"mesh": "inn", "material": "wood", "postion": [1, 2, 3]}]})",
                              R"({"renderers": [{"mesh": "hut", "material": "wood"}]})",
                              R"({"map": {"rows": ["..", "."]}})", R"({"map": {"rows": ["?"]}})"}) {
        json source = Source;
        source.merge_patch(json::parse(patch));
        EXPECT_ANY_THROW(Read(source)) << patch;
    }
}
