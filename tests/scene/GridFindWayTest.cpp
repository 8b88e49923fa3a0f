/*
 * Searches ways and straight lines on small grids of walkable and blocked cells. A grid comes
 * either from the configuration, written and read back through its real section format, or from a
 * compressed mask that a script passes to LoadData. FindWay has to come before
 * GenerateInflexPoints, which reduces the way to its turns; only then can the points be read.
 * Other tests damage the configuration or the mask and ask that nothing worse than a missing grid
 * comes of it.
 */
#include "scene/GridFindWay.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <lzma.h>

#include <random>

#include "content/Configuration.h"
#include "core/StringUtil.h"
#include "core/SystemInfos.h"
#include "root/LuaBinder.h"
#include "scene/RSceneLogicDatas.h"
#include "support/ScriptState.h"

using namespace QelEngine::WebGL;
using testing::ElementsAre;

// Rows of cells: '#' can't be walked on, '+' can be passed, 'o' is a road, '^' high ground, '.' free.
static content::SceneGrid Grid(int32_t sceneId, const std::vector<std::string>& rows) {
    const std::map<char, uint8_t> types{{'#', 0}, {'.', 1}, {'s', 2}, {'+', 9},
                                        {'o', 5}, {'~', 4}, {'^', 10}};
    // The width is taken from the first row, so all rows need the same length. Cells are stored
    // row by row, and a character missing from the table throws.
    content::SceneGrid grid{sceneId, int32_t(rows[0].size()), int32_t(rows.size()), {}};
    for (const std::string& row : rows)
        for (char cell : row) grid.cells.push_back(types.at(cell));
    return grid;
}

// LoadData wants this number along with the size: "..#." above "...." has 8 cells and 7 with a
// value.
static int32_t ValuedCount(const content::SceneGrid& grid) {
    return int32_t(std::ranges::count_if(grid.cells, [](uint8_t cell) { return cell != 0; }));
}

// Goes through the written bytes instead of handing the grids over directly, so the reader of
// section 13 is tested as well.
static bool Read(const std::vector<content::SceneGrid>& grids) {
    content::Configuration configuration;
    configuration.grids = grids;
    const content::Bytes bytes = configuration.Write();
    return RSceneLogicDatas::ReadDataInBuffer(base::ReadSections(bytes, 14).readers.at(13));
}

class GridFindWayTest : public testing::Test {
protected:
    GridFindWayTest() { QelEngine::SystemInfos::s_isAssetBundle = true; }

    // The empty mask makes LoadData take the grid just read. Checking the width shows that it was
    // found, as a failed load leaves 0.
    std::unique_ptr<GridFindWay> Load(const std::vector<std::string>& rows) {
        const content::SceneGrid grid = Grid(7, rows);
        EXPECT_TRUE(Read({grid}));
        auto way = std::make_unique<GridFindWay>();
        way->LoadData(7, grid.width, grid.height, "", ValuedCount(grid));
        EXPECT_EQ(way->Width(), grid.width);
        return way;
    }
    static std::vector<std::pair<int, int>> Points(const GridFindWay& way) {
        std::vector<std::pair<int, int>> points;
        for (int32_t i = 0, x, y; i < way.GetPathLenth(); ++i) {
            way.GetPathPoint(i, x, y);
            points.emplace_back(x, y);
        }
        return points;
    }

    test::TestEngine world;
};

TEST_F(GridFindWayTest, GoesRoundWallsInStraightLines) {
    auto way = Load({".....",  //
                     ".###.",  //
                     ".#.#.",  //
                     ".....",  //
                     "....."});
    ASSERT_TRUE(way->FindWay(0, 0, 4, 4, false, false));
    // The points are the ends of straight legs, so each leg has to be free to walk, and four
    // points are enough to get round the block.
    way->GenerateInflexPoints(0);
    const std::vector<std::pair<int, int>> points = Points(*way);
    EXPECT_EQ(points.front(), std::pair(0, 0));
    EXPECT_EQ(points.back(), std::pair(4, 4));
    EXPECT_LE(points.size(), 4u);
    for (size_t i = 1; i < points.size(); ++i)
        EXPECT_TRUE(way->IsWayLine(points[i - 1].first, points[i - 1].second, points[i].first,
                                   points[i].second, false, false));

    // The argument is a distance from the end: with 2 the last point may be at most 2 away, or 4
    // when squared, but not the end itself.
    way->GenerateInflexPoints(2);  // stops as soon as it is near enough
    const auto [x, y] = Points(*way).back();
    EXPECT_LE((4 - x) * (4 - x) + (4 - y) * (4 - y), 4);
    EXPECT_NE(std::pair(x, y), std::pair(4, 4));

    // No way is found to the start itself, to the wall at (1, 1) or to (5, 0), just outside the
    // five columns.
    EXPECT_FALSE(way->FindWay(0, 0, 0, 0, false, false));
    EXPECT_FALSE(way->FindWay(0, 0, 1, 1, false, false));
    EXPECT_FALSE(way->FindWay(0, 0, 5, 0, false, false));
    int32_t px, py;
    EXPECT_THROW(way->GetPathPoint(way->GetPathLenth(), px, py), std::out_of_range);
}

TEST_F(GridFindWayTest, PassesBordersAndHighGroundOnlyAsAllowed) {
    auto way = Load({"..+..",  //
                     "..#..",  //
                     "..^.."});
    // Column 2 has to be crossed, and with high ground shut the '+' at (2, 0) is the one cell open
    // for it. It may be passed, but it is neither a goal nor part of a straight line.
    ASSERT_TRUE(way->FindWay(0, 0, 4, 0, false, false));
    way->GenerateInflexPoints(0);
    EXPECT_GT(Points(*way).size(), 1u);
    EXPECT_FALSE(way->IsWayLine(0, 0, 4, 0, false, false));
    EXPECT_FALSE(way->FindWay(0, 0, 2, 0, false, false));
    EXPECT_TRUE(way->FindWay(0, 0, 2, 2, true, false));
    EXPECT_FALSE(way->IsWayLine(0, 2, 4, 2, false, false));
    EXPECT_TRUE(way->IsWayLine(0, 2, 4, 2, true, false));
    // Outside the grid counts as high ground, but not as water.
    EXPECT_TRUE(way->IsHighArea(2, 2));
    EXPECT_TRUE(way->IsHighArea(-1, 0));
    EXPECT_FALSE(way->IsWaterWay(-1, 0));
}

TEST_F(GridFindWayTest, IgnoringBlocksStillEndsAtTheStart) {
    auto way = Load({".....", ".ooo.", ".ooo.", ".ooo.", "....#"});
    ASSERT_TRUE(way->FindWay(0, 0, 4, 3, false, true));
    // With blocks ignored the way may run straight, so three points at most are left, and the
    // first still has to be the start.
    way->GenerateInflexPoints(0);
    EXPECT_LE(way->GetPathLenth(), 3);
    EXPECT_EQ(Points(*way).front(), std::pair(0, 0));
    // Cell (4, 4) is '#', which stays closed as start and as goal even when blocks are ignored.
    EXPECT_FALSE(way->FindWay(4, 4, 0, 0, false, true));  // nothing to start from
    EXPECT_FALSE(way->FindWay(0, 0, 4, 4, false, true));
    // The failed search has dropped the way found before, so nothing of it is left to reduce.
    way->GenerateInflexPoints(0);
    EXPECT_EQ(way->GetPathLenth(), 0);
}

TEST_F(GridFindWayTest, ScriptsBlockCellsUntilTheNextGrid) {
    auto way = Load({"...", "###"});
    // The lower row is all wall, so (1, 0) is the only link between the two ends. Set to 0 it
    // stops the search; set to 2 it still counts as a block but lets the way through.
    way->SetBlock(1, 0, 0);
    EXPECT_TRUE(way->IsBlock(1, 0, false, false));
    EXPECT_FALSE(way->FindWay(0, 0, 2, 0, false, false));
    way->SetBlock(1, 0, 2);
    EXPECT_TRUE(way->IsBlock(1, 0, false, false));
    EXPECT_TRUE(way->FindWay(0, 0, 2, 0, false, false));
    EXPECT_EQ(way->GetCellType_Int(1, 0), 3);
    way->RevertBlock(1, 0);
    EXPECT_FALSE(way->IsBlock(1, 0, false, false));

    way->SetBlock(1, 0, 1);
    // Loading the same scene again drops the cells set by scripts. Setting another cell afterwards
    // must not bring the old one back.
    way->LoadData(7, 3, 2, "", 3);
    EXPECT_FALSE(way->IsBlock(1, 0, false, false));
    way->SetBlock(0, 0, 1);
    EXPECT_FALSE(way->IsBlock(1, 0, false, false));
    // Cells outside the grid are ignored.
    way->SetBlock(-5, -5, 1);
    way->RevertBlock(2, 100000);
}

TEST_F(GridFindWayTest, WalksStraightUntilSomethingStandsThere) {
    auto way = Load({"...#..."});
    int32_t x, y, range;
    // The wall is at 3. GetLineEndXY goes from the start and stops before it, at 2. GetLineEndXY2
    // looks from the end backwards for the first free cell, so for an end on the wall it also
    // finds 2.
    way->GetLineEndXY(0, 0, 6, 0, x, y, false, false);
    EXPECT_EQ(std::pair(x, y), std::pair(2, 0));
    way->GetLineEndXY2(0, 0, 3, 0, x, y, false, false);
    EXPECT_EQ(std::pair(x, y), std::pair(2, 0));
    // From very far, too; the line's part outside counts as blocked.
    constexpr int32_t Far = 2'000'000'000;
    // Seen from the far end, 6 is the first free cell, although the wall lies between it and the
    // start.
    way->GetLineEndXY2(0, 0, Far, 0, x, y, false, false);
    EXPECT_EQ(std::pair(x, y), std::pair(6, 0));
    way->GetLineEndXY2(-Far, 0, Far, 0, x, y, false, false);
    EXPECT_EQ(std::pair(x, y), std::pair(6, 0));
    way->GetLineEndXY2(5, -Far, 5, Far, x, y, false, false);
    EXPECT_EQ(std::pair(x, y), std::pair(5, 0));
    // The rows -1 and 1 lie outside a grid of one row, so no cell of the line is free and the
    // start itself comes back.
    for (const int32_t side : {-1, 1}) {
        way->GetLineEndXY2(-Far, side, Far, side, x, y, false, false);
        EXPECT_EQ(std::pair(x, y), std::pair(-Far, side));
    }
    // The target is already within the range of 2, so the walker stays where it is.
    way->GetTargetXY(0, 0, 2, 0, 2, x, y, range);
    EXPECT_EQ(std::tuple(x, y, range), std::tuple(0, 0, 0));
    // What comes back is the place to stand and the range left over: from 4 to 6 it is two cells,
    // and 3 - 2 = 1. With a range of 5 the place would lie beyond the wall, so it stays 4, with 5
    // - 2 = 3 left.
    way->GetTargetXY(0, 0, 6, 0, 3, x, y, range);  // two cells from the end
    EXPECT_EQ(std::tuple(x, y, range), std::tuple(4, 0, 1));
    way->GetTargetXY(0, 0, 6, 0, 5, x, y, range);  // the wall stops it
    EXPECT_EQ(std::tuple(x, y, range), std::tuple(4, 0, 3));
    // Both neighbours of the wall are free and equally far; the right one is taken. When nothing
    // valid lies within the radius, as around (3, 5), the point comes back unchanged.
    way->FindNearestValidPoint(3, 0, 1, x, y);
    EXPECT_EQ(std::pair(x, y), std::pair(4, 0));
    way->FindNearestValidPoint(3, 5, 2, x, y);
    EXPECT_EQ(std::pair(x, y), std::pair(3, 5));
}

// A raw LZMA stream after its five bytes of properties, as the scripts hold it.
static std::string MaskText(const content::Bytes& cells) {
    lzma_options_lzma options;
    lzma_lzma_preset(&options, 6);
    const lzma_filter filters[2] = {{LZMA_FILTER_LZMA1, &options}, {LZMA_VLI_UNKNOWN, nullptr}};
    // Small inputs can grow when compressed, hence the spare room. The encoder writes from the
    // position in written, which starts behind the five bytes of properties and ends as the length
    // of the stream.
    std::string stream(5 + cells.size() + 1000, '\0');
    auto* bytes = reinterpret_cast<uint8_t*>(stream.data());
    lzma_properties_encode(filters, bytes);
    size_t written = 5;
    EXPECT_EQ(
        lzma_raw_buffer_encode(filters, nullptr, cells.data(), cells.size(), bytes, &written, stream.size()),
        LZMA_OK);
    stream.resize(written);
    return StringUtil::ToBase64Str(stream);
}

TEST_F(GridFindWayTest, TakesTheScriptsMaskForAnUnknownScene) {
    const content::SceneGrid grid = Grid(8, {"..#.", "...."});
    const std::string mask = MaskText(grid.cells);
    GridFindWay way;
    // Scene 8 isn't in the configuration, so the mask is used. The way from (1, 0) to (3, 0) has
    // to go through the lower row.
    way.LoadData(8, 4, 2, mask, 7);
    EXPECT_EQ(way.Width(), 4);
    EXPECT_TRUE(way.IsBlock(2, 0, false, false));
    EXPECT_TRUE(way.FindWay(1, 0, 3, 0, false, false));

    struct Case {
        int32_t width, height, valuedCount;
        std::string mask;
    };
    // The size is too large, then too small, the count is 0, both sizes are negative though their
    // product is still 8, the mask is cut short, and the last one is no stream at all. Each has to
    // leave an empty grid where everything is blocked, even though a good one was loaded before.
    for (const Case& wrong :
         {Case{4, 3, 7, mask}, Case{3, 2, 7, mask}, Case{4, 2, 0, mask}, Case{-4, -2, 7, mask},
          Case{4, 2, 7, mask.substr(0, 12)}, Case{4, 2, 7, "/////////////w=="}}) {
        way.LoadData(8, wrong.width, wrong.height, wrong.mask, wrong.valuedCount);
        EXPECT_EQ(way.Width(), 0) << wrong.width << " " << wrong.mask;
        EXPECT_TRUE(way.IsBlock(0, 0, false, false));
        way.GenerateInflexPoints(0);
    }
    // Four characters of Base64 are three bytes, fewer than the five of the properties; this
    // throws instead of giving an empty grid.
    EXPECT_THROW(way.LoadData(8, 4, 2, "AAAA", 7), std::runtime_error);
    GridFindWay tooSmall;
    tooSmall.LoadData(8, 4, 2, mask, 3);  // fewer than there are
    EXPECT_FALSE(tooSmall.FindWay(0, 0, 3, 1, false, false));
}

TEST_F(GridFindWayTest, WaysAreReducedToTheirTurns) {
    GridFindWay way;  // 1111111 1110111 1110111 1110111 1111111
    // The wall is the middle column without its first and last row, so 35 - 3 = 32 cells have a
    // value.
    way.LoadData(9, 7, 5, "XQAAgAAAAOt8fQo6jF7////AEAAA", 32);
    ASSERT_TRUE(way.FindWay(0, 2, 6, 2, false, false));
    way.GenerateInflexPoints(0);
    // The single turn is at the lower end of the wall. With a distance of 2 the way ends at (5,
    // 3), one cell off in both directions, and 1 + 1 is within 4.
    EXPECT_THAT(Points(way), ElementsAre(std::pair(0, 2), std::pair(3, 4), std::pair(6, 2)));
    way.GenerateInflexPoints(2);
    EXPECT_EQ(Points(way).back(), std::pair(5, 3));
    ASSERT_TRUE(way.FindWay(0, 0, 6, 0, false, false));
    way.GenerateInflexPoints(0);
    EXPECT_EQ(way.GetPathLenth(), 2);
}

TEST_F(GridFindWayTest, DamagedConfigurationsGiveNoGrid) {
    const std::vector<content::SceneGrid> grids{Grid(1, {"..", ".#"}), Grid(2, {"...", "...", "..."}),
                                                Grid(1, {"....", "####", "####"})};
    ASSERT_TRUE(Read(grids));
    int32_t sceneId, width, height, valuedCount;
    // The maxima are taken separately: the width 4 comes from the third grid, but the count 9 from
    // the second, which is free throughout; the third has only 4.
    RSceneLogicDatas::GetMaxSizeSceneInfo(sceneId, width, height, valuedCount);
    EXPECT_EQ(std::tuple(sceneId, width, height, valuedCount), std::tuple(1, 4, 3, 9));
    std::array<uint8_t, 6> blocks{9, 9, 9, 9, 9, 9};
    // The first call gives a wrong count, 4 instead of 3. The second would need room for 9 cells
    // where there are 6.
    EXPECT_FALSE(RSceneLogicDatas::TryGetBlocks(1, 2, 2, 4, blocks));
    EXPECT_FALSE(RSceneLogicDatas::TryGetBlocks(2, 3, 3, 9, blocks));
    ASSERT_TRUE(RSceneLogicDatas::TryGetBlocks(1, 2, 2, 3, blocks));  // the first of its number stays
    EXPECT_THAT(blocks, ElementsAre(1, 1, 1, 0, 9, 9));

    content::Configuration configuration;
    configuration.grids = grids;
    const content::Bytes whole = configuration.Write();
    const base::ByteReader section = base::ReadSections(whole, 14).readers.at(13);
    // Cuts the section at every length. The answers aren't checked, as a short section may still
    // hold a whole grid; the calls just have to come back.
    for (size_t size = 0; size < section.Left(); ++size) {
        RSceneLogicDatas::ReadDataInBuffer(section.Part(0, int64_t(size)));
        RSceneLogicDatas::TryGetBlocks(1, 2, 2, 3, blocks);
    }
}

// The same answer as from looking at every step of the line.
TEST_F(GridFindWayTest, LooksOnlyWhereALineCrossesTheGrid) {
    auto way = Load({"..#....", "#...#..", ".......", "#######"});
    // Without a seed the generator gives the same numbers on each run, so a failure can be
    // repeated.
    std::mt19937 random;
    std::uniform_int_distribution<int32_t> any(-30, 30);
    for (int i = 0; i < 20'000; ++i) {
        const int32_t x = any(random), y = any(random), endX = any(random), endY = any(random);
        // The start is the answer when no cell of the line is free.
        std::pair expected(x, y);
        const double dx = x - endX, dy = y - endY, length = std::hypot(dx, dy);
        // Goes from the end towards the start in steps of one cell and takes the first free one.
        // The start isn't looked at, since step stays below length; when both are the same cell
        // the loop doesn't run at all.
        for (int step = 0; step < length; ++step) {
            const std::pair at(int32_t(std::nearbyint(endX + step / length * dx)),
                               int32_t(std::nearbyint(endY + step / length * dy)));
            if (way->IsBlock(at.first, at.second, false, false)) continue;
            expected = at;
            break;
        }
        int32_t foundX, foundY;
        way->GetLineEndXY2(x, y, endX, endY, foundX, foundY, false, false);
        ASSERT_EQ(std::pair(foundX, foundY), expected) << x << ' ' << y << ' ' << endX << ' ' << endY;
    }
}

TEST_F(GridFindWayTest, DamagedSizesMakeNoRoom) {
    content::Configuration configuration;
    configuration.grids = {Grid(1, {"..", ".."}), Grid(2, {"...", "...", "..."})};
    content::Bytes bytes = configuration.Write();
    const auto section = base::ReadSections(bytes, 14).readers.at(13);
    // The section is the last one, so its start follows from what is left to read in it.
    const size_t start = bytes.size() - section.Left();
    // After the head of two sections: count, record length, then width and height behind eight bytes.
    const size_t infos = start + 4 + 2 * 8;
    ASSERT_EQ(bytes[infos], 2);
    // Records are 18 bytes long. In the second these are the high bytes of width and height, which
    // turns 3 into 0x7f03, or 32515. The reader has to leave that grid out and keep the first, so
    // the largest size is 2 by 2.
    bytes[infos + 4 + 18 + 9] = 0x7f;
    bytes[infos + 4 + 18 + 11] = 0x7f;
    const auto read = [&] {
        return RSceneLogicDatas::ReadDataInBuffer(base::ReadSections(bytes, 14).readers.at(13));
    };
    EXPECT_TRUE(read());
    int32_t sceneId, width, height, valuedCount;
    RSceneLogicDatas::GetMaxSizeSceneInfo(sceneId, width, height, valuedCount);
    EXPECT_EQ(std::tuple(sceneId, width, height, valuedCount), std::tuple(1, 2, 2, 4));

    // With a record length of 0 all records would lie on top of each other, so the whole section
    // is refused. The log has to stay short in spite of the damage.
    bytes[infos + 2] = 0;  // all records in one place
    EXPECT_FALSE(read());
    EXPECT_LT(world.log.size(), 5u);
}

TEST(GridFindWay, ScriptsLeaveOutTheFlags) {
    test::ScriptState script;
    LuaBinder::Bind(*script.state);
    // A new grid has no cells, so there is no way, and everything counts as blocked. Flags left
    // out at the end of a call are filled in by the binding.
    EXPECT_EQ(script.Eval("g = GridFindWay.New() return g:FindWay(0, 0, 1, 1), g.Width, g:GetPathLenth()"),
              "false,0,0");
    // The zeros hold the places of the out parameters, and the results come back as return values.
    // On an empty grid that is the start, with a range of 0.
    EXPECT_EQ(script.Eval("return g:GetLineEndXY(3, 4, 5, 6, 0, 0, true)"), "3,4");
    EXPECT_EQ(script.Eval("return g:GetTargetXY(3, 4, 5, 6, 9, 0, 0, 0)"), "3,4,0");
    EXPECT_THAT(script.Eval("return g:GetPathPoint(0, 0, 0)"), testing::HasSubstr("no such point"));
    // Without the two places the call fits no overload; the '2' counts g and the index.
    EXPECT_THAT(script.Eval("return g:GetPathPoint(0)"), testing::HasSubstr("'2'"));
}
