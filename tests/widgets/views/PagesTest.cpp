// Lists over the recycling scroller, and pages turned by fingers and toggles.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "engine/AuthoredData.h"
#include "support/RectWorld.h"
#include "widgets/views/ListViewDelegate.h"
#include "widgets/views/ListViewPageScroll.h"
#include "widgets/views/ListViewSimpleDelegate.h"
#include "widgets/views/PageViewSimpleDelegate.h"

using engine::Ref;
using engine::SceneObject;
using ListScroller::UI::RecyclingScroller;
using nlohmann::json;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Checks a scroller that uses its cells again, and the component that turns its pages by drags and
// toggles. Scrolling::Open builds the view from JSON, adds these three toggles as children that
// the page component refers to by name, and wires the count and the refresh callback. Tests change
// the count or the callbacks, reload, jump or drag, step the world and look at which cells are
// active, which page is current and which toggle is on. As each refresh may run a stored act, a
// test can also interfere while the list is being filled. The last test does the same page turns
// over the other family of list views.
constexpr const char* Toggles = R"([{"name": "a", "components": [{"type": "Engine.UI.Toggle"}]},
    {"name": "b", "components": [{"type": "Engine.UI.Toggle"}]},
    {"name": "c", "components": [{"type": "Engine.UI.Toggle"}]}])";

// 30 cells of 40 in a view of 200, 10 to a page.
class Scrolling : public testing::Test, protected test::RectWorld {
protected:
    void Open(bool vertical = true) {
        json data = json::parse(R"({"name": "view", "components": [
            {"type": "Engine.RectTransform", "sizeDelta": [200, 200]},
            {"type": "Engine.UI.ScrollRect", "content": "content#0"},
            {"type": "ListScroller.UI.RecyclingScroller"},
            {"type": "ListViewSimpleDelegate", "cellTemplate": "original#1"},
            {"type": "ListViewPageScroll", "pageCellNumber": 10, "pageToggles": ["a#1", "b#1", "c#1"]}],
          "children": [{"name": "content", "components": [{"type": "Engine.RectTransform"}]},
            {"name": "original", "active": false, "components": [
              {"type": "Engine.RectTransform", "sizeDelta": [40, 40]}, {"type": "ListViewCell"}]}]})");
        for (const json& toggle : json::parse(Toggles)) data["children"].push_back(toggle);
        // Index 2 is the scroller, so the order of the components in the JSON above matters.
        data["components"][2]["scrollDirection"] = int(vertical);
        auto frame = engine::ReadTree(data, engine::ResolvePackaged, false);
        frame->SetParent(canvas, false);
        scroller = frame->Get<RecyclingScroller>();
        scroll = frame->Get<ScrollRect>();
        cells = frame->Get<ListViewSimpleDelegate>();
        pages = frame->Get<ListViewPageScroll>();
        cells->NumberOfCellsDel = ListNumberOfCellsDelegate([this] { return number; });
        cells->CellRefreshDel =
            ListCellRefreshDelegate([this](const Ref<ListViewCell>& cell, int32_t index, int32_t) {
                ++filled;
                cell->SetName(std::to_string(index));
                // The act is taken out before it runs, so it acts on a single cell and may store a
                // new act for the next one.
                if (auto now = std::exchange(act, nullptr)) now();
            });
        world.Steps(2);
    }
    // Spare cells stay under the content but inactive, so only active ones count. They are sorted
    // because a cell that is used again keeps no order among the children.
    std::vector<int> Live() const {
        std::vector<int> indices;
        for (SceneObject* cell : scroll->content->Owner().Children())
            if (cell->IsActive()) indices.push_back(std::stoi(cell->Name()));
        std::sort(indices.begin(), indices.end());
        return indices;
    }
    Ref<Toggle> ToggleOf(const char* name) const { return scroll->Owner().FindChild(name)->Get<Toggle>(); }
    // A whole drag: the time between its start and its end is one step of that many seconds, and
    // the steps after it let the page come to rest. The distance is set along both axes, so it
    // works whichever way the list runs.
    void Drag(float by, float seconds) {
        auto event = std::make_shared<PointerEventData>();
        event->dragging = true;
        pages->OnBeginDrag(event);
        world.Step(seconds);
        event->position = {by, by};
        pages->OnEndDrag(event);
        world.Steps(30);
    }

    Ref<RecyclingScroller> scroller;
    Ref<ScrollRect> scroll;
    Ref<ListViewSimpleDelegate> cells;
    Ref<ListViewPageScroll> pages;
    int32_t number = 30;
    int filled = 0;
    std::function<void()> act;
};

TEST_F(Scrolling, OnlyVisibleCellsExistAndAreUsedAgain) {
    for (const bool vertical : {true, false}) {
        Open(vertical);
        EXPECT_THAT(Live(), ElementsAre(0, 1, 2, 3, 4)) << "the template's own length";
        // The content travels 30 * 40 - 200 = 1000, so each of the 50 moves is 20, half a cell,
        // and positions with cut cells at both ends occur as well.
        for (int i = 0; i <= 50; ++i) {
            const float at = float(i) / 50;
            scroll->SetNormalizedPosition(vertical ? engine::Vector2{0, 1 - at} : engine::Vector2{at, 0});
            world.Step();
        }
        EXPECT_THAT(Live(), ElementsAre(25, 26, 27, 28, 29));
        // Five cells fill the view and a sixth is needed when both ends are cut; the whole trip
        // makes no more than that.
        EXPECT_EQ(scroll->content->Owner().Children().size(), 6u);

        filled = 0;
        // Fills the live cells again within the call, without a step.
        scroller->RefreshActiveCellViews();
        EXPECT_EQ(filled, 5);
        number = 20;
        scroller->Reload();
        world.Step();
        // Twenty cells travel only 600, but the list stood at 1000. It is drawn back to its end.
        EXPECT_THAT(Live(), ElementsAre(15, 16, 17, 18, 19)) << "held within the new length";
        // Even cells are 100 long and odd ones 0, so 0 and 2 fill the 200 and cell 1 between them
        // takes no room and is not shown.
        cells->CellSizeDel = ListCellSizeDelegate([](int32_t index) { return index % 2 ? 0 : 100; });
        scroller->Reload();
        scroller->JumpToDataIndex(0, 0, true, {});
        world.Step();
        EXPECT_THAT(Live(), ElementsAre(0, 2)) << "a cell of no size";
        // Set back for the next direction, which opens a new list with this count.
        number = 30;
    }
    number = -5;
    scroller->Reload();
    world.Step();
    EXPECT_THAT(Live(), IsEmpty());
    EXPECT_THAT(world.log, IsEmpty());
}

TEST_F(Scrolling, AJumpReplacesTheOneUnderWay) {
    Open();
    std::vector<std::string> told;
    scroller->scrollingChanged = ScrollingChangedDelegate(
        [&](const Ref<engine::Object>&, bool moves) { told.push_back(moves ? "moves" : "rests"); });
    scroller->JumpToDataIndex(20, 0.5f, true, [&] { told.push_back("20"); });
    world.Steps(10);
    // Takes over in mid-flight. The callback of the first jump is dropped, and the listener hears
    // one start and one stop for both jumps together.
    scroller->JumpToDataIndex(10, 0.5f, true, [&] { told.push_back("10"); });
    world.Steps(40);
    EXPECT_THAT(told, ElementsAre("moves", "10", "rests"));
    EXPECT_THAT(Live(), ElementsAre(10, 11, 12, 13, 14));

    // An index past the end goes to the end, and with no time to take, the callback runs before
    // the call returns.
    scroller->JumpToDataIndex(99, 0, true, [&] { told.push_back("end"); });
    EXPECT_EQ(told.back(), "end") << "inside the call";
    EXPECT_NEAR(scroll->VerticalNormalizedPosition(), 0, 1e-4) << "no farther than the list";
    // With false the jump is not held within the list: cell 29 begins at 1160 of a travel of 1000,
    // and 1 - 1.16 = -0.16.
    scroller->JumpToDataIndex(29, 0, false, {});
    EXPECT_NEAR(scroll->VerticalNormalizedPosition(), -0.16, 1e-4) << "the last cell at the top";
    scroller->JumpToDataIndex(29, 0, true, {});
    world.Step();
    EXPECT_THAT(Live(), ElementsAre(25, 26, 27, 28, 29));
    number = 0;
    scroller->Reload();
    // There is nowhere to go in an empty list, but whoever waits for the jump must still be told.
    scroller->JumpToDataIndex(3, 1, true, [&] { told.push_back("empty"); });
    world.Step();
    EXPECT_THAT(told, testing::Contains("empty"));
}

TEST_F(Scrolling, AJumpGoesOnInsideAListThatBecomesShorter) {
    Open();
    // Goes to the end first, so that the timed jump has the whole list to cross.
    scroller->JumpToDataIndex(25, 0, true, {});
    scroller->JumpToDataIndex(0, 0.5f, true, {});
    world.Steps(3);
    number = 10;
    scroller->Reload();
    // The list shrinks from 1200 to 400 under the jump. The position must still rise at every
    // step, so the jump neither stalls nor starts again from farther back.
    for (float before = 0; scroller->IsJumping(); before = scroll->VerticalNormalizedPosition()) {
        world.Step();
        EXPECT_GT(scroll->VerticalNormalizedPosition(), before);
    }
    EXPECT_NEAR(scroll->VerticalNormalizedPosition(), 1, 1e-4);
}

TEST_F(Scrolling, AScriptMayDoAnythingWhileItFills) {
    Open();
    // Leaves the act for the first cell that is filled, then reloads. The steps give a reload or a
    // jump asked from inside the time to take effect.
    auto refill = [&](std::function<void()> what) {
        act = std::move(what);
        scroller->Reload();
        world.Steps(3);
    };
    refill([&] {
        number = 2;
        scroller->Reload();
        scroller->JumpToDataIndex(1, 0, true, {});
    });
    EXPECT_THAT(Live(), ElementsAre(0, 1));
    number = 30;
    refill([&] { scroller->JumpToDataIndex(10, 0, true, {}); });
    EXPECT_THAT(Live(), ElementsAre(10, 11, 12, 13, 14));
    EXPECT_THAT(world.log, IsEmpty());
    filled = 0;
    refill([&] {  // now that the third one is filled, there are only two
        // Each act stores the next one, so the innermost runs on the third cell, when the list
        // already holds more cells than the new count allows.
        act = [&] {
            act = [&] {
                number = 2;
                scroller->Reload();
                scroller->JumpToDataIndex(0, 0, true, {});
            };
        };
    });
    EXPECT_THAT(Live(), ElementsAre(0, 1));
    number = 30;
    refill([&] { scroller->JumpToDataIndex(10, 0, true, {}); });
    EXPECT_THAT(Live(), ElementsAre(10, 11, 12, 13, 14));
    // A refresh that throws is logged once and must not cost the other cells their contents.
    refill([] { throw std::runtime_error("no contents"); });
    EXPECT_THAT(Live(), ElementsAre(10, 11, 12, 13, 14));
    EXPECT_EQ(world.CountLogged("no contents"), 1);
    world.log.clear();
    refill([&] { engine::DestroyImmediate(&scroller->Owner()); });
    EXPECT_FALSE(scroller);
    EXPECT_THAT(world.log, IsEmpty());
}

TEST_F(Scrolling, APlainObjectMayOwnTheListWhileItLives) {
    Open();
    auto owner = std::make_shared<ListViewDelegate>();
    // Takes the place of the component that supplied the cells; this delegate supplies none, so
    // the list becomes empty.
    scroller->SetDelegate(owner);
    scroller->Reload();
    world.Step();
    EXPECT_THAT(Live(), IsEmpty());
    // Gives up the test's own hold on the delegate. A reload after that must not fail or log
    // anything.
    owner.reset();
    scroller->Reload();
    world.Step();
    EXPECT_THAT(world.log, IsEmpty());
}

TEST_F(Scrolling, FingersAndTogglesTurnPages) {
    Open();
    int jumps = 0;
    pages->JumpToPageEvent += EventAction([&] { ++jumps; });
    // A short drag of 60 turns the page when it is quick but not when it takes a second; 80 is
    // enough even then. Repeating a drag at the last or first page leaves the page as it is.
    const struct {
        float by, seconds;
        int page;
    } drags[] = {{60, 0.2f, 1}, {60, 1, 1}, {80, 1, 2}, {80, 1, 2}, {-60, 0.2f, 1}, {-80, 1, 0}, {-80, 1, 0}};
    for (const auto& drag : drags) {
        jumps = 0;
        Drag(drag.by, drag.seconds);
        EXPECT_EQ(pages->GetNowPage(), drag.page) << drag.by << " in " << drag.seconds;
        EXPECT_EQ(Live().front(), drag.page * 10);
        // The event comes once for each drag, even if the list only goes back to the page it was
        // on.
        EXPECT_EQ(jumps, 1);
        EXPECT_TRUE(ToggleOf(drag.page == 0 ? "a" : drag.page == 1 ? "b" : "c")->IsOn());
    }
    // Makes sure the next line is a change from off to on, whatever state the drags left the
    // toggle in.
    ToggleOf("c")->SetIsOn(false);
    ToggleOf("c")->SetIsOn(true);
    world.Steps(30);
    EXPECT_EQ(pages->GetNowPage(), 2);

    // There are three pages, 0 to 2, so this one is ignored.
    pages->JumpToPage(3);
    EXPECT_EQ(pages->GetNowPage(), 2);
    pages->SetPageCount(9);
    pages->JumpToPageImmidate(-1);
    pages->JumpToPageImmidate(8);
    EXPECT_EQ(pages->GetNowPage(), 8) << "more pages than toggles";
    pages->SetPageCount(0);
    // With no pages at all, even a long drag must end without an error.
    Drag(500, 1);
    EXPECT_THAT(world.log, IsEmpty());
}

TEST_F(Scrolling, WhoeverIsAskedWhetherAPageMayTurnMayChangeThePages) {
    // Each check runs during a drag back from page 2, which would lead to page 1. After a refusal
    // or an error the list stays on 2, but the page is held within the count left by the check: 2
    // pages and a refusal give 1, a single page gives 0. With no pages nothing moves and no event
    // is sent.
    const struct {
        std::function<bool()> check;
        int page, jumps;
    } checks[] = {
        {[] { return true; }, 1, 1},
        {[] { return false; }, 2, 1},
        {[]() -> bool { throw std::runtime_error("no answer"); }, 2, 1},
        {[this] { return pages->SetPageCount(1), true; }, 0, 1},
        {[this] { return pages->SetPageCount(2), false; }, 1, 1},
        {[this] { return pages->SetPageCount(0), true; }, 2, 0},
        {[this] { return number = 10, scroller->Reload(), pages->SetPageCount(1), true; }, 0, 1},
    };
    for (size_t i = 0; i < std::size(checks); ++i) {
        // The last check leaves 10 behind, so the count is set before each list is opened.
        number = 30;
        Open();
        pages->JumpToPageImmidate(2);
        int jumps = 0;
        pages->JumpToPageEvent += EventAction([&] { ++jumps; });
        pages->SetChangeAction(base::Delegate<bool(float)>([&](float) { return checks[i].check(); }));
        Drag(-80, 1);
        EXPECT_EQ(pages->GetNowPage(), checks[i].page) << i;
        EXPECT_EQ(Live().front(), checks[i].page * 10) << i;
        EXPECT_EQ(jumps, checks[i].jumps) << i;
    }
    EXPECT_EQ(world.CountLogged("no answer"), 1);
    // The error above was expected; from here on the log must stay empty.
    world.log.clear();

    // The pages may be filled just now.
    Open();
    pages->SetPageCount(0);
    // The drag begins with no pages and the check creates three, so the count has to be read after
    // the check, not before it.
    pages->SetChangeAction(base::Delegate<bool(float)>([&](float) { return pages->SetPageCount(3), true; }));
    Drag(80, 1);
    EXPECT_EQ(pages->GetNowPage(), 1);
    // Destroys the list and the page component with it while that component is still inside
    // OnEndDrag, which must then leave its own members alone.
    pages->SetChangeAction(
        base::Delegate<bool(float)>([&](float) { return engine::DestroyImmediate(&scroll->Owner()), true; }));
    auto event = std::make_shared<PointerEventData>();
    event->dragging = true;
    pages->OnBeginDrag(event);
    event->position = {0, 80};
    pages->OnEndDrag(event);
    world.Step();
    EXPECT_THAT(world.log, IsEmpty());
}

// Horizontal lists and those that count from the bottom have the next page where the finger came from.
TEST_F(Scrolling, APageOfAListView) {
    const struct {
        const char* type;
        int direction;
        float forward;
    } lists[] = {{"Kestrel.GridView", 0, -100}, {"Kestrel.GridView", 1, 100}, {"Kestrel.PageView", 1, -100}};
    for (const auto& list : lists) {
        json data = json::parse(R"({"name": "view", "components": [
            {"type": "Engine.RectTransform", "sizeDelta": [100, 100]},
            {"type": "Engine.UI.ScrollRect", "content": "content#0"}, {},
            {"type": "PageViewSimpleDelegate", "cellTemplate": "original"},
            {"type": "ListViewPageScroll2", "pageCellNumber": 1, "pageToggles": ["a#1", "b#1", "c#1"]}],
          "children": [{"name": "content", "components": [{"type": "Engine.RectTransform"}]},
            {"name": "original", "active": false, "components": [{"type": "Engine.RectTransform"}]}]})");
        for (const json& toggle : json::parse(Toggles)) data["children"].push_back(toggle);
        // Leaves only the axis of the list free, so that the diagonal drag below can't move it
        // sideways.
        data["components"][1][list.direction ? "horizontal" : "vertical"] = false;
        // Fills the empty slot in the JSON, which keeps the list in front of the delegate and the
        // page component. Each kind of list reads its own direction and size fields.
        data["components"][2] = {{"type", list.type},
                                 {"scrollDirection", list.direction},
                                 {"pageDirection", list.direction},
                                 {"cellSize", {100, 100}},
                                 {"pageSize", {100, 100}}};
        auto frame = engine::ReadTree(data, engine::ResolvePackaged, false);
        frame->SetParent(canvas, false);
        auto turn = frame->Get<ListViewPageScroll2>();
        auto view = frame->Get<Kestrel::ListView>();
        frame->Get<PageViewSimpleDelegate>()->NumberOfCellsDel = PageNumberOfCellsDelegate([] { return 3; });
        frame->Get<PageViewSimpleDelegate>()->CellRefreshDel = PageCellRefreshDelegate(
            [](int32_t index, const Ref<SceneObject>& cell) { cell->SetName(std::to_string(index)); });
        world.Step();
        view->Reload({});
        turn->JumpToPageImmidate(0);
        world.Step();
        // Forward twice and back once, so the pages are 1, 2 and 1 again.
        for (const auto& [by, page] : {std::pair{list.forward, 1}, {list.forward, 2}, {-list.forward, 1}}) {
            auto event = std::make_shared<PointerEventData>();
            event->dragging = true;
            turn->OnBeginDrag(event);
            world.Step();
            event->position = {by, by};
            turn->OnEndDrag(event);
            world.Steps(90);
            EXPECT_EQ(turn->GetNowPage(), page) << list.type << list.direction;
            const auto shown = view->ActiveCells();
            // A cell is as large as the view, so the page is in place when its lower left corner
            // is that of the view, at (-50, -50) from the centre. The name shows that it is the
            // right cell and not a neighbour.
            EXPECT_TRUE(std::ranges::any_of(shown,
                                            [&](const Ref<SceneObject>& cell) {
                                                const engine::Vector3 at =
                                                    frame->Transform().InverseTransformPoint(
                                                        cell->Transform().AsRect()->WorldCorners()[0]);
                                                return cell->Name() == std::to_string(page) &&
                                                       std::fabs(at.x + 50) + std::fabs(at.y + 50) < 0.1f;
                                            }))
                << list.type << list.direction << page;
            EXPECT_TRUE(frame->FindChild(page == 1 ? "b" : "c")->Get<Toggle>()->IsOn());
        }
    }
    EXPECT_THAT(world.log, IsEmpty());
}

}  // namespace
