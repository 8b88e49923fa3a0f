// Lists that move, are filled anew or are hidden under one finger or two.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "support/UIWorld.h"
#include "ui/controls/Button.h"
#include "ui/events/ExecuteEvents.h"
#include "widgets/RegisterTypes.h"
#include "widgets/cells/ScrollViews.h"
#include "widgets/events/EventTriggerListener.h"
#include "widgets/events/UIDrag.h"
#include "widgets/views/ListViewPageScroll.h"
#include "widgets/views/ListViewSimpleDelegate.h"
#include "widgets/views/PageViewSimpleDelegate.h"

using engine::Ref;
using engine::SceneObject;
using engine::TouchPhase;
using ListScroller::UI::RecyclingScroller;
using nlohmann::json;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// 30 cells of 100 by 50 in a view of five, five to a page, whose buttons tell what they show.
class FingersOnLists : public testing::TestWithParam<bool>, protected test::UIWorld {
protected:
    FingersOnLists() { widgets::RegisterTypes(world.engine.types); }

    // Builds the same view for either kind of list, as the test's parameter says, and fills it.
    // `hasItems` has to be set before, since it shapes the template of the cells. A test that
    // opens a second view destroys the first.
    void Open() {
        json data = json::parse(R"({"name": "view", "components": [
            {"type": "Engine.RectTransform", "sizeDelta": [100, 250]}, {"type": "Engine.UI.Image"},
            {"type": "Engine.UI.ScrollRect", "content": "content#0", "horizontal": false}],
          "children": [{"name": "content", "components": [{"type": "Engine.RectTransform"}]},
            {"name": "original", "active": false, "components": [
              {"type": "Engine.RectTransform", "sizeDelta": [100, 50]}, {"type": "Engine.UI.Image"},
              {"type": "ListViewCell"}, {"type": "Engine.UI.Button"}]}]})");
        // One kind takes a component as its template, "original#2" being the ListViewCell, counted
        // from 0; the other takes the whole object.
        const char* parts = IsRecycling() ? R"([{"type": "ListScroller.UI.RecyclingScroller"},
            {"type": "ListViewSimpleDelegate", "cellTemplate": "original#2"}, {"type": "ListViewPageScroll"}])"
                                          : R"([
            {"type": "Kestrel.GridView", "scrollDirection": 1, "cellSize": [100, 50]},
            {"type": "PageViewSimpleDelegate", "cellTemplate": "original"}, {"type": "ListViewPageScroll2"}])";
        for (const json& part : json::parse(parts)) data["components"].push_back(part);
        if (hasItems)
            data["children"][1]["children"] = json::parse(R"([{"name": "item", "components": [
                {"type": "Engine.RectTransform", "sizeDelta": [100, 50]},
                {"type": "UIDrag", "isCanDrag": true}]}])");
        view = engine::ReadTree(data, engine::ResolvePackaged, false);
        view->SetParent(root, false);
        pages = view->Get<PageScroll>();
        scroll = view->Get<ScrollRect>();
        pages->JumpToPageEvent += EventAction([this] { ++turns; });
        pages->SetPageCount(6);
        auto fill = [this](int32_t index, const Ref<SceneObject>& cell) {
            // The name tells which entry a cell shows at the moment. The tests look cells up by it
            // and judge taps and drops by it.
            cell->SetName(std::to_string(index));
            if (hasItems) {  // with a new picture each time
                const auto item = cell->FindChild("item");
                engine::DestroyImmediate(item->FindChild("picture"));
                Add("picture", 0, 0, 100, 50, item);
            }
            const auto button = cell->Get<Button>();
            // Cells are filled more than once, so without this a single tap would be noted several
            // times. The name is read at the click and not when filling, so it tells what the cell
            // shows by then.
            button->onClick.Clear();
            button->onClick += EventAction([this, cell] { clicked.push_back(cell->Name()); });
        };
        if (const auto cells = view->Get<ListViewSimpleDelegate>()) {
            cells->NumberOfCellsDel = ListNumberOfCellsDelegate([this] { return number; });
            cells->CellRefreshDel =
                ListCellRefreshDelegate([fill](const Ref<ListViewCell>& cell, int32_t index, int32_t) {
                    fill(index, &cell->Owner());
                });
        } else {
            const auto pool = view->Get<PageViewSimpleDelegate>();
            pool->NumberOfCellsDel = PageNumberOfCellsDelegate([this] { return number; });
            pool->CellRefreshDel = PageCellRefreshDelegate(fill);
        }
        Reload();
        world.Steps(2);
    }
    static bool IsRecycling() { return GetParam(); }
    void Reload() {
        if (IsRecycling())
            view->Get<RecyclingScroller>()->Reload();
        else
            view->Get<Kestrel::ListView>()->Reload({});
    }
    // Puts an entry at the top of the view without a way there. Near the end the list stops
    // earlier: of 30 entries, 25 is the last that can stand at the top.
    void JumpTo(int32_t index) {
        if (IsRecycling())
            view->Get<RecyclingScroller>()->JumpToDataIndex(index, 0, true, {});
        else
            view->Get<Kestrel::ListView>()->JumpToIndex(index, 0, -1);
    }
    // How far it is scrolled, in cells.
    float Place() const {
        // 30 cells make a content of 1500, of which 1250 are hidden. The normalized position is 1
        // at the top, so 0.8 means 0.2 * 1250 / 50 = 5 cells. The result is below 0 when the list
        // is pulled past its start. It holds for a view of 250 only.
        const float hidden = scroll->content->Rect().height - 250;
        return (1 - scroll->VerticalNormalizedPosition()) * hidden / 50;
    }
    static float HeightOf(int line) { return 350 - 50 * float(line); }  // on the screen, of those seen

    static engine::Touch Finger(int32_t id, TouchPhase phase, float y) {
        return {.fingerId = id, .position = {500, y}, .phase = phase};
    }
    void Hold(float y, int frames = 1) {
        while (frames--) Fingers({Finger(0, TouchPhase::Stationary, y)});
    }
    // A finger takes the list on by so many pixels, and stays.
    void DragBy(float way) {
        // Upward goes on through the list. The finger is not lifted: the test carries on from 200
        // + way and has to send Ended itself.
        Fingers({Finger(0, TouchPhase::Began, 200)});
        for (int i = 1; i <= 10; ++i) Fingers({Finger(0, TouchPhase::Moved, 200 + way * float(i) / 10)});
    }

    // Scripts do so where a cell has drags of its own.
    void HandDragsOn(SceneObject& cell) {
        auto handOn = [this](auto tell) {
            return PointerEventDelegate(
                [=, this](const PointerEvent& event) { ExecuteEvents::Execute(view, tell, event); });
        };
        const auto listener = cell.AddComponent<Kestrel::EventTriggerListener>();
        listener->BeginDragEvent += handOn(&IBeginDragHandler::OnBeginDrag);
        listener->DragEvent += handOn(&IDragHandler::OnDrag);
        listener->EndDragEvent += handOn(&IEndDragHandler::OnEndDrag);
    }

    Ref<SceneObject> view;
    Ref<PageScroll> pages;
    Ref<ScrollRect> scroll;
    int32_t number = 30;
    bool hasItems = false;  // to be dragged out of the cells
    int turns = 0;
    std::vector<std::string> clicked;
};

TEST_P(FingersOnLists, ATapOutlivesAReload) {
    Open();
    for (const int first : {0, 7, 3}) {
        JumpTo(first);
        world.Step();
        for (int line = 0; line < 5; ++line) {
            Fingers({Finger(0, TouchPhase::Began, HeightOf(line))});
            // The finger stays down for a frame after each reload, so the pressed cell may be
            // filled anew three times before the tap ends.
            for (int i = 0; i < 3; ++i) {
                Reload();
                Hold(HeightOf(line));
            }
            Fingers({Finger(0, TouchPhase::Ended, HeightOf(line))});
            EXPECT_THAT(std::exchange(clicked, {}), ElementsAre(std::to_string(first + line)));
        }
    }
}

TEST_P(FingersOnLists, ATapNeverChoosesWhatItWasNotPressedFor) {
    Open();
    for (int by = 1; by <= 12; ++by)
        for (int line = 0; line < 5; ++line) {
            JumpTo(0);
            world.Step();
            Fingers({Finger(0, TouchPhase::Began, HeightOf(line))});
            JumpTo(by);
            Hold(HeightOf(line), 2);
            Fingers({Finger(0, TouchPhase::Ended, HeightOf(line))});
            EXPECT_THAT(std::exchange(clicked, {}), IsEmpty()) << line << " by " << by;
        }
    Fingers({Finger(0, TouchPhase::Began, HeightOf(1))});
    Fingers({Finger(0, TouchPhase::Ended, HeightOf(1))});
    EXPECT_THAT(clicked, ElementsAre("13")) << "the next tap";
}

TEST_P(FingersOnLists, AnItemStaysInTheHandUntilItsCellShowsAnotherEntry) {
    hasItems = true;
    Open();
    std::vector<std::string> dropped;
    // The bag covers 400 to 600 by 0 to 100, so the finger, whose x is 500, is over it at 50 and
    // at 60.
    const auto bag = Add("bag", 400, 0, 200, 100)->AddComponent<UIDrag>();
    bag->SetIsCanDrop(true);
    bag->ListenDropCallback(
        [&](const auto&, const Ref<SceneObject>& item) { dropped.push_back(item->Parent()->Name()); });
    for (const int reloads : {0, 1, 3})
        for (const int jump : {0, 1, 12}) {
            SCOPED_TRACE(std::to_string(reloads) + " reloads, then to " + std::to_string(jump));
            JumpTo(0);
            world.Step();
            // The press is 5 above the middle of the item, yet the item later stands at the
            // finger's own 50: it is centred on the finger, not held where it was gripped.
            Fingers({Finger(0, TouchPhase::Began, HeightOf(0) + 5)});
            const auto item = scroll->content->Owner().FindChild("0/item");
            const engine::Vector3 home = item->Transform().Place();
            Fingers({Finger(0, TouchPhase::Moved, 50)});
            for (int i = 0; i < reloads; ++i) {
                number = number == 30 ? 31 : 30;  // which moves the cells in their content
                Reload();
                Hold(50);
                EXPECT_NEAR(item->Transform().Position().y, 50, 0.01);
            }
            JumpTo(jump);
            Hold(50, 2);
            Fingers({Finger(0, TouchPhase::Moved, 60)});
            // Without a jump entry 0 keeps its cell, so the item is still in the hand and drops
            // once, out of cell "0". After a jump the item is home before the finger lifts; the
            // move to 60 must not pick it up again, and nothing drops.
            EXPECT_EQ(item->Transform().Place() == home, jump > 0);
            Fingers({Finger(0, TouchPhase::Ended, 60)});
            EXPECT_EQ(std::exchange(dropped, {}), std::vector<std::string>(jump ? 0 : 1, "0"));
            EXPECT_EQ(item->Transform().Place(), home);
        }
}

TEST_P(FingersOnLists, TheSecondFingerMovesNothing) {
    Open();
    Fingers({Finger(0, TouchPhase::Began, 135)});
    // The way is counted from 150, where the drag begins, and not from the touch at 135: 200 - 150
    // is one cell.
    for (const float y : {150.0f, 200.0f}) Fingers({Finger(0, TouchPhase::Moved, y)});
    EXPECT_NEAR(Place(), 1, 0.01);
    const float first = 200;
    Fingers({Finger(0, TouchPhase::Stationary, first), Finger(1, TouchPhase::Began, 350)});
    for (const float y : {300.0f, 250.0f, 200.0f})
        Fingers({Finger(0, TouchPhase::Stationary, first), Finger(1, TouchPhase::Moved, y)});
    EXPECT_NEAR(Place(), 1, 0.01);
    Fingers({Finger(0, TouchPhase::Moved, 230), Finger(1, TouchPhase::Stationary, 200)});
    EXPECT_NEAR(Place(), 1.6, 0.01);
    EXPECT_EQ(turns, 0);
    Fingers({Finger(0, TouchPhase::Ended, 230), Finger(1, TouchPhase::Stationary, 200)});
    // The drag ends with the finger that began it, and the other one does not take it over. So a
    // single page is turned, and page 1 starts at cell 5.
    for (int i = 0; i < 60; ++i) Fingers({Finger(1, TouchPhase::Moved, 200 + float(i))});
    Fingers({Finger(1, TouchPhase::Ended, 400)});
    world.Steps(30);
    EXPECT_EQ(turns, 1);
    EXPECT_EQ(pages->GetNowPage(), 1);
    EXPECT_NEAR(Place(), 5, 0.01);
    DragBy(-100);
    Fingers({Finger(0, TouchPhase::Ended, 100)});
    world.Steps(30);
    EXPECT_EQ(pages->GetNowPage(), 0) << "the next drag";
}

TEST_P(FingersOnLists, ADragGoesOnFromWhereTheListIsPut) {
    Open();
    DragBy(100);
    // The jump wins over the drag, and the finger then counts from there: 300 to 350 is one cell
    // more. With 15 entries the list ends at 15 - 5 = 10, from where 50 pixels back lead to 9.
    JumpTo(12);
    Hold(300, 2);
    EXPECT_NEAR(Place(), 12, 0.01);
    Fingers({Finger(0, TouchPhase::Moved, 350)});
    EXPECT_NEAR(Place(), 13, 0.01);
    number = 15;
    Reload();
    Hold(350, 2);
    EXPECT_NEAR(Place(), 10, 0.01);
    Fingers({Finger(0, TouchPhase::Moved, 300)});
    EXPECT_NEAR(Place(), 9, 0.01);
}

TEST_P(FingersOnLists, AReloadLeavesWhatAFingerHasPulledPastAnEnd) {
    Open();
    DragBy(-150);
    const float pulled = Place();
    EXPECT_LT(pulled, -0.5);
    // The finger rests at 200 - 150 = 50. As long as it is down a reload must not let the list
    // spring back; that happens once it lifts.
    for (int i = 0; i < 3; ++i) {
        Reload();
        Hold(50);
        EXPECT_NEAR(Place(), pulled, 0.01);
    }
    Fingers({Finger(0, TouchPhase::Ended, 50)});
    world.Steps(60);
    EXPECT_NEAR(Place(), 0, 0.01);
}

// However far the finger went past the end: what it pulled there is no way that the list still has to go.
TEST_P(FingersOnLists, TheListNeverMovesFartherThanTheFingerThatPulledItPastAnEnd) {
    // Either the list grows, so that the place it was pulled to is now an ordinary one, or it is
    // put somewhere else under the finger.
    const std::function<void()> meanwhile[] = {
        [this] {
            number = 60;
            Reload();
        },
        [this] { JumpTo(12); },
        [this] { scroll->SetVerticalNormalizedPosition(0); },
    };
    for (size_t i = 0; i < std::size(meanwhile); ++i) {
        number = 30;
        Open();
        JumpTo(25);
        world.Step();
        DragBy(200);
        const float pulled = Place();
        EXPECT_GT(pulled, 26);
        meanwhile[i]();
        Hold(400, 2);
        const float before = Place();
        if (i == 0) {
            EXPECT_NEAR(before, pulled, 0.01);
        }
        Fingers({Finger(0, TouchPhase::Moved, 405)});
        EXPECT_GT(Place(), before) << i;
        // The finger moves 5 pixels, which is 0.1 of a cell. A list that still added the way
        // pulled past the end would leap farther than that.
        EXPECT_LT(Place(), before + 0.11f) << i;
        engine::DestroyImmediate(view);
    }
}

TEST_P(FingersOnLists, AViewThatGrowsUnderTheFingerKeepsThePlace) {
    Open();
    DragBy(50);
    // Kept in pixels, because Place() counts on a view of 250. Afterwards 1500 - 400 = 1100 are
    // hidden, and the finger goes from 250 to 260, which adds 10.
    const float before = Place() * 50;
    view->Transform().AsRect()->SetSizeDelta({100, 400});
    Fingers({Finger(0, TouchPhase::Moved, 260)});
    EXPECT_NEAR((1 - scroll->VerticalNormalizedPosition()) * (30 * 50 - 400), before + 10, 0.01);
}

TEST_P(FingersOnLists, PagesGoBackWhenTheirScreenWasClosedUnderTheFinger) {
    // Beside each act is the cell that must be at the top in the end. A drag that was cut short
    // goes back to page 1, cell 5, but a jump or a scroll made since then wins: page 3 is cell 15,
    // and position 0 is the end, cell 25.
    const std::pair<std::function<void()>, float> meanwhile[] = {
        {[] {}, 5},
        {[this] { Reload(); }, 5},
        {[this] { JumpTo(12); }, 12},
        {[this] { pages->JumpToPage(3); }, 15},
        {[this] { pages->JumpToPageImmidate(3); }, 15},
        {[this] { scroll->SetVerticalNormalizedPosition(0); }, 25},
    };
    for (size_t i = 0; i < std::size(meanwhile); ++i)
        for (const bool isShownFirst : {false, true}) {
            const auto& [act, place] = meanwhile[i];
            Open();
            pages->JumpToPageImmidate(1);
            world.Steps(2);
            DragBy(120);
            // The view goes away in the middle of a drag of 120 pixels, and the finger lifts while
            // it is hidden. Below, the act comes either before or after the view is shown again.
            view->SetActive(false);
            Hold(320, 2);
            Fingers({Finger(0, TouchPhase::Ended, 320)});
            turns = 0;
            if (isShownFirst) view->SetActive(true);
            act();
            view->SetActive(true);
            world.Steps(90);
            EXPECT_NEAR(Place(), place, 0.01) << i << isShownFirst;
            if (i < 2) {
                EXPECT_EQ(pages->GetNowPage(), 1);
            }

            // Otherwise nothing happens when it is shown.
            scroll->SetVerticalNormalizedPosition(0.5f);
            world.Step();
            // Position 0.5 is cell 12.5, between two pages. No drag was cut short this time, so
            // showing the view must not pull it to a page.
            const float before = Place();
            turns = 0;
            view->SetActive(false);
            world.Step();
            view->SetActive(true);
            world.Steps(30);
            EXPECT_NEAR(Place(), before, 0.01);
            EXPECT_EQ(turns, 0);
            engine::DestroyImmediate(view);
        }
}

TEST_P(FingersOnLists, PagesTurnThoughTheCellThatHandedTheDragOnIsGone) {
    // The cell is hidden, destroyed, or left without an entry, since 8 entries end at index 7.
    const std::function<void(const Ref<SceneObject>&)> goes[] = {
        [](const Ref<SceneObject>& cell) { cell->SetActive(false); },
        [](const Ref<SceneObject>& cell) { engine::Destroy(cell); },
        [this](const Ref<SceneObject>&) {
            number = 8;
            Reload();
        },
    };
    for (size_t i = 0; i < std::size(goes); ++i)
        for (const auto& [way, page] : {std::pair{60.0f, 1}, {120.0f, 2}, {-120.0f, 0}}) {
            number = 30;
            Open();
            pages->JumpToPageImmidate(1);
            world.Steps(2);
            const Ref<SceneObject> cell = scroll->content->Owner().FindChild("8");
            HandDragsOn(*cell);
            DragBy(way);
            EXPECT_GT(std::fabs(Place() - 5), 0.9);
            goes[i](cell);
            // After 60 frames at rest the finger has no speed left when it lifts. A way of 60 is
            // too short and leads back to page 1, which counts as a turn as well; 120 turns one
            // page.
            Hold(200 + way, 60);
            turns = 0;
            Fingers({Finger(0, TouchPhase::Ended, 200 + way)});
            world.Steps(60);
            EXPECT_EQ(turns, 1);
            EXPECT_EQ(pages->GetNowPage(), page) << i;
            // With 8 entries the list ends at cell 3, so page 2 stands at min(10, 3) = 3.
            EXPECT_NEAR(Place(), std::min(page * 5, number - 5), 0.01) << i;
            engine::DestroyImmediate(view);
        }
}

TEST_P(FingersOnLists, PagesMayBecomeFewerUnderTheFinger) {
    // The drags start on page 5, the last of six. If the page aimed at is gone, the last one left
    // is taken: 2 of three, whichever way the finger went. Of five pages, a drag back reaches 4 as
    // usual. With none left nothing turns and the number stays 5.
    const struct {
        float way;
        int count, page;
    } drags[] = {{-20, 3, 2}, {-120, 3, 2}, {120, 3, 2}, {-120, 5, 4}, {-120, 0, 5}};
    for (const bool isHidden : {false, true})
        for (const auto& drag : drags) {
            Open();
            pages->JumpToPageImmidate(5);
            world.Steps(2);
            DragBy(drag.way);
            Hold(200 + drag.way, 60);
            turns = 0;
            pages->SetPageCount(drag.count);
            if (isHidden) {
                view->SetActive(false);
                view->SetActive(true);
            }
            Fingers({Finger(0, TouchPhase::Ended, 200 + drag.way)});
            world.Steps(60);
            EXPECT_EQ(pages->GetNowPage(), drag.page) << drag.way << " of " << drag.count;
            EXPECT_EQ(turns, drag.count > 0);
            if (drag.count > 0) {
                EXPECT_NEAR(Place(), drag.page * 5, 0.01);
            }
            engine::DestroyImmediate(view);
        }
}

// Of the last page two cells are left: the list ends before it is reached.
TEST_P(FingersOnLists, EveryPageIsReachedThoughTheLastOneIsNotFull) {
    // The list ends at cell 12 - 5 = 7, while page 2 would start at 10. The page can therefore not
    // be told from the place alone, and one turn back from 7 must lead to page 1 at cell 5.
    number = 12;
    Open();
    pages->SetPageCount(3);
    auto turn = [&](float way) {
        DragBy(way);
        Fingers({Finger(0, TouchPhase::Ended, 200 + way)});
        world.Steps(60);
        return pages->GetNowPage();
    };
    std::vector<int> seen;
    for (const float way : {100, 100, 100, -100, -100, -100, 100}) seen.push_back(turn(way));
    EXPECT_THAT(seen, ElementsAre(1, 2, 2, 1, 0, 0, 1));
    // Pages that the list's end shows together.
    number = 6;
    // With 6 entries the list ends at cell 1, so pages 1 and 2 stand at the same place. Turning
    // back from 2 still has to pass through 1, although the list does not move.
    Reload();
    world.Steps(60);
    seen.clear();
    for (const float way : {100, 100, -100, -100}) seen.push_back(turn(way));
    EXPECT_THAT(seen, ElementsAre(2, 2, 1, 0));
}

INSTANTIATE_TEST_SUITE_P(, FingersOnLists, testing::Bool(),
                         [](const auto& info) { return info.param ? "RecyclingScroller" : "ListView"; });

}  // namespace
