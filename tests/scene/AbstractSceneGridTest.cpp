/*
 * Builds grids of cells on a scene object and checks the meshes drawn for them, their cells after
 * resizing and their fit to the colliders below. A minimal grid type stores the cells, while
 * creating, drawing and resizing are left to the base class. Initialize or Resize has to come
 * first, as it makes the cells and the meshes that the other calls change.
 */
#include "scene/AbstractSceneGrid.h"

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "engine/AuthoredData.h"
#include "engine/Collider.h"
#include "engine/Renderer.h"
#include "support/TestEngine.h"

namespace test {

struct Grid final : Kestrel::AbstractSceneGrid {
    TYPED(Grid, Kestrel::AbstractSceneGrid, "Test.Grid")

    const CellList& GetCells() const override { return cells; }
    void SetCells(CellList value) override { cells = std::move(value); }
    Cell CreateCell() override { return std::make_shared<Kestrel::AbstractSceneCell>(); }

    CellList cells;
};

}  // namespace test

namespace {

using engine::SceneObject;
using engine::Vector3;

class SceneGrid : public testing::Test {
protected:
    SceneGrid() {
        world.engine.types.Add<test::Grid>();
        grid = object->AddComponent<test::Grid>();
    }

    // Null when there is no segment of that name, which lets a test ask whether one exists.
    engine::Ref<engine::Mesh> MeshOf(const char* segment) {
        const auto object = grid->GetGridRoot()->FindChild(segment);
        return object ? object->Get<engine::MeshFilter>()->SharedMesh() : nullptr;
    }

    test::TestEngine world;
    engine::Ref<SceneObject> object = SceneObject::Create("grid");
    engine::Ref<test::Grid> grid;
};

TEST_F(SceneGrid, IsDrawnInSegments) {
    // The default of 32 by 32 cells fits in one segment, drawn by two children: one for the cells,
    // one for the outlines.
    grid->Initialize();
    EXPECT_EQ(grid->cells.size(), 32u * 32);
    EXPECT_EQ(grid->GetGridRoot()->Children().size(), 2u);

    // A segment is 64 cells wide, so of 65 the last falls into segment 1-0, with two cells. A cell
    // takes 4 vertices, 6 triangle indices and 8 line indices.
    grid->Resize(65, 2);
    ASSERT_TRUE(MeshOf("GridCell: 1-0"));
    EXPECT_EQ(MeshOf("GridCell: 0-0")->vertexCount, 64 * 2 * 4);
    EXPECT_EQ(MeshOf("GridCell: 1-0")->triangles.size(), 2u * 6);
    EXPECT_EQ(MeshOf("GridOutline: 1-0")->lines.size(), 2u * 8);

    // Cell (64, 1) is the second of its segment and owns the vertices 4 to 7. Colours are held as
    // bytes: 2 is cut to 1, and 0.5 becomes 128 / 255.
    grid->FillGridColor([&](const auto& cell) {
        return cell == grid->GetCell(64, 1) ? engine::Color{2, 0, 0.5f, 1} : engine::Color{0, 0, 0, 0};
    });
    EXPECT_EQ(MeshOf("GridCell: 1-0")->colors[3], (engine::Color{0, 0, 0, 0}));
    EXPECT_EQ(MeshOf("GridCell: 1-0")->colors[4], (engine::Color{1, 0, 128 / 255.f, 1}));

    grid->GetCell(64, 1)->HeightRB = 3;
    grid->UpdateCellHeight(64, 1);
    for (const char* name : {"GridCell: 1-0", "GridOutline: 1-0"})
        EXPECT_EQ(MeshOf(name)->vertices[6], (Vector3{32.5f, 3, 1})) << name;
    EXPECT_EQ(grid->GetCellPositionRB(64, 1), (Vector3{32.5f, 3, 1}));
    // Cells outside the grid are ignored, not an error.
    grid->SetCellColor(65, 0, {});
    grid->UpdateCellHeight(-1, 0);
    EXPECT_FALSE(engine::WriteTree(*object).contains("children"));  // only data is saved
}

TEST_F(SceneGrid, GrowsWithoutMovingWhatIsThere) {
    const auto tree = SceneObject::Create("tree", object);
    tree->Transform().SetPosition({7, 0, 7});
    grid->Resize(3, 2);
    const auto cell = grid->GetCell(1, 1);
    // Two rows are added before the first, so cell (1, 1) would become (3, 2), which the -1 cuts
    // off. The object moves by half of the new rows, to x = -1, while its child stays in place.
    grid->Resize(2, 1, 0, -1);
    EXPECT_EQ(grid->Row(), 5);
    EXPECT_EQ(grid->Column(), 2);
    EXPECT_EQ(object->Transform().Position(), (Vector3{-1, 0, -0.5f}));
    EXPECT_EQ(tree->Transform().Position(), (Vector3{7, 0, 7}));
    EXPECT_EQ(grid->GetCell(3, 2), nullptr);
    grid->Resize(0, 0, 0, 1);
    EXPECT_NE(grid->GetCell(3, 2), cell);  // it was cut off
    // Taking away more rows than there are leaves an empty grid.
    grid->Resize(-9, 0, 0, 0);
    EXPECT_TRUE(grid->cells.empty());
}

TEST_F(SceneGrid, FitsToTheHighestGround) {
    // The box is 1 high, so its top lies at the given height.
    auto addBox = [](const char* name, const engine::Ref<SceneObject>& parent, float height, int32_t layer) {
        const auto box = SceneObject::Create(name, parent);
        box->layer = layer;
        box->Transform().SetPosition({0, height - 0.5f, 0});
        box->AddComponent<engine::BoxCollider>()->size = {2.5f, 1, 100};
        return box;
    };
    // The hill counts, being the highest in layer 8. The cloud is in another layer, and the last
    // box belongs to the grid itself.
    addBox("ground", nullptr, 4, 8);
    addBox("hill", nullptr, 6, 8);
    addBox("cloud", nullptr, 90, 0);
    addBox("own", object, 50, 8);
    grid->baseHeight = 1;
    object->Transform().SetPosition({0.5f, 2, 0});
    grid->CellSize = {1, 1};
    grid->Initialize();
    grid->FitToGround();
    // Heights are relative to the object at 2. Where nothing is hit, baseHeight remains: 1 - 2 =
    // -1.
    EXPECT_EQ(grid->GetCell(0, 0)->HeightLT, 4);   // 6 - 2
    EXPECT_EQ(grid->GetCell(0, 0)->HeightRT, -1);  // beyond the ground
}

}  // namespace
