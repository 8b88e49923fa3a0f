// The cells of a scene that heroes walk on, and the ways between them.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/Typed.h"

namespace QelEngine::WebGL {

struct GridPoint {
    int32_t X = 0, Y = 0;

    bool operator==(const GridPoint&) const = default;
};

// A place is blocked for standing on it and for straight lines; a search may pass through some of those. The
// scripts can block further cells until the next grid is loaded. Without a grid everything is blocked.
class GridFindWay : public base::Typed {
    TYPED(GridFindWay, base::Typed, "GridFindWay")

public:
    GridFindWay();

    int32_t Width() const { return width; }
    int32_t Height() const { return height; }

    // The grid that the configuration holds, or else the one in the text: Base64 of a raw LZMA stream with a
    // byte for each cell. Throws for a text that is neither.
    void LoadData(int32_t sceneId, int32_t width, int32_t height, const std::string& mask,
                  int32_t valuedCount);

    // The way stays until the next search or grid. GenerateInflexPoints reduces it to its turns, ending at
    // the first cell within the range of the end; GetPathPoint counts from the start.
    bool FindWay(int32_t startX, int32_t startY, int32_t endX, int32_t endY, bool ignoreHighArea,
                 bool ignoreBlock);
    void GenerateInflexPoints(int32_t range);
    int32_t GetPathLenth() const { return int32_t(inflexPoints.size()); }
    void GetPathPoint(int32_t index, int32_t& x, int32_t& y) const;

    bool IsBlock(int32_t x, int32_t y, bool ignoreHighArea, bool ignoreBlock) const;
    bool IsWayLine(int32_t x, int32_t y, int32_t endX, int32_t endY, bool ignoreHighArea,
                   bool ignoreBlock) const;
    bool IsWaterWay(int32_t x, int32_t y) const;
    bool IsWaterRipple(int32_t x, int32_t y) const;
    bool IsInSafeArea(int32_t x, int32_t y) const;  // true outside the grid
    bool IsHighArea(int32_t x, int32_t y) const;    // true outside the grid

    // Where to stand to be within range of the end, on the straight line to it.
    void GetTargetXY(int32_t x, int32_t y, int32_t endX, int32_t endY, int32_t range, int32_t& targetX,
                     int32_t& targetY, int32_t& targetRange) const;
    // How far a straight walk towards the end gets; the second looks for the free cell nearest to the end,
    // whatever lies between.
    void GetLineEndXY(int32_t x, int32_t y, int32_t endX, int32_t endY, int32_t& targetX, int32_t& targetY,
                      bool ignoreHighArea, bool ignoreBlock) const;
    void GetLineEndXY2(int32_t x, int32_t y, int32_t endX, int32_t endY, int32_t& targetX, int32_t& targetY,
                       bool ignoreHighArea, bool ignoreBlock) const;
    void FindNearestValidPoint(int32_t x, int32_t y, int32_t range, int32_t& out_x, int32_t& out_y) const;

    void SetBlock(int32_t x, int32_t y, int32_t cell_type);  // 2: searches may still pass
    void RevertBlock(int32_t x, int32_t y);
    int32_t GetCellType_Int(int32_t x, int32_t y) const;  // as searches see it

private:
    enum GridCellType : uint8_t {
        Obstacle,
        Way,
        Safe,
        ObstacleWay,
        Water,
        Road,
        WaterRipple,
        ClientBlock,
        Tunnel,
        Border,
        HighArea,
        TriggerArea,
        FlyArea,
        Wall
    };
    // What a search knows of a cell. Small, since it may meet a million.
    struct GridCell {
        uint32_t isWalkable : 1 = false;  // the rest is for these alone
        uint32_t Block : 1 = false;       // expanded
        uint32_t G : 26 = 0;              // cost so far; 0 before it was reached
        int32_t Dir : 4 = -1;             // in which it was reached
    };
    struct Search;
    struct Line;

    bool IsInside(int32_t x, int32_t y) const {
        return uint32_t(x) < uint32_t(width) && uint32_t(y) < uint32_t(height);
    }
    GridCellType GetCellType(int32_t index) const;
    GridCellType StoredType(int32_t x, int32_t y, GridCellType outside) const;
    bool IsValidPos(int32_t& x, int32_t& y, int32_t offsetX, int32_t offsetY, int32_t index) const;

    void Unload();
    bool DecodeMask(const std::string& mask, int32_t newWidth, int32_t newHeight);
    void CreateCells(int32_t newWidth, int32_t newHeight, int32_t valuedCount);

    void ResetAStar();
    bool Expand(int32_t index, const Search& search);
    bool DoAStar(int32_t index, int32_t direction, uint32_t costSoFar, const Search& search);
    GridPoint PointAt(int32_t index) const { return {index % width, index / width}; }
    int32_t Parent(int32_t index) const;
    int32_t PathEnd(int32_t range) const;
    void Straighten();

    int32_t width = 0, height = 0;
    std::vector<uint8_t> blocks;  // the type of each cell, row by row; may be longer than the grid
    std::vector<GridCell> cells;
    size_t maxWalkableCells = 0;
    std::vector<uint8_t> dynamicBlocks;
    bool hasDynamicBlocks = false;

    std::vector<int32_t> openList;  // worked in the order of arrival; keeps what was worked
    int32_t endX = -1, endY = -1;   // of the last search
    std::vector<GridPoint> inflexPoints;
};

}  // namespace QelEngine::WebGL
