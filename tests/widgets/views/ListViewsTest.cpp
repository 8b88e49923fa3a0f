// Lists of which only the visible cells exist.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "engine/AuthoredData.h"
#include "support/RectWorld.h"
#include "widgets/views/PageViewSimpleDelegate.h"

using engine::Ref;
using engine::SceneObject;
using engine::Vector2;
using Kestrel::ListView;
using nlohmann::json;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Checks list views that keep cell objects only for the part in view: grids, linear lists and
// pages. Open builds a view with its scrolling content and an inactive cell template from JSON,
// supplies the count and names each refreshed cell after its index. The tests then scroll, jump,
// drag, resize or reload, let the world step, and read the outcome from the names and places of
// the live cells. A second thread runs through act and actAt: a test leaves a piece of code there,
// and the callbacks of the list run it once, in the middle of the list's own work.
class Lists : public testing::Test, protected test::RectWorld {
protected:
    // A list of `type` with these fields in a view of this size.
    void Open(const char* type, json fields, Vector2 size, int32_t count, const char* original = "original") {
        // The caller's fields become the third component, so one helper serves all three kinds of
        // list. The argument is taken by value, so adding the type leaves the caller's JSON as it
        // was.
        fields["type"] = type;
        json data = {{"name", "view"},
                     {"components",
                      {{{"type", "Engine.RectTransform"}, {"sizeDelta", {size.x, size.y}}},
                       {{"type", "Engine.UI.ScrollRect"}, {"content", "content#0"}},
                       fields,
                       {{"type", "PageViewSimpleDelegate"}, {"cellTemplate", original}}}},
                     {"children",
                      {{{"name", "content"}, {"components", {{{"type", "Engine.RectTransform"}}}}},
                       {{"name", "original"},
                        {"active", false},
                        {"components", {{{"type", "Engine.RectTransform"}}}}}}}};
        // Index 3 is the delegate, after the rect transform, the scroll rect and the list itself.
        // A component put in front of it would shift this and give the field to another one.
        data["components"][3]["highSensitivity"] = true;
        auto frame = engine::ReadTree(data, engine::ResolvePackaged, false);
        frame->SetParent(canvas, false);
        view = frame->Get<ListView>();
        scroll = frame->Get<ScrollRect>();
        cells = frame->Get<PageViewSimpleDelegate>();
        cells->NumberOfCellsDel = PageNumberOfCellsDelegate([this] {
            ++asked;
            Act("count");
            return number;
        });
        cells->CellRefreshDel = PageCellRefreshDelegate([this](int32_t index, const Ref<SceneObject>& cell) {
            // The name is the only record of which index a cell shows; Live and PlaceInView both
            // read it back. A test that renames cells would break them.
            cell->SetName(std::to_string(index));
            Act("cell");
        });
        number = count;
        world.Step();  // it starts
        view->Reload({});
        world.Step();
    }
    // Runs the pending act if the callback named by `at` is the chosen one. The act is taken out
    // before it is called, so a callback that is entered again from within it, or asked again
    // after it threw, does not run it twice.
    void Act(std::string_view at) {
        if (at == actAt)
            if (auto now = std::exchange(act, nullptr)) now();
    }
    // After the list was scrolled there: from the left, from the bottom.
    std::vector<int> At(float x, float y) {
        scroll->SetNormalizedPosition({x, y});
        world.Step();
        return Live();
    }
    // While it is scrolled from its top, at two places where floats round its ends apart, and at its bottom.
    size_t MostLive() {
        size_t most = 0;
        // The distance the content can travel. Position 1 is the top, so `at` units down is 1 - at
        // / hidden, and the last start, 150 before the end, runs up to just short of the bottom.
        const float hidden = ContentSize().y - scroll->View()->Rect().height;
        for (const float start : {0.0f, 65250.0f, 75990.0f, hidden - 150})
            for (float at = start; at < start + 150; at += 15)
                most = std::max(most, At(0, 1 - at / hidden).size());
        return most;
    }
    // 100 cells of 100, 10 apart, in a view of 310.
    void OpenLong(const char* type, int axis) {
        // A grid takes its spacing as a pair, the other two as a single number.
        const json spacing = type == std::string("Kestrel.GridView") ? json::array({10, 10}) : json(10);
        Open(type,
             {{"scrollDirection", axis},
              {"pageDirection", axis},
              {"spacing", spacing},
              {"cellSize", {100, 100}},
              {"pageSize", {100, 100}},
              {"scaleRange", 0}},
             axis ? Vector2{100, 310} : Vector2{310, 100}, 100);
        scroll->horizontal = !axis;
        scroll->vertical = axis;
        isFromTop = axis && view->CountsFromTop();
        isPages = type == std::string("Kestrel.PageView");
        this->axis = axis;
        view->GetCellSizeDel = GetCellSizeDelegate([this](int32_t) {
            // Shares its counter with the count callback, so a zero in `asked` rules out both
            // questions.
            ++asked;
            return Vector2{100, 100};
        });
        view->Reload({});
        world.Step();
    }
    // How far the cell stands from where the first one does at the beginning.
    float Shown(int index) const {
        const engine::Rect place = PlaceInView(index), &in = scroll->View()->Rect();
        const float length = axis ? in.height : in.width, from = axis ? place.y : place.x;
        // From the top, a cell with its lower edge at 210 in a view of 310 gives 310 - 210 - 100 =
        // 0. The first page begins in the middle, (310 - 100) / 2 = 105 in, so that much is taken
        // off for pages.
        return (isFromTop ? length - from - 100 : from) - (isPages ? (length - 100) / 2 : 0);
    }
    std::vector<int> Live() const {
        std::vector<int> indices;
        for (const auto& cell : view->ActiveCells()) indices.push_back(std::stoi(cell->Name()));
        return indices;
    }
    static std::vector<int> Span(int first, int last) {
        std::vector<int> all;
        for (int i = first; i <= last; ++i) all.push_back(i);
        return all;
    }
    Vector2 ContentSize() const { return scroll->content->SizeDelta(); }
    size_t Made() const { return scroll->content->Owner().Children().size(); }
    // Gives the lower left corner of the cell, measured from the lower left corner of the view,
    // with the cell's own size. If no live cell has this index the result is a rect of zeros.
    engine::Rect PlaceInView(int index) const {
        for (const auto& cell : view->ActiveCells())
            if (cell->Name() == std::to_string(index)) {
                // World corner 0 is the lower left one. Going through world space takes in the
                // scrolling of the content and any scale on the cell.
                const engine::Vector3 low =
                    scroll->View()->InverseTransformPoint(cell->Transform().AsRect()->WorldCorners()[0]);
                const engine::Rect &own = cell->Transform().AsRect()->Rect(), &in = scroll->View()->Rect();
                return {low.x - in.x, low.y - in.y, own.width, own.height};
            }
        return {};
    }

    Ref<ListView> view;
    Ref<ScrollRect> scroll;
    Ref<PageViewSimpleDelegate> cells;
    int32_t number = 0;
    int axis = 0, asked = 0;  // for the count or a size
    bool isFromTop = false, isPages = false;
    std::string actAt;
    std::function<void()> act;
};

TEST_F(Lists, APageStandsInTheMiddleBetweenSmallerOnes) {
    Open("Kestrel.PageView", {{"pageSize", {300, 200}}, {"spacing", 20}, {"snapping", true}}, {500, 200}, 5);
    auto pages = engine::Cast<Kestrel::PageView>(view);
    // Five pages of 300 and four gaps of 20 make 1580; a margin of 100 at both ends lets the first
    // and the last page reach the middle of a view of 500.
    EXPECT_EQ(ContentSize(), (Vector2{1780, 200}));
    // The content travels 1780 - 500 = 1280, which is four steps of 320, so 0.25 is exactly one
    // page. There the view covers 320 to 820: page 0 ends at 400 and page 2 begins at 740, so
    // three are live.
    const std::tuple<float, int, int, int> cases[] = {
        {0, 0, 1, 0}, {0.25, 0, 2, 1}, {0.5, 1, 3, 2}, {1, 3, 4, 4}};
    for (auto [at, first, last, middle] : cases) {
        EXPECT_EQ(At(at, 0), Span(first, last)) << at;
        EXPECT_EQ(pages->ActiveCellsMiddleIndex(), middle) << at;
        EXPECT_NEAR(PlaceInView(middle).x, 100, 0.01) << at;
    }
    EXPECT_NEAR(view->ActiveCells().back()->Transform().LocalScale().x, 1, 1e-4);
    // The view still stands on page 4 here, so the front cell is page 3, one page away from the
    // middle and scaled down.
    EXPECT_NEAR(view->ActiveCells().front()->Transform().LocalScale().x, 0.7, 1e-4);

    // Half way between two it goes to the even one.
    for (auto [from, to] : {std::pair{1.5f, 2.0f}, {2.5f, 2.0f}, {3.6f, 4.0f}}) {
        // Five pages have four steps between them, hence the division by 4: 1.5 stands half way
        // between pages 1 and 2.
        scroll->SetNormalizedPosition({from / 4, 0});
        world.Steps(900);
        EXPECT_NEAR(scroll->NormalizedPosition().x, to / 4, 1e-4) << from;
    }
    // Once it has snapped, the content must not creep; the positions are compared exactly, not
    // nearly.
    const auto rest = scroll->content->AnchoredPosition();
    world.Steps(10);
    EXPECT_EQ(scroll->content->AnchoredPosition(), rest);
    view->JumpToIndex(1, 0, -1);
    world.Step();
    EXPECT_NEAR(PlaceInView(1).x, 100, 0.01);
}

TEST_F(Lists, AGridHasRowsFromTheTop) {
    json grid = {
        {"scrollDirection", 1}, {"cellSize", {100, 100}}, {"spacing", {10, 10}}, {"arrangeCount", 3}};
    Open("Kestrel.GridView", grid, {320, 220}, 7);
    // Seven cells in rows of three need three rows, and 3 * 100 + 2 * 10 = 320 in both directions.
    EXPECT_EQ(ContentSize(), (Vector2{320, 320}));
    EXPECT_EQ(At(0, 1), Span(0, 5));
    // Places count from the bottom: the top row of a view of 220 has its lower edge at 220 - 100 =
    // 120.
    EXPECT_EQ(PlaceInView(1), (engine::Rect{110, 120, 100, 100}));
    // Half of the 100 it can travel: the view covers 50 to 270, which cuts row 0 and reaches row
    // 2, beginning at 220.
    EXPECT_EQ(At(0, 0.5), Span(0, 6));
    EXPECT_EQ(At(0, 0), Span(3, 6));
    view->JumpToIndex(0, 0, -1);
    world.Step();
    EXPECT_EQ(Live(), Span(0, 5));

    grid["fillDirection"] = 1;
    Open("Kestrel.GridView", grid, {320, 220}, 7);
    At(0, 1);
    // With the other fill direction the first cell stands at the right end of its row, 2 * 110 =
    // 220.
    EXPECT_EQ(PlaceInView(0), (engine::Rect{220, 120, 100, 100}));
}

TEST_F(Lists, CellsOfDifferentLengthsFollowEachOther) {
    for (const bool vertical : {false, true}) {
        Open("Kestrel.LinearView", {{"scrollDirection", int(vertical)}, {"spacing", 10}}, {200, 200}, 4);
        EXPECT_THAT(Live(), IsEmpty()) << "cells without a length";
        view->GetCellSizeDel = GetCellSizeDelegate([](int32_t index) {
            // Lengths of 50, 100, 150 and 200.
            return Vector2{50, 50} * float(index + 1);
        });
        view->Reload({});
        world.Step();
        // The lengths add up to 500 and the spacing is counted once for each of the four cells,
        // not only between them, which gives 540.
        EXPECT_EQ(ContentSize(), (vertical ? Vector2{200, 540} : Vector2{540, 200}));
        // The vertical list begins at the bottom, so position 0 is the beginning along both axes
        // and one set of numbers serves for both.
        EXPECT_EQ(At(0, 0), Span(0, 2));
        EXPECT_EQ(At(0.5, 0.5), Span(1, 3));
        EXPECT_EQ(At(1, 1), Span(3, 3));
        view->JumpToIndex(2, 0, -1);
        world.Step();
        const auto place = PlaceInView(2);
        EXPECT_NEAR(vertical ? place.y : place.x, 0, 0.01);
        EXPECT_EQ(vertical ? place.height : place.width, 150);
    }
}

TEST_F(Lists, AJumpEndsWhereTheListDoes) {
    Open("Kestrel.GridView", {{"cellSize", {100, 100}}}, {1000, 100}, 20);
    At(0, 0);
    // Cell 19 can't reach the left edge of the view, since only 1000 of the 2000 can be scrolled.
    // The last argument is the time the jump takes: with 1 it is still moving after 57 steps,
    // while -1 elsewhere lands within one.
    view->JumpToIndex(19, 0, 1);
    world.Steps(57);
    EXPECT_TRUE(view->IsJumping());
    world.Steps(6);
    EXPECT_FALSE(view->IsJumping());
    EXPECT_EQ(scroll->NormalizedPosition().x, 1);
    EXPECT_EQ(Live(), Span(10, 19));

    // The second argument scrolls on past the start of the cell: 3 * 100 + 50 = 350, which leaves
    // cell 4 at 400 - 350 = 50.
    view->JumpToIndex(3, 50, -1);
    world.Step();
    EXPECT_NEAR(PlaceInView(4).x, 50, 0.01);

    number = 0;
    bool isDone = false;
    // An empty list must still finish its reload and drop the jump, or a caller waiting for either
    // would wait forever.
    view->Reload(Callback([&] { isDone = true; }));
    view->JumpToIndex(5, 0, -1);
    world.Step();
    EXPECT_TRUE(isDone);
    EXPECT_FALSE(view->IsJumping());
    EXPECT_EQ(ContentSize(), (Vector2{1000, 100}));
    // A negative count is treated as an empty list.
    number = -1;
    view->Reload({});
    world.Step();
    EXPECT_THAT(Live(), IsEmpty());
    EXPECT_THAT(world.log, IsEmpty());
}

TEST_F(Lists, TheEndOfAGridIsAPlaceToRestToo) {
    // Ten cells of 100 let the content travel 760 or 740. Neither is a multiple of 100, and the
    // one lies nearer to 800, out of reach, the other nearer to 700. Both must rest at the end
    // itself, not snap back from it.
    for (const float length : {240.0f, 260.0f})
        for (const bool vertical : {false, true}) {
            json grid = {{"scrollDirection", int(vertical)}, {"cellSize", {100, 100}}, {"snapping", true}};
            Open("Kestrel.GridView", grid, {length, length}, 10);
            auto rests = [&](int cell, float expected) {
                world.Steps(300);
                const auto place = PlaceInView(cell);
                EXPECT_NEAR(vertical ? length - place.y - 100 : place.x, expected, 0.01)
                    << length << vertical << cell;
            };
            view->JumpToIndex(9, 0, -1);
            rests(9, length - 100);
            // This stops at 430, and snapping pulls it to the nearest cell start, 400.
            view->JumpToIndex(4, 30, -1);
            rests(4, 0);
        }
}

// All kinds of lists, along both axes: cells of 100 with 10 between them.
TEST_F(Lists, AReloadKeepsThePlace) {
    for (const char* type : {"Kestrel.GridView", "Kestrel.LinearView", "Kestrel.PageView"})
        for (const int axis : {0, 1}) {
            SCOPED_TRACE(type + std::to_string(axis));
            OpenLong(type, axis);
            auto reload = [&](int32_t count) {
                number = count;
                view->Reload({});
                world.Step();
            };
            EXPECT_NEAR(Shown(0), 0, 0.01) << "it begins at its beginning";
            view->JumpToIndex(50, 30, -1);
            world.Step();
            // Growing, shrinking and an unchanged count: cell 50 exists in all of them, so it must
            // stay where it was.
            for (const int32_t count : {300, 1000, 100, 100}) {
                reload(count);
                EXPECT_NEAR(Shown(50), -30, 0.01) << count;
            }
            reload(20);
            // The place is gone with only 20 cells. The last one then ends at the end of the view,
            // at 310 - 100 = 210, or 200 where a spacing follows it too, hence the tolerance of
            // 11; a page stands in the middle.
            EXPECT_NEAR(Shown(19), isPages ? 0 : 200, 11) << "the last one, at the end of the view";
            // The jump is asked while the list still has 20 cells; cell 70 comes only with the
            // reload that follows.
            view->JumpToIndex(70, 0, -1);
            reload(90);
            EXPECT_NEAR(Shown(70), 0, 0.01) << "the jump wins";

            // Under the finger it neither leaps nor flies off.
            auto event = std::make_shared<PointerEventData>();
            event->dragging = true;
            scroll->OnBeginDrag(event);
            for (int i = 1; i <= 20; ++i) {
                event->position = Vector2{1, 1} * float(-2 * i);
                scroll->OnDrag(event);
                // Counts run from 90 to 139, for example 127 and then 114, so the content changes
                // its length at nearly every drag step while cell 70 stays in the list.
                reload(90 + i * 37 % 50);
                const bool comesFromTop = axis && view->CountsFromTop();
                // The finger moves down and to the left. That takes a cell farther from the top,
                // but nearer to the left or the bottom, hence the two signs.
                EXPECT_NEAR(Shown(70), comesFromTop ? 2 * i : -2 * i, 0.1) << i;
                // A reload that moves the content to keep the place must not be taken for a
                // movement of the finger.
                EXPECT_LT(std::fabs(axis ? scroll->velocity.y : scroll->velocity.x), 130);
            }
            event->dragging = false;
            scroll->OnEndDrag(event);
        }
    EXPECT_THAT(world.log, IsEmpty());
}

TEST_F(Lists, FollowsItsViewWithoutAskingForSizes) {
    for (const char* type : {"Kestrel.GridView", "Kestrel.LinearView", "Kestrel.PageView"})
        for (const int axis : {0, 1}) {
            SCOPED_TRACE(type + std::to_string(axis));
            OpenLong(type, axis);
            auto resize = [&](float length) {
                view->Transform().AsRect()->SetSizeDelta(axis ? Vector2{100, length} : Vector2{length, 100});
            };
            view->JumpToIndex(50, 30, -1);
            world.Step();
            // From here on only the size of the view changes; the list has to manage with the
            // lengths it already knows.
            asked = 0;
            int told = 0;
            // Between the steps of the list and of the scroll rect, too.
            engine::Current().tweens.To(310, 700, 0.3f, resize, {});
            for (int i = 0; i < 30; ++i) {
                world.Step();
                EXPECT_NEAR(Shown(50), -30, 0.01) << i;
            }
            world.Step();
            // In 700, with cell 50 at -30 and a pitch of 110, cell 56 begins at 630. A page 50 at
            // 270 has three on either side. Both make seven.
            EXPECT_EQ(Live().size(), 7u);
            resize(310);
            world.Steps(30);
            EXPECT_NEAR(Shown(50), -30, 0.01);
            EXPECT_EQ(asked, 0);

            view->Owner().SetActive(false);
            // Asked while the list is inactive, the reload has to wait, and it must be told
            // exactly once after the list is active again.
            view->Reload(Callback([&] { ++told; }));
            resize(500);
            world.Step();
            view->Owner().SetActive(true);
            world.Steps(2);
            EXPECT_EQ(told, 1);
            EXPECT_NEAR(Shown(50), -30, 0.01);

            // Nothing before the first reload.
            auto fresh = engine::Instantiate(&view->Owner(), canvas);
            const Vector2 size = fresh->Get<ScrollRect>()->content->SizeDelta();
            fresh->Transform().AsRect()->SetSizeDelta({900, 900});
            world.Steps(3);
            EXPECT_EQ(fresh->Get<ScrollRect>()->content->SizeDelta(), size);
            engine::DestroyImmediate(fresh);
        }
    EXPECT_THAT(world.log, IsEmpty());
}

TEST_F(Lists, TenThousandCellsNeedTwenty) {
    Open("Kestrel.GridView",
         {{"scrollDirection", 1}, {"cellSize", {100, 100}}, {"spacing", {10, 10}}, {"arrangeCount", 4}},
         {430, 430}, 10000);
    // Four rows of 100 with three gaps of 10 fill the 430 exactly: 16 cells.
    EXPECT_EQ(At(0, 1), Span(0, 15));
    EXPECT_EQ(Made(), 16u);
    // Moves the content up by 50. The rest of row 0 is still in view and row 4, from 440 on, comes
    // in: five rows, 20 cells.
    scroll->content->SetAnchoredPosition(scroll->content->AnchoredPosition() + Vector2{0, 50});
    world.Step();
    EXPECT_EQ(Live(), Span(0, 19));
    EXPECT_EQ(MostLive(), 20u);
    EXPECT_EQ(At(0, 0), Span(9984, 9999));
    EXPECT_EQ(At(0, 1), Span(0, 15));
    // The trip over all 10000 cells made no object beyond the 20 that were live at once.
    EXPECT_EQ(Made(), 20u);
}

// Here whole cells fill the view: one more is enough wherever it stands.
TEST_F(Lists, FarDownAListNeedsNoMoreCellsThanAtItsTop) {
    Open("Kestrel.GridView", {{"scrollDirection", 1}, {"cellSize", {100, 45}}, {"arrangeCount", 4}},
         {400, 450}, 10000);
    // Ten rows of 45 fill the 450; cut at both ends that makes eleven rows of four.
    EXPECT_EQ(MostLive(), 44u);
    for (const float length : {45.0f, 33.3f}) {
        Open("Kestrel.PageView", {{"pageDirection", 1}, {"pageSize", {100, length}}, {"scaleRange", 0}},
             {100, length * 10}, 10000);
        EXPECT_EQ(MostLive(), 11u) << length;
        Open("Kestrel.LinearView", {{"scrollDirection", 1}}, {100, length * 10}, 10000);
        view->GetCellSizeDel = GetCellSizeDelegate([length](int32_t) { return Vector2{100, length}; });
        view->Reload({});
        world.Step();
        EXPECT_EQ(MostLive(), 11u) << length;
    }
}

TEST_F(Lists, WithoutAPitchNothingIsShown) {
    for (const char* type : {"Kestrel.GridView", "Kestrel.PageView"}) {
        // No size is given for the cells, and the grid gets 0 cells to a row. With so many cells,
        // a division by such values must neither fill the view nor log an error.
        Open(type, {{"snapping", true}, {"arrangeCount", 0}}, {300, 300}, 10000);
        EXPECT_THAT(Live(), IsEmpty());
    }
    EXPECT_THAT(world.log, IsEmpty());
}

// Whatever happens inside a callback, what was asked last is shown.
TEST_F(Lists, AScriptMayDoAnythingWhileItIsAsked) {
    auto open = [&] { Open("Kestrel.GridView", {{"cellSize", {100, 100}}}, {300, 100}, 10); };
    std::vector<std::string> told;
    auto tell = [&](const char* what) { return Callback([&told, what] { told.push_back(what); }); };
    for (const char* place : {"count", "cell", "told"}) {
        actAt = place;
        auto reload = [&] {
            view->Reload(Callback([&] {
                told.push_back("first");
                Act("told");
            }));
            world.Steps(3);
        };
        // The list is opened before the act is set, so the first reload in Open does not use it
        // up.
        open();
        told.clear();
        act = [&] {
            number = 2;
            view->Reload(tell("second"));
        };
        reload();
        EXPECT_EQ(Live(), Span(0, 1)) << place;
        // While a cell is refreshed the first reload is far enough to be told, and the second
        // follows. During the count the second replaces the first. From the first one's own
        // callback only that one is heard, though the two cells do appear.
        if (actAt == "cell")
            EXPECT_THAT(told, ElementsAre("first", "second"));
        else
            EXPECT_THAT(told, ElementsAre(actAt == "told" ? "first" : "second"));

        open();
        act = [&] { view->JumpToIndex(9, 0, -1); };
        reload();
        EXPECT_EQ(Live(), Span(7, 9)) << place;

        open();
        act = [&] { view->Owner().SetActive(false); };
        reload();
        view->Owner().SetActive(true);
        At(0, 0);
        // Cells 0 to 2 fill the 300; cell 3, which begins right at the edge, is live too.
        EXPECT_EQ(Live(), Span(0, 3)) << place;

        for (const bool atOnce : {false, true}) {
            open();
            // A cell that was fetched but not yet put into the content would remain as a root when
            // the list dies, so the roots are counted before and after.
            const size_t roots = world.engine.Roots().size();
            act = [&] {
                if (atOnce)
                    engine::DestroyImmediate(&view->Owner());
                else
                    engine::Destroy(&view->Owner());
            };
            reload();
            EXPECT_FALSE(view);
            EXPECT_EQ(world.engine.Roots().size(), roots) << place << " left a cell behind";
        }
    }
    EXPECT_THAT(world.log, IsEmpty());

    // The lengths of the cells are asked for, too.
    const std::pair<std::function<void()>, std::vector<int>> acts[] = {
        {[&] {
             number = 2;
             view->Reload({});
         },
         Span(0, 1)},
        {[&] { view->JumpToIndex(9, 0, -1); }, Span(6, 9)},
        {[&] { engine::DestroyImmediate(&view->Owner()); }, {}}};
    for (const auto& [now, shown] : acts) {
        Open("Kestrel.LinearView", {}, {300, 100}, 10);
        view->GetCellSizeDel = GetCellSizeDelegate([&](int32_t index) {
            // Index 5 is in the middle of the measuring, when some lengths are known and others
            // are not.
            if (index == 5) Act("size");
            return Vector2{100, 100};
        });
        actAt = "size";
        act = now;
        view->Reload({});
        world.Steps(3);
        EXPECT_EQ(view ? Live() : std::vector<int>(), shown);
    }
    EXPECT_THAT(world.log, IsEmpty());

    // One that fails is asked again.
    open();
    actAt = "count";
    // The act is spent when it throws, so the count succeeds when it is asked again at the next
    // step, and the error is logged once.
    act = [] { throw std::runtime_error("no count"); };
    number = 1;
    view->Reload({});
    world.Steps(2);
    EXPECT_EQ(world.CountLogged("no count"), 1);
    EXPECT_EQ(Live(), Span(0, 0));
}

TEST_F(Lists, AQuickFingerTurnsAPageButNotTheSecondOne) {
    Open("Kestrel.PageView", {{"pageSize", {300, 100}}}, {300, 100}, 4);
    auto first = std::make_shared<PointerEventData>(), second = std::make_shared<PointerEventData>();
    first->dragging = second->dragging = true;
    cells->OnBeginDrag(first);
    cells->OnBeginDrag(second);
    // Fast enough to turn a page, but lifting the second finger must not use it: only the pointer
    // that began the drag may end it.
    scroll->velocity = {-50, 0};
    cells->OnEndDrag(second);
    EXPECT_FALSE(view->IsJumping());
    cells->OnEndDrag(first);
    EXPECT_TRUE(view->IsJumping());
}

// The owner gets back what its list can't take any more.
TEST_F(Lists, ACellHandedOutWhileItsListDiesIsTakenBack) {
    for (const bool dies : {true, false}) {
        // Opened with no cells, so that the first one is asked for only after the delegates below
        // are in place.
        Open("Kestrel.GridView", {{"cellSize", {100, 100}}}, {300, 100}, 0);
        auto cell = SceneObject::Create("cell");
        std::vector<std::string> back;
        view->CellCountDel = ListView::CellCountDelegate([] { return 1; });
        view->GetCellDel = ListView::GetCellDelegate([&](int32_t) {
            // Destroys the list, or only its content, and still hands out a cell, which then has
            // nowhere to go and must come back with its index.
            engine::DestroyImmediate(dies ? &view->Owner() : &scroll->content->Owner());
            return cell;
        });
        view->RecycleCellDel =
            ListView::RecycleCellDelegate([&](int32_t index, const Ref<SceneObject>& object) {
                back.push_back(object->Name() + std::to_string(index));
            });
        view->Reload({});
        world.Steps(2);
        EXPECT_THAT(back, ElementsAre("cell0"));
        EXPECT_THAT(world.log, IsEmpty());
    }
}

TEST_F(Lists, SnapsAgainThoughTheEndOfADragWasNotTold) {
    Open("Kestrel.PageView", {{"pageSize", {300, 100}}, {"snapping", true}, {"snapSpeed", 5}}, {300, 100}, 4);
    auto event = std::make_shared<PointerEventData>();
    event->dragging = true;
    view->OnBeginDrag(event);
    // Four pages of 300 travel 900, so this is 360 along; the nearest page begins at 300, which is
    // 1/3.
    scroll->SetNormalizedPosition({0.4f, 0});
    world.Steps(60);
    EXPECT_NEAR(scroll->NormalizedPosition().x, 0.4, 1e-4);
    // Only the event changes; OnEndDrag is not called. The list has to notice by itself that the
    // drag is over.
    event->dragging = false;
    world.Steps(300);
    EXPECT_NEAR(scroll->NormalizedPosition().x, 1 / 3.0, 1e-4);
}

TEST_F(Lists, PagesOfNextToNoSizeAreCountedAllTheSame) {
    // 300 / 1e-20 is far beyond what an int32_t holds, so the number of pages in view must be
    // bounded before it becomes an index.
    Open("Kestrel.PageView", {{"pageSize", {1e-20f, 100}}}, {300, 100}, 5);
    EXPECT_EQ(Live(), Span(0, 4));
}

TEST_F(Lists, OneThatIsItsOwnCellStaysEmpty) {
    for (const char* original : {"", "content"}) {
        Open("Kestrel.GridView", {{"cellSize", {10, 10}}}, {100, 100}, 30, original);
        EXPECT_TRUE(world.Logged("the cell template holds its list: view")) << original;
        EXPECT_EQ(Made(), 0u);
        // Emptied so that the next template has to log its own message.
        world.log.clear();
    }
}

TEST_F(Lists, CellsAreUsedAgainButForDeadOnes) {
    Open("Kestrel.PageView", {{"pageSize", {100, 100}}, {"scaleRange", 0}}, {300, 100}, 50);
    At(0, 0);
    At(0.5, 0);
    const size_t made = Made();
    // Goes over a copy, since destroying a child changes the list of children. It removes the
    // spare cells and one that is in use, so the list has to do without both.
    for (auto& child : std::vector(scroll->content->Owner().Children()))
        if (!child->IsActiveSelf() || child->Name() == "25") engine::DestroyImmediate(child);
    At(0, 0);
    EXPECT_EQ(Live(), Span(0, 2));
    EXPECT_LE(Made(), made);

    // With no cells left all of them are given back, but only one may be kept for later. The limit
    // is static and shared with other tests, so it is set back to 100 before the checks.
    PageViewSimpleDelegate::MaxFreeObjCount = 1;
    number = 0;
    view->Reload({});
    world.Steps(2);
    PageViewSimpleDelegate::MaxFreeObjCount = 100;
    EXPECT_EQ(Made(), 1u);
    EXPECT_TRUE(world.Logged("MaxFreeObjCount 1 needs to be expanded"));
}

}  // namespace
