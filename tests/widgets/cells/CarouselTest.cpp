// A carousel from its data to the finger.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "engine/AuthoredData.h"
#include "support/RectWorld.h"
#include "widgets/cells/ScrollViews.h"

using namespace CellScroll::K2;
using CellScroll::Scroller;
using engine::Ref;
using engine::SceneObject;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Builds a scroll view from authored data and notes each filling of a cell. The scroller's
// position is counted in cells: at 2, cell 2 stands in the middle. A cell's own place runs from 0
// to 1 across the view, as 0.5 + (index - position) * 0.25.
class Carousel : public testing::Test, protected test::RectWorld {
protected:
    // May be called again within a test: the members then point to the new view, while the earlier
    // one stays on the canvas.
    void Open(bool loop = false) {
        // A number after # picks a component by its order on the object, and the loop flag below
        // is set in the third one. Inserting a component means adjusting both. The view is 400
        // wide and the interval 0.25, which makes a cell 100 wide.
        auto data = nlohmann::json::parse(R"({"name": "view", "components": [
            {"type": "Engine.RectTransform", "sizeDelta": [400, 100]}, {"type": "CellScroll.Scroller"},
            {"type": "CellScroll.K2.ScrollView", "cellInterval": 0.25, "scrollOffset": 0.5, "scroller": "#1",
             "cellTemplate": "original", "cellContainer": "cells#0"}], "children": [
            {"name": "cells", "components": [{"type": "Engine.RectTransform"}]},
            {"name": "original", "active": false, "components": [{"type": "Engine.RectTransform"},
              {"type": "CellScroll.K2.Cell", "button": "original#2", "shadow": "original/shadow#0"},
              {"type": "Engine.UI.Button"}],
             "children": [{"name": "shadow", "components": [{"type": "Engine.RectTransform"}]}]}]})");
        data["components"][2]["loop"] = loop;
        auto frame = engine::ReadTree(data, engine::ResolvePackaged, false);
        frame->SetParent(canvas, false);
        view = frame->Get<ScrollView>();
        cells = frame->FindChild("cells");
        // Runs act once, in the middle of a filling. It is taken out before the call, so that
        // cells filled by what it does don't run it again.
        view->Context()->OnCellUpdateContent =
            Callback_SceneObject_int_int([this](const Ref<SceneObject>&, int32_t index, int32_t selected) {
                filled.push_back(index);
                lastSelected = selected;
                if (auto now = std::exchange(act, nullptr)) now();
            });
    }
    // Of the visible cells, the hindmost first.
    std::vector<int> Shown() const {
        std::vector<int> indices;
        for (SceneObject* child : cells->Children())
            if (auto cell = child->Get<Cell>(); cell->IsVisible()) indices.push_back(cell->Index);
        return indices;
    }
    std::vector<int> Sorted() const {
        auto shown = Shown();
        std::sort(shown.begin(), shown.end());
        return shown;
    }
    // Null when the cell isn't in view; the tests use the result unchecked, so they ask for cells
    // they know to be visible.
    Ref<Cell> CellAt(int index) const {
        for (SceneObject* child : cells->Children())
            if (auto cell = child->Get<Cell>(); cell->IsVisible() && cell->Index == index) return cell;
        return nullptr;
    }
    // A negative way leads to higher cells: -150 moves the position by 1.5. The steps in between
    // give the scroller time in which to measure a speed for when the finger lifts.
    void Drag(float by, int frames) {
        auto event = std::make_shared<PointerEventData>();
        view->scroller->OnBeginDrag(event);
        for (int i = 0; i < frames; ++i) {
            event->position.x += by / float(frames);
            view->scroller->OnDrag(event);
            world.Step();
        }
        view->scroller->OnEndDrag(event);
    }

    Ref<ScrollView> view;
    Ref<SceneObject> cells;
    std::vector<int> filled;
    // Neither a cell nor -1, which stands for no selection, so it shows whether the callback has
    // run.
    int lastSelected = -2;
    // Set by a test to act as a script that interferes while cells are being filled.
    std::function<void()> act;
};

// No frame passes in this test, so the events alone move the scroller.
TEST_F(Carousel, FollowsOneFingerOnly) {
    Open();
    view->UpdateData(10);
    auto first = std::make_shared<PointerEventData>(), second = std::make_shared<PointerEventData>();
    first->dragging = second->dragging = true;
    Scroller& scroller = *view->scroller;
    scroller.OnBeginDrag(first);
    first->position.x = -100;
    scroller.OnDrag(first);
    EXPECT_NEAR(scroller.Position(), 1, 1e-4);
    // The second finger goes to -300, which would be cell 3, but neither its drag nor its end may
    // disturb the first, which goes on from 1 to 2.
    scroller.OnBeginDrag(second);
    second->position.x = -300;
    scroller.OnDrag(second);
    scroller.OnEndDrag(second);
    first->position.x = -200;
    scroller.OnDrag(first);
    EXPECT_NEAR(scroller.Position(), 2, 1e-4);
    scroller.OnEndDrag(first);
    first->dragging = false;
    scroller.OnDrag(second);
    EXPECT_NEAR(scroller.Position(), 2, 1e-4) << "unheard until it lifts";
    // The drag is measured from where the finger is now, -200, and from the present position 2, so
    // -300 leads to 3.
    scroller.OnBeginDrag(first);
    first->position.x = -300;
    scroller.OnDrag(first);
    EXPECT_NEAR(scroller.Position(), 3, 1e-4) << "its next drag";
}

TEST_F(Carousel, ShowsWhatStandsAroundThePlace) {
    Open();
    view->UpdateData(10);
    // At position 0 the cells 0, 1 and 2 stand at 0.5, 0.75 and 1, so the edge still counts as
    // visible. Nothing is selected until the scroller has been sent somewhere.
    EXPECT_EQ(Shown(), (std::vector{2, 1, 0}));
    EXPECT_FALSE(CellAt(0)->shadow->Owner().IsActiveSelf());
    EXPECT_EQ(view->SelectedIndex(), -1);
    view->scroller->SetPosition(2);
    EXPECT_EQ(Sorted(), (std::vector{0, 1, 2, 3, 4}));
    EXPECT_EQ(Shown().back(), 2) << "the middle one is in front";
    EXPECT_FALSE(CellAt(2)->shadow->Owner().IsActiveSelf());
    // Shadows are mirrored on the two sides of the middle one, which has none.
    EXPECT_EQ(CellAt(1)->shadow->LocalScale().x, 1);
    EXPECT_EQ(CellAt(3)->shadow->LocalScale().x, -1);
    EXPECT_EQ(view->IsLeftOrRight(&CellAt(4)->Owner()), 1);

    // From cell 9 of 10, a list of 3 leads back to its last cell, 2.
    view->scroller->SetPosition(9);
    view->UpdateData(3);
    EXPECT_EQ(Sorted(), (std::vector{0, 1, 2}));
    EXPECT_EQ(view->SelectedIndex(), 2);
    view->UpdateData(0);
    EXPECT_THAT(Shown(), IsEmpty());
    EXPECT_EQ(view->SelectedIndex(), -1);
    view->UpdateData(2);
    EXPECT_EQ(Sorted(), (std::vector{0, 1}));
    // Five places fit between 0 and 1 at steps of 0.25. The same five cells are reused throughout,
    // even after the list was empty.
    EXPECT_EQ(cells->Children().size(), 5u);
    EXPECT_THAT(world.log, IsEmpty());
}

// A cell's animation is not played but held at the cell's place: at position 0, cell 1 stands at
// 0.75.
TEST_F(Carousel, ACellKeepsThePoseOfItsPlace) {
    Open();
    world.engine.types.Add<engine::Animator>();
    auto looks = engine::CreateAsset<engine::AnimatorController>();
    looks->layers = {{.name = "all", .states = {{.name = "rest"}, {.name = "scroll"}}}};
    looks->OnEnable();
    const auto original = view->Owner().FindChild("original");
    // The original has to get its animator before UpdateData(), since the cells are made from it.
    original->Get<Cell>()->animator = original->AddComponent<engine::Animator>();
    original->Get<engine::Animator>()->SetController(looks);
    view->UpdateData(10);
    const auto animator = CellAt(1)->animator;
    for (const char* when : {"at first", "shown again"}) {
        // Five steps would carry a running animation past 0.75. The second round checks that the
        // pose comes back after the view was hidden.
        world.Steps(5);
        const auto state = animator->CurrentState(0);
        EXPECT_EQ(state.shortNameHash, engine::NameHash("scroll")) << when;
        EXPECT_FLOAT_EQ(float(state.normalizedTime), 0.75f) << when;
        view->Owner().SetActive(false);
        world.Step();
        view->Owner().SetActive(true);
    }
}

TEST_F(Carousel, AClickSelectsACell) {
    Open();
    view->UpdateData(10);
    world.Steps(2);
    filled.clear();
    // The selection changes at once and the visible cells are filled again with it, each one time;
    // the scroller follows over the next frames.
    CellAt(2)->button->onClick.Raise();
    EXPECT_EQ(view->SelectedIndex(), 2);
    EXPECT_THAT(filled, ElementsAre(0, 1, 2));
    EXPECT_EQ(lastSelected, 2);
    world.Steps(30);
    EXPECT_EQ(view->scroller->Position(), 2);
    filled.clear();
    // The cell already selected and the indices beyond both ends of 0 to 9 must change nothing,
    // not even fill a cell.
    view->SelectCell(2);
    view->SelectCell(10);
    view->SelectCell(-1);
    world.Steps(5);
    EXPECT_THAT(filled, IsEmpty());
    // With no duration it arrives within the call, without a step.
    view->SelectCellDelay(5, 0);
    EXPECT_EQ(view->scroller->Position(), 5);
}

TEST_F(Carousel, RestsOnAWholeCellAfterTheFinger) {
    Open();
    view->UpdateData(10);
    std::vector<float> told;
    view->scroller->OnValueChanged(Callback_float([&](float at) { told.push_back(at); }));
    Drag(-150, 3);  // a cell is 100 wide
    EXPECT_FLOAT_EQ(view->scroller->Position(), 1.5f);
    EXPECT_FLOAT_EQ(told.back(), 1.5f);
    // 0.5 + (1 - 1.5) * 0.25.
    EXPECT_NEAR(CellAt(1)->currentPosition, 0.375f, 1e-5) << "the cells move, too";
    world.Steps(300);
    const float rest = view->scroller->Position();
    // The throw carries it on from 1.5, so it can't settle below 2. How far it goes is left open;
    // it has to be a whole cell, and the selected one.
    EXPECT_GE(rest, 2);
    EXPECT_EQ(rest, std::round(rest));
    EXPECT_EQ(view->SelectedIndex(), int(rest));

    // Far past the first cell; it has to come back to 0.
    Drag(5000, 3);
    world.Steps(300);
    EXPECT_EQ(view->scroller->Position(), 0);
    EXPECT_EQ(view->SelectedIndex(), 0);

    // Hidden under the finger.
    auto event = std::make_shared<PointerEventData>();
    // Position 1.3 when the view is hidden. The end of this drag never arrives, so hiding alone
    // has to end it, and the scroller still settles on the nearest cell.
    view->scroller->OnBeginDrag(event);
    event->position.x -= 130;
    view->scroller->OnDrag(event);
    view->Owner().SetActive(false);
    view->Owner().SetActive(true);
    world.Steps(300);
    EXPECT_EQ(view->scroller->Position(), 1);
}

TEST_F(Carousel, GrowsUnderAFingerThatHasPulledItPastItsEnd) {
    Open();
    view->UpdateData(3);
    auto event = std::make_shared<PointerEventData>();
    event->dragging = true;
    view->scroller->OnBeginDrag(event);
    event->position.x = -600;
    view->scroller->OnDrag(event);
    // -600 would be cell 6, but the last of three is 2.
    EXPECT_EQ(view->scroller->Position(), 2);
    view->UpdateData(10);
    event->position.x = -650;
    view->scroller->OnDrag(event);
    // Growing the list starts the drag afresh from where the finger and the view are: 50 further
    // is half a cell from 2. Measured from the drag's beginning it would leap to 6.5.
    EXPECT_NEAR(view->scroller->Position(), 2.5f, 1e-4);
}

TEST_F(Carousel, ALoopTakesTheShorterWay) {
    Open(true);
    view->UpdateData(10);
    // At position 0 the places -2 and -1 show the cells 8 and 9.
    EXPECT_EQ(Sorted(), (std::vector{0, 1, 2, 8, 9}));
    view->SelectCell(9);
    world.Steps(30);
    // One step back instead of nine ahead. The position of a loop isn't brought back into 0 to 9;
    // -1 means cell 9.
    EXPECT_EQ(view->scroller->Position(), -1);
    EXPECT_EQ(Shown().back(), 9);
}

TEST_F(Carousel, ALoopThatHasGoneRoundKeepsItsCellWhenItsLengthChanges) {
    Open(true);
    Scroller& scroller = *view->scroller;
    const struct {
        // The cell in the middle is start modulo 10, and it stays if the new length still has it,
        // else the last one takes over. -7 is cell 3 and stays 3 of 12; -1 is cell 9, which 4
        // cells don't have, so it becomes 3.
        int start, count, cell;
    } cases[] = {{-7, 12, 3}, {23, 7, 3}, {-1, 12, 9}, {-1, 4, 3}, {19, 9, 8}, {13, 10, 3}, {4, 5, 4}};
    for (const auto& [start, count, cell] : cases) {
        SCOPED_TRACE(testing::Message() << start << " of 10, then " << count);
        // Emptying sets the position back to 0, so no case depends on the one before.
        view->UpdateData(0);
        view->UpdateData(10);
        scroller.JumpTo(start);
        view->UpdateData(count);
        EXPECT_EQ(Shown().back(), cell);
        EXPECT_EQ(view->SelectedIndex(), cell);
    }

    view->UpdateData(10);
    scroller.JumpTo(-8);
    view->SelectCell(5);  // to -5
    world.Steps(3);
    // -8 of 10 is cell 2. With 12 cells the same place has another number, and both the position
    // and the goal of the running scroll have to be moved, so that it ends at 5 and not at -5.
    view->UpdateData(12);
    EXPECT_LT(scroller.Position(), 5) << "still on its way";
    world.Steps(30);
    EXPECT_EQ(scroller.Position(), 5);

    scroller.JumpTo(-9);  // cell 3
    auto event = std::make_shared<PointerEventData>();
    event->dragging = true;
    scroller.OnBeginDrag(event);
    event->position.x = -100;
    scroller.OnDrag(event);
    world.Step();
    view->UpdateData(20);
    // -9 of 12 is cell 3, and the finger has drawn it on to -8, cell 4. With 20 cells -8 would be
    // cell 12, so the position becomes 4, and the drag goes on from there.
    EXPECT_NEAR(scroller.Position(), 4, 1e-4);
    event->position.x = -150;
    scroller.OnDrag(event);
    EXPECT_NEAR(scroller.Position(), 4.5f, 1e-4);
    world.Step();
    scroller.OnEndDrag(event);
    world.Steps(300);
    // The position's leap from -8 to 4 was a change of number, not a movement. Taken for the
    // finger's speed, it would throw the scroller far away.
    EXPECT_NEAR(scroller.Position(), 8, 2) << "no faster than the finger was";

    view->UpdateData(0);
    EXPECT_EQ(scroller.Position(), 0);
    EXPECT_EQ(view->SelectedIndex(), -1);
    // Nowhere to go while there are no cells.
    scroller.SetPosition(3);
    EXPECT_EQ(scroller.Position(), 0);
}

TEST_F(Carousel, ALoopRestsExactlyOnACell) {
    Open(true);
    view->UpdateData(10);
    for (const int cell : {7, 8, 9}) {
        view->scroller->SetPosition(-2.9f);
        view->SelectCell(cell);
        world.Steps(30);
        // -2.9 has no exact value as a float, so a way added up from it could miss by a little.
        // Compared exactly: the last step has to set the goal itself.
        EXPECT_EQ(view->scroller->Position(), float(cell - 10));
    }
}

TEST_F(Carousel, AnEmptiedOneSelectsNothing) {
    for (const bool loop : {false, true}) {
        Open(loop);
        view->UpdateData(5);
        view->scroller->JumpTo(0);
        // The position is 0 before and after, so the selection has to be cleared even though
        // nothing scrolls.
        view->UpdateData(0);
        EXPECT_EQ(view->SelectedIndex(), -1) << loop;
    }
}

TEST_F(Carousel, AScriptMaySelectACellWhileTheFirstOnesAreFilled) {
    for (const bool loop : {false, true}) {
        Open(loop);
        // Runs while UpdateData() is still filling its first cell. The rest of that call must not
        // overwrite the selection.
        act = [&] { view->SelectCell(3); };
        view->UpdateData(10);
        world.Steps(30);
        EXPECT_EQ(view->scroller->Position(), 3) << loop;
        EXPECT_EQ(view->SelectedIndex(), 3) << loop;
    }
}

TEST_F(Carousel, AScriptMaySendItElsewhereWhenItIsToldOfASelection) {
    Open();
    view->UpdateData(10);
    Scroller& scroller = *view->scroller;
    const std::pair<const char*, std::function<void()>> selections[] = {
        {"jump", [&] { scroller.JumpTo(7); }}, {"selection", [&] { view->SelectCell(7); }}};
    for (const auto& [name, select] : selections) {
        // Both ways of selecting cell 7 fill cells again, and in the first filling the script
        // sends the scroller to 2. The later order has to win over the one still being carried
        // out.
        act = [&] { scroller.JumpTo(2); };
        select();
        world.Steps(30);
        EXPECT_EQ(scroller.Position(), 2) << name;
        EXPECT_EQ(view->SelectedIndex(), 2) << name;
    }
}

TEST_F(Carousel, AScriptMayShortenItWhenItIsToldOfASelection) {
    for (const bool loop : {false, true})
        for (const int count : {0, 1, 4, 8}) {
            SCOPED_TRACE(testing::Message() << count << (loop ? ", a loop" : ""));
            Open(loop);
            view->UpdateData(10);
            act = [&] { view->UpdateData(count); };
            view->SelectCell(7);
            world.Steps(30);
            // 8 cells still have the selected 7; 4 leave 3, their last; none leave -1.
            EXPECT_EQ(view->SelectedIndex(), count - 1);
            EXPECT_EQ(Shown().empty() ? -1 : Shown().back(), count - 1);
        }
}

TEST_F(Carousel, AScriptMaySendItElsewhereWhileItFills) {
    Open();
    act = [&] { view->UpdateData(4); };
    view->UpdateData(10);
    view->scroller->SetPosition(9);
    // The inner call with 4 cells holds, although the outer one with 10 ends later. Position 9
    // therefore comes down to 3, with 1 and 2 beside it.
    EXPECT_EQ(Sorted(), (std::vector{1, 2, 3})) << "what was asked last";
    act = [&] { view->SelectCellDelay(0, 0); };
    view->UpdateData(4);
    EXPECT_EQ(Sorted(), (std::vector{0, 1, 2}));
    // The view goes while its own method is filling cells, which must then stop without a word in
    // the log. The fixture's view can't be used after this.
    act = [&] { engine::DestroyImmediate(&view->Owner()); };
    view->UpdateData(4);
    world.Step();
    EXPECT_THAT(world.log, IsEmpty());
}

}  // namespace
