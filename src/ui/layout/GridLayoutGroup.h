// Lays rectangles of one size out in rows and columns.
#pragma once

#include "ui/layout/LayoutGroup.h"

class GridLayoutGroup final : public LayoutGroup {
    TYPED(GridLayoutGroup, LayoutGroup, "Engine.UI.GridLayoutGroup")

    enum class Corner : int32_t { UpperLeft, UpperRight, LowerLeft, LowerRight };
    enum class Axis : int32_t { Horizontal, Vertical };  // which way a line runs
    enum class Constraint : int32_t { Flexible, FixedColumnCount, FixedRowCount };

    void Fields(engine::FieldVisitor& v) override;
    void CalculateLayoutInput(int axis) override;
    void SetLayout(int axis) override;

    engine::Vector2 CellSize() const { return cellSize; }
    void SetCellSize(engine::Vector2 value) { Change(cellSize, value); }
    engine::Vector2 Spacing() const { return spacing; }
    void SetSpacing(engine::Vector2 value) { Change(spacing, value); }

private:
    int Fitting(int axis) const;  // as many cells as there is room for

    Corner startCorner = Corner::UpperLeft;
    Axis startAxis = Axis::Horizontal;
    engine::Vector2 cellSize{100, 100}, spacing;
    Constraint constraint = Constraint::Flexible;
    int32_t constraintCount = 2;
};
