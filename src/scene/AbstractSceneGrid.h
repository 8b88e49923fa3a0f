// Base of the grids that authoring tools lay over a scene: cells with a height at each corner, fitted to the
// ground and drawn in colours.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "engine/Color32.h"
#include "engine/Mesh.h"
#include "engine/SceneObject.h"

namespace Kestrel {

// Rows run along the grid's x, columns along its z. L is the cell's own row and R the next one, T its own
// column and B the next one.
class AbstractSceneCell {
public:
    virtual ~AbstractSceneCell() = default;

    float HeightLT = 0, HeightRT = 0, HeightLB = 0, HeightRB = 0;  // above the grid's origin
};

class AbstractSceneGrid : public engine::Component {
    TYPED(AbstractSceneGrid, engine::Component, "Kestrel.AbstractSceneGrid")

    using Cell = std::shared_ptr<AbstractSceneCell>;
    using CellList = std::vector<Cell>;  // row after row
    using Fill = std::function<engine::Color(const Cell&)>;

    static constexpr int32_t SegmentX = 64, SegmentY = 64;  // rows and columns of a mesh

    virtual int32_t MaxRow() const { return 1280; }
    virtual int32_t MaxColumn() const { return 1280; }
    virtual const CellList& GetCells() const = 0;
    virtual void SetCells(CellList cells) = 0;
    virtual Cell CreateCell() = 0;

    void Fields(engine::FieldVisitor& v) override;
    void Initialize();
    engine::Ref<engine::SceneObject> GetGridRoot() const { return gridRoot; }
    void SetGridVisible(bool visible);

    void BuildData(int32_t rows, int32_t columns);
    void ResizeData(int32_t rows, int32_t columns);
    // By rows before, columns before, rows after and columns after. The cells stay where they are.
    void ResizeData(int32_t offsetX, int32_t offsetY, int32_t offsetR, int32_t offsetC);
    void Resize(int32_t rows, int32_t columns);
    void Resize(int32_t offsetX, int32_t offsetY, int32_t offsetR, int32_t offsetC);
    void UpdateMesh();

    void FitToGround();
    float PickHeight(float x, float z) const;

    int32_t Row() const { return row; }
    int32_t Column() const { return column; }
    Cell GetCell(int32_t atRow, int32_t atColumn) const;  // null outside the grid
    engine::Vector3 GetCellPositionLT(int32_t r, int32_t c) const { return CornerPosition(r, c, LT); }
    engine::Vector3 GetCellPositionRT(int32_t r, int32_t c) const { return CornerPosition(r, c, RT); }
    engine::Vector3 GetCellPositionLB(int32_t r, int32_t c) const { return CornerPosition(r, c, LB); }
    engine::Vector3 GetCellPositionRB(int32_t r, int32_t c) const { return CornerPosition(r, c, RB); }

    void FillGridColor(const Fill& fill);
    void FillSegmentColor(int32_t segX, int32_t segY, const Fill& fill);
    void SetCellColor(int32_t atRow, int32_t atColumn, engine::Color32 color);
    void UpdateCellHeight(int32_t atRow, int32_t atColumn);

    engine::Vector2 CellSize{0.5f, 0.5f};
    float baseHeight = 0;  // where there is no ground
    int32_t groundMask = 256;
    bool editing = true;

protected:
    int32_t row = 0, column = 0;

private:
    struct Corner {
        int32_t row, column;
        float AbstractSceneCell::*height;
    };
    static constexpr Corner LT{0, 0, &AbstractSceneCell::HeightLT}, RT{1, 0, &AbstractSceneCell::HeightRT},
        RB{1, 1, &AbstractSceneCell::HeightRB}, LB{0, 1, &AbstractSceneCell::HeightLB};
    static constexpr std::array Corners{LT, RT, RB, LB};  // as a cell's vertices follow each other

    struct Segment {
        engine::Ref<engine::Mesh> cells, outlines;
    };
    struct Area {
        int32_t firstRow, firstColumn, endRow, endColumn;
    };

    void MoveData(int32_t rows, int32_t columns, int32_t fromRow, int32_t fromColumn);
    void MoveOrigin(engine::Vector3 by);
    engine::Vector3 CornerPosition(int32_t atRow, int32_t atColumn, const Corner& corner) const;
    int32_t SegmentColumns() const { return (column + SegmentY - 1) / SegmentY; }
    Area AreaOf(int32_t segX, int32_t segY) const;
    Segment BuildSegment(int32_t segX, int32_t segY) const;
    engine::Ref<engine::SceneObject> AddMeshObject(const engine::Ref<engine::Mesh>& mesh,
                                                   const char* shader) const;
    // The cell's segment and its first vertex there.
    std::pair<Segment*, size_t> Find(int32_t atRow, int32_t atColumn);

    engine::Ref<engine::SceneObject> gridRoot;
    std::vector<Segment> segments;
};

}  // namespace Kestrel
