/*
 * Holds a scene as a grid of cell types, answers what blocks a cell or a straight line, and
 * searches ways across it. LoadData fills the stored types and marks the cells that can be walked;
 * SetBlock and RevertBlock change a second layer, which GetCellType and IsBlock put before the
 * stored types. FindWay spreads from the start through a queue and leaves in the cells it enters
 * the direction it came by. GenerateInflexPoints has to follow it, as it walks those directions
 * back from the end and keeps the turns, which GetPathPoint hands out from the start.
 */
#include "scene/GridFindWay.h"

#include <lzma.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <span>
#include <stdexcept>

#include "base/Base64.h"
#include "base/Format.h"
#include "core/SystemInfos.h"
#include "engine/Log.h"
#include "scene/RSceneLogicDatas.h"

namespace QelEngine::WebGL {

namespace {

// The product of two such sides, 1073676289, still fits the int32_t that cell indices use.
constexpr int32_t maxSide = 32767;
constexpr int32_t maxExpandedCells = 1000000, maxStaleEntries = 10000;  // of a search; the latter in a row
// No cost that FindWay sets, other than 0, may be lower: DoAStar rejects cells by this value
// before it looks up their type.
constexpr uint32_t cheapestStep = 10;
constexpr int32_t maxRangeCells = 10000, maxPathCells = 9999;

// In the order in which a search tries them.
constexpr std::array<GridPoint, 8> directions{
    {{1, 0}, {0, 1}, {-1, 0}, {0, -1}, {-1, 1}, {1, 1}, {1, -1}, {-1, -1}}};
// In the order in which a free place is looked for.
constexpr std::array<GridPoint, 8> ring{
    {{1, 0}, {1, 1}, {0, 1}, {-1, 0}, {-1, -1}, {0, -1}, {1, -1}, {-1, 1}}};

// In double, as the squares of int32_t differences could overflow.
double SquaredDistance(GridPoint a, GridPoint b) {
    const double dx = double(a.X) - b.X, dy = double(a.Y) - b.Y;
    return dx * dx + dy * dy;
}

// What the stream holds; nothing when it is damaged or more than one byte longer than the size.
std::vector<uint8_t> DecodeLzma(const std::string& stream, size_t size) {
    constexpr size_t propertiesSize = 5;
    if (stream.size() < propertiesSize) throw std::runtime_error("input .lzma is too short");
    const std::span<const uint8_t> bytes(reinterpret_cast<const uint8_t*>(stream.data()), stream.size());
    // The stream starts with five bytes of LZMA properties and the raw data follows at once, so
    // the filter chain is set up by hand.
    lzma_filter filters[2] = {{LZMA_FILTER_LZMA1, nullptr}, {LZMA_VLI_UNKNOWN, nullptr}};
    if (lzma_properties_decode(&filters[0], nullptr, bytes.data(), propertiesSize) != LZMA_OK) return {};
    auto* options = static_cast<lzma_options_lzma*>(filters[0].options);
    // The text names the dictionary's size, which can't help beyond that of the output.
    options->dict_size =
        uint32_t(std::clamp<size_t>(options->dict_size, LZMA_DICT_SIZE_MIN, size + LZMA_DICT_SIZE_MIN));

    // The spare byte lets a stream that is one byte too long show itself: it yields size + 1
    // bytes, which DecodeMask refuses.
    std::vector<uint8_t> output(size + 1);
    size_t read = propertiesSize, written = 0;
    const lzma_ret result = lzma_raw_buffer_decode(filters, nullptr, bytes.data(), &read, bytes.size(),
                                                   output.data(), &written, output.size());
    // liblzma allocated the options with malloc, since it was given no allocator, and leaves them
    // to the caller.
    std::free(options);
    output.resize(result == LZMA_OK ? written : 0);
    return output;
}

}  // namespace

// The cells at whole distances from a line's start, its end not among them.
struct GridFindWay::Line {
    // The length is computed from dx and dy, so it must stay declared after them.
    Line(int32_t startX, int32_t startY, int32_t endX, int32_t endY)
        : x(startX),
          y(startY),
          dx(double(endX) - startX),
          dy(double(endY) - startY),
          length(std::hypot(dx, dy)) {}

    bool Has(int64_t distance) const { return double(distance) < length; }
    // For a line from 0,0 to 3,4 the length is 5, and the distances 1 to 4 give 1,1 then 1,2 then
    // 2,2 then 2,3. A line of no length would divide by zero, so callers check Has first or know
    // that the line is long enough.
    GridPoint At(int64_t distance) const {
        const double part = double(distance) / length;
        return {int32_t(std::nearbyint(x + part * dx)), int32_t(std::nearbyint(y + part * dy))};
    }

    // The distances between which it may lie in a grid of this size: the line may be very long.
    struct Part {
        int64_t first, last;
    };
    // Cuts the line against both axes and keeps the distances common to them. From x = 1000 to x =
    // 0 in a grid 100 wide, low is -1001 and high is -900, so the part runs from 900 to 1000 and
    // the first 900 cells are never visited.
    Part Within(int32_t width, int32_t height) const {
        double first = 0, last = length;
        const auto cut = [&](double start, double step, int32_t side) {
            // With half a cell to spare, for the rounding.
            const double low = -1 - start, high = side - start;
            if (step == 0) {
                // A line parallel to this side never enters the grid if it starts outside; a last
                // of -1 leaves the caller nothing to walk.
                if (low >= 0 || high <= 0) last = -1;
                return;
            }
            first = std::max(first, std::min(low / step, high / step) * length);
            last = std::min(last, std::max(low / step, high / step) * length);
        };
        cut(x, dx, width);
        cut(y, dy, height);
        return {int64_t(first), int64_t(last)};
    }

    double x, y, dx, dy, length;
};

// ---- loading ------------------------------------------------------------------------------------

// Room for the largest scene, so that no load has to allocate.
GridFindWay::GridFindWay() {
    int32_t areaSize = 919 * 919, valuedCount = 69247;
    if (SystemInfos::s_isAssetBundle) {
        int32_t sceneId, largestWidth, largestHeight;
        RSceneLogicDatas::GetMaxSizeSceneInfo(sceneId, largestWidth, largestHeight, valuedCount);
        areaSize = largestWidth * largestHeight;
        valuedCount = std::min(valuedCount, areaSize);
        if (areaSize > 1000000)
            engine::LogWarning(
                base::Format("[GridFindWay]最大地图超过1000*1000，请检查合理性! {0}， {1}， {2}", sceneId,
                             largestWidth, largestHeight));
        if (valuedCount > 100000)
            engine::LogWarning(
                base::Format("[GridFindWay]最大地图ValuedCount超过 10W，请检查合理性! {0}", valuedCount));
    }
    blocks.resize(size_t(areaSize));
    cells.resize(size_t(areaSize));
    maxWalkableCells = size_t(valuedCount);
    openList.reserve(2048);
}

void GridFindWay::LoadData(int32_t sceneId, int32_t newWidth, int32_t newHeight, const std::string& mask,
                           int32_t valuedCount) {
    // Returns before Unload, so a grid loaded earlier stays as it is.
    if (!SystemInfos::s_isAssetBundle) return;
    // Comes first so that a load that fails, or throws on a mask that is too short, leaves a grid
    // of size 0, in which every cell counts as outside.
    Unload();
    if (RSceneLogicDatas::TryGetBlocks(sceneId, newWidth, newHeight, valuedCount, blocks))
        return CreateCells(newWidth, newHeight, valuedCount);
    engine::LogError(base::Format("[GridFindWay]LoadData失败，转用旧方式: {0}", sceneId));
    if (valuedCount <= 0) return engine::LogError("valuedCount 错误，A星寻路初始化失败！");
    if (DecodeMask(mask, newWidth, newHeight)) CreateCells(newWidth, newHeight, valuedCount);
}

// A grid of the scene before would only mislead.
void GridFindWay::Unload() {
    width = height = 0;
    // ResetAStar must not take the old end for a cell of the next grid, whose width may differ.
    endX = endY = -1;
    openList.clear();
    inflexPoints.clear();
    // The layer's memory is kept; the next SetBlock sizes and clears it anew.
    hasDynamicBlocks = false;
}

bool GridFindWay::DecodeMask(const std::string& mask, int32_t newWidth, int32_t newHeight) {
    const bool isSizeValid = newWidth > 0 && newWidth <= maxSide && newHeight > 0 && newHeight <= maxSide;
    // Sides out of range give a size of 0, which is refused below whatever the mask decodes to.
    const size_t size = isSizeValid ? size_t(newWidth) * size_t(newHeight) : 0;
    const std::vector<uint8_t> decoded = DecodeLzma(base::DecodeBase64(mask), size);
    if (size == 0 || decoded.size() != size) {
        engine::LogError(base::Format("[GridFindWay] LoadData，严重Bug!!!，格子数据有问题 {0} {1} {2}",
                                      decoded.size(), newWidth, newHeight));
        return false;
    }
    if (blocks.size() < size) {
        engine::LogError(base::Format(
            "[GridFindWay] LoadData，内存严重问题!!! 请预先构建一个足够大的数，防止扩充，{0} {1}", newWidth,
            newHeight));
        blocks.resize(size);
    }
    std::ranges::copy(decoded, blocks.begin());
    return true;
}

void GridFindWay::CreateCells(int32_t newWidth, int32_t newHeight, int32_t valuedCount) {
    constexpr std::string_view tooSmall =
        "[GridFindWay] LoadData，GridCell 内存严重问题!!! 请预先构建一个足够大的数，防止扩充，{0} {1}";
    width = newWidth;
    height = newHeight;
    const size_t size = size_t(width) * size_t(height);
    // Brings the given count into the range from 0 to the size of the grid, so a wrong one can't
    // raise the limit beyond that.
    const size_t wanted = std::min(size_t(std::max(valuedCount, 0)), size);
    if (cells.size() < size) engine::LogError(base::Format(tooSmall, width, height));
    if (maxWalkableCells < wanted) {
        engine::LogError(base::Format(tooSmall, maxWalkableCells, valuedCount));
        maxWalkableCells = wanted;
    }
    // Clears all cells, those beyond this grid too, and allocates only if the grid is larger than
    // the room kept.
    cells.assign(std::max(cells.size(), size), {});
    size_t count = 0;
    for (int32_t x = 0; x < width; ++x)
        for (int32_t y = 0; y < height; ++y) {
            // Cells lie row after row, x + y * width, as everywhere in this class.
            const size_t index = size_t(x + y * width);
            if (blocks[index] == Obstacle) continue;
            // The limit is the room kept, not the count given for this scene. Once it is reached
            // the remaining cells stay unwalkable, while the size and the cells marked so far
            // remain.
            if (count == maxWalkableCells)
                return engine::LogError(
                    base::Format("valuedCount 错误，A星寻路初始化失败！{0} {1}", valuedCount, count));
            cells[index].isWalkable = true;
            ++count;
        }
}

// ---- cells --------------------------------------------------------------------------------------

GridFindWay::GridCellType GridFindWay::GetCellType(int32_t index) const {
    // The index must lie in the grid. The flag is asked first because the layer may be empty or
    // still have the size of an earlier scene.
    const uint8_t dynamicBlock = hasDynamicBlocks ? dynamicBlocks[size_t(index)] : 0;
    if (dynamicBlock == 0) return GridCellType(blocks[size_t(index)]);
    return dynamicBlock == 2 ? ObstacleWay : Obstacle;
}

int32_t GridFindWay::GetCellType_Int(int32_t x, int32_t y) const {
    return IsInside(x, y) ? GetCellType(x + y * width) : Obstacle;
}

// Looks at the stored types alone, so dynamic blocks don't change the answer. The caller picks
// what lies outside: no water there, but safe and high.
GridFindWay::GridCellType GridFindWay::StoredType(int32_t x, int32_t y, GridCellType outside) const {
    return IsInside(x, y) ? GridCellType(blocks[size_t(x + y * width)]) : outside;
}

bool GridFindWay::IsWaterWay(int32_t x, int32_t y) const { return StoredType(x, y, Obstacle) == Water; }
bool GridFindWay::IsWaterRipple(int32_t x, int32_t y) const {
    return StoredType(x, y, Obstacle) == WaterRipple;
}
bool GridFindWay::IsInSafeArea(int32_t x, int32_t y) const { return StoredType(x, y, Safe) == Safe; }
bool GridFindWay::IsHighArea(int32_t x, int32_t y) const { return StoredType(x, y, HighArea) == HighArea; }

bool GridFindWay::IsBlock(int32_t x, int32_t y, bool ignoreHighArea, bool ignoreBlock) const {
    if (!IsInside(x, y)) return true;
    // Even a caller that ignores blocks is kept within the grid.
    if (ignoreBlock) return false;
    const size_t index = size_t(x + y * width);
    // Either dynamic value blocks here, also on a cell whose stored type is free.
    if (hasDynamicBlocks && dynamicBlocks[index] != 0) return true;
    switch (blocks[index]) {
        case Obstacle:
        case ObstacleWay:
        case ClientBlock:
        case Border:
            return true;
        case HighArea:
            return !ignoreHighArea;
        default:
            return false;
    }
}

// A cell_type of 2 becomes ObstacleWay and any other value, 0 included, becomes Obstacle; only
// RevertBlock gives the cell back its stored type. The layer is created by the first call, even if
// that names a cell outside the grid.
void GridFindWay::SetBlock(int32_t x, int32_t y, int32_t cell_type) {
    const size_t size = size_t(width) * size_t(height);
    if (!hasDynamicBlocks) {
        if (dynamicBlocks.capacity() > 0 && dynamicBlocks.capacity() < size)
            engine::LogError(base::Format(
                "[GridFindWay] dynamicBlocks，请预先构建一个足够大的数，防止扩充，{0} {1}", width, height));
        dynamicBlocks.assign(size, 0);
        hasDynamicBlocks = true;
    }
    if (IsInside(x, y)) dynamicBlocks[size_t(x + y * width)] = cell_type == 2 ? 2 : 1;
}

void GridFindWay::RevertBlock(int32_t x, int32_t y) {
    if (hasDynamicBlocks && IsInside(x, y)) dynamicBlocks[size_t(x + y * width)] = 0;
}

// ---- straight lines -----------------------------------------------------------------------------

bool GridFindWay::IsWayLine(int32_t x, int32_t y, int32_t lineEndX, int32_t lineEndY, bool ignoreHighArea,
                            bool ignoreBlock) const {
    // The end is tested by itself because Line leaves it out. The start is not tested at all.
    if (IsBlock(lineEndX, lineEndY, ignoreHighArea, ignoreBlock)) return false;
    const Line line(x, y, lineEndX, lineEndY);
    for (int64_t distance = 1; line.Has(distance); ++distance) {
        const GridPoint next = line.At(distance);
        if (IsBlock(next.X, next.Y, ignoreHighArea, ignoreBlock)) return false;
    }
    return true;
}

// Walks from the start and gives the last cell before the first blocked one. The end itself is
// never the answer: on a clear line from 0,0 to 5,0 it is 4,0.
void GridFindWay::GetLineEndXY(int32_t x, int32_t y, int32_t lineEndX, int32_t lineEndY, int32_t& targetX,
                               int32_t& targetY, bool ignoreHighArea, bool ignoreBlock) const {
    GridPoint reached{x, y};
    const Line line(x, y, lineEndX, lineEndY);
    for (int64_t distance = 1; line.Has(distance); ++distance) {
        const GridPoint next = line.At(distance);
        if (IsBlock(next.X, next.Y, ignoreHighArea, ignoreBlock)) break;
        reached = next;
    }
    targetX = reached.X;
    targetY = reached.Y;
}

// Searches from the far end back, so the cell it gives may lie behind blocked ones, unlike that of
// GetLineEndXY. It begins at distance 0, which makes the end itself a candidate, and gives the
// start if nothing is free.
void GridFindWay::GetLineEndXY2(int32_t x, int32_t y, int32_t lineEndX, int32_t lineEndY, int32_t& targetX,
                                int32_t& targetY, bool ignoreHighArea, bool ignoreBlock) const {
    targetX = x;
    targetY = y;
    const Line line(lineEndX, lineEndY, x, y);
    const auto [first, last] = line.Within(width, height);
    for (int64_t distance = first; distance <= last && line.Has(distance); ++distance) {
        const GridPoint next = line.At(distance);
        if (IsBlock(next.X, next.Y, ignoreHighArea, ignoreBlock)) continue;
        targetX = next.X;
        targetY = next.Y;
        return;
    }
}

// Moves the target from the end towards the start and takes each step off the range. From 0,0 to
// 10,0 with range 3 and free cells it gives 8,0 with a range of 1 left; if 9,0 is blocked it stays
// at 10,0 with 3. A start already in range is its own target, with range 0.
void GridFindWay::GetTargetXY(int32_t x, int32_t y, int32_t lineEndX, int32_t lineEndY, int32_t range,
                              int32_t& targetX, int32_t& targetY, int32_t& targetRange) const {
    const GridPoint start{x, y}, end{lineEndX, lineEndY};
    const bool isThere = SquaredDistance(start, end) <= double(range) * range;
    GridPoint target = isThere ? start : end;
    targetRange = isThere ? 0 : range;
    const Line line(end.X, end.Y, x, y);
    // Has needn't be asked: the loop runs only if the line is longer than the range, and the
    // distance stays below the range.
    for (int64_t distance = 1; targetRange >= 2; ++distance, --targetRange) {
        const GridPoint next = line.At(distance);
        if (IsBlock(next.X, next.Y, false, false)) break;
        target = next;
    }
    targetX = target.X;
    targetY = target.Y;
}

// Moves to the cell if it is free.
bool GridFindWay::IsValidPos(int32_t& x, int32_t& y, int32_t offsetX, int32_t offsetY, int32_t index) const {
    // In 64 bits, as a far point plus a large offset could overflow.
    const int64_t newX = x + int64_t(offsetX) * index, newY = y + int64_t(offsetY) * index;
    if (newX < 0 || newX >= width || newY < 0 || newY >= height) return false;
    if (IsBlock(int32_t(newX), int32_t(newY), false, false)) return false;
    x = int32_t(newX);
    y = int32_t(newY);
    return true;
}

void GridFindWay::FindNearestValidPoint(int32_t x, int32_t y, int32_t range, int32_t& out_x,
                                        int32_t& out_y) const {
    out_x = x;
    out_y = y;
    if (!IsBlock(x, y, false, false)) return;
    // Tries the eight directions at distance 1, then at 2 and so on, so cells between these rays
    // are never found. IsValidPos leaves the point alone when it refuses, which keeps each try
    // relative to the original one and makes that the answer if all fail.
    for (int32_t i = 1; i <= std::min(range, maxSide); ++i)
        for (const GridPoint& offset : ring)
            if (IsValidPos(out_x, out_y, offset.X, offset.Y, i)) return;
}

// ---- search -------------------------------------------------------------------------------------

struct GridFindWay::Search {
    int32_t endIndex;
    bool ignoreBlock;
    std::array<uint8_t, 256> costs;     // of a step onto a cell, by its type; 0 where none leads
    std::array<int32_t, 8> indexSteps;  // of the directions
};

// Cells are entered in the order of the queue, not by cost, and the first arrival at the end wins.
// A call refused by the first check leaves the way of the search before untouched.
bool GridFindWay::FindWay(int32_t startX, int32_t startY, int32_t newEndX, int32_t newEndY,
                          bool ignoreHighArea, bool ignoreBlock) {
    if (IsBlock(startX, startY, ignoreHighArea, ignoreBlock) ||
        IsBlock(newEndX, newEndY, ignoreHighArea, ignoreBlock) || (startX == newEndX && startY == newEndY))
        return false;
    // Must run before the end is overwritten, because it also clears the cell of the old one.
    ResetAStar();
    endX = newEndX;
    endY = newEndY;
    const int32_t start = startX + startY * width;
    // With ignoreBlock the check above lets a stored Obstacle pass, but such a cell is never
    // walkable.
    if (!cells[size_t(start)].isWalkable) return false;

    Search search{.endIndex = endX + endY * width, .ignoreBlock = ignoreBlock};
    // Diagonal steps cost as much as straight ones. ObstacleWay and Border keep the 15, so a way
    // may cross them although IsBlock refuses them as start or end.
    search.costs.fill(15);
    search.costs[Road] = cheapestStep;
    search.costs[Obstacle] = search.costs[ClientBlock] = 0;
    if (!ignoreHighArea) search.costs[HighArea] = 0;
    for (size_t d = 0; d < directions.size(); ++d)
        search.indexSteps[d] = directions[d].X + directions[d].Y * width;

    openList.push_back(start);
    int32_t expanded = -1, stale = 0;  // the start doesn't count
    // Goes by index because Expand appends to the list while it is being read. The entries already
    // read stay there, as ResetAStar needs them.
    for (size_t next = 0; next < openList.size(); ++next) {
        const int32_t index = openList[next];
        // A cell is listed again whenever a cheaper way to it turns up, so an entry may name one
        // that has been expanded since. With ignoreBlock such cells are expanded once more, to
        // pass the lower cost on.
        if (!ignoreBlock && cells[size_t(index)].Block) {
            if (++stale == maxStaleEntries) return false;
            continue;
        }
        stale = 0;
        if (++expanded == maxExpandedCells) return false;
        if (Expand(index, search)) return true;
    }
    return false;
}

// All that a search changes are the cells it listed, and the end.
void GridFindWay::ResetAStar() {
    // DoAStar gives the end a direction but never lists it, so it is added here.
    if (IsInside(endX, endY)) openList.push_back(endX + endY * width);
    for (const int32_t index : openList) {
        GridCell& cell = cells[size_t(index)];
        cell = {.isWalkable = cell.isWalkable};
    }
    openList.clear();
}

// Takes a cell into the search if this is a cheaper way to it. True when it is the end. Most cells are asked
// for eight times, so what they know comes before what they are.
inline bool GridFindWay::DoAStar(int32_t index, int32_t direction, uint32_t costSoFar, const Search& search) {
    GridCell& next = cells[size_t(index)];
    // The start is the one expanded cell with a cost of 0. Entering it would give it a direction
    // and turn the way back into a loop.
    const bool isStart = next.Block && next.G == 0;
    if (!next.isWalkable || isStart || (next.Block && !search.ignoreBlock)) return false;
    // A cost of 0 means not reached yet. At 30 so far, a cell already reached for 40 is dropped
    // here, as no step costs less than 10; one reached for 45 goes on and is taken only if it is
    // Road.
    if (next.G != 0 && costSoFar + cheapestStep >= next.G) return false;
    const uint32_t step = search.costs[GetCellType(index)];
    if (step == 0 || (next.G != 0 && costSoFar + step >= next.G)) return false;
    next.Dir = direction;
    // The direction is set before this, so that the way can be followed back from the end.
    if (index == search.endIndex) return true;
    next.G = costSoFar + step;
    openList.push_back(index);
    return false;
}

bool GridFindWay::Expand(int32_t index, const Search& search) {
    GridCell& current = cells[size_t(index)];
    current.Block = true;
    const uint32_t costSoFar = current.G;
    const GridPoint at = PointAt(index);
    // Indices alone can't tell: one step right of a row's last cell is the first cell of the next
    // row. Only cells at the border pay for the check.
    const bool isAtBorder = at.X == 0 || at.X == width - 1 || at.Y == 0 || at.Y == height - 1;
    for (size_t d = 0; d < directions.size(); ++d) {
        if (isAtBorder && !IsInside(at.X + directions[d].X, at.Y + directions[d].Y)) continue;
        if (DoAStar(index + search.indexSteps[d], int32_t(d), costSoFar, search)) return true;
    }
    return false;
}

// ---- the way found ------------------------------------------------------------------------------

// The cell that this one was reached from; -1 for none.
int32_t GridFindWay::Parent(int32_t index) const {
    const int32_t direction = cells[size_t(index)].Dir;
    if (direction < 0) return -1;
    // Undoes the step of the search, so the directions must keep their order and the grid its
    // width until the way has been read.
    return index - directions[size_t(direction)].X - directions[size_t(direction)].Y * width;
}

// The last cell within range of the end, walking back from there.
int32_t GridFindWay::PathEnd(int32_t range) const {
    // For a straight way that ends at 10,0 and a range of 3 this gives 7,0: its squared distance
    // is 9, that of 6,0 is 16. The walk stops at the first cell out of range, even if the way
    // comes near again before it.
    const GridPoint end{endX, endY};
    int32_t pathEnd = endX + endY * width;
    for (int32_t visited = 1, index = pathEnd; range > 0 && visited < maxRangeCells; ++visited) {
        index = Parent(index);
        if (index < 0) break;
        if (SquaredDistance(PointAt(index), end) > double(range) * range) break;
        pathEnd = index;
    }
    return pathEnd;
}

void GridFindWay::GenerateInflexPoints(int32_t range) {
    inflexPoints.clear();
    if (!IsInside(endX, endY)) return;
    // No cell has the direction -2, so the first one visited is always kept.
    int32_t index = PathEnd(range), lastDirection = -2;
    for (int32_t visited = 0; index >= 0 && visited < maxPathCells; ++visited) {
        if (!cells[size_t(index)].isWalkable) return;
        const int32_t direction = cells[size_t(index)].Dir;
        // A way 0,0 to 2,0 to 2,2 gives 2,2 then 2,0 then 0,0: the end first, then each cell where
        // the direction changes, and the start, which has none.
        if (direction != lastDirection) inflexPoints.push_back(PointAt(index));
        lastDirection = direction;
        index = Parent(index);
    }
    Straighten();
}

// Leaves out each turn that can be cut off.
void GridFindWay::Straighten() {
    // The vector may hold anything after the move, hence the clear.
    const std::vector<GridPoint> turns = std::move(inflexPoints);
    inflexPoints.clear();
    for (size_t i = 0; i < turns.size();) {
        inflexPoints.push_back(turns[i]);
        // Looks just one turn ahead and goes on from the point it jumped to, so of five turns with
        // clear lines the first, third and fifth remain. Blocks and high areas count here,
        // whatever FindWay was told to ignore.
        const bool isClear = i + 2 < turns.size() &&
                             IsWayLine(turns[i].X, turns[i].Y, turns[i + 2].X, turns[i + 2].Y, false, false);
        i += isClear ? 2 : 1;
    }
}

void GridFindWay::GetPathPoint(int32_t index, int32_t& x, int32_t& y) const {
    if (index < 0 || index >= GetPathLenth()) throw std::out_of_range("the path has no such point");
    // The points are stored from the end, so index 0 reads the last of them, where the way starts.
    const GridPoint& point = inflexPoints[inflexPoints.size() - 1 - size_t(index)];
    x = point.X;
    y = point.Y;
}

}  // namespace QelEngine::WebGL
