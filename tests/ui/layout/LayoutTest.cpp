// Where layouts put what hangs below them.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "engine/AuthoredData.h"
#include "support/RectWorld.h"
#include "ui/layout/AspectRatioFitter.h"
#include "ui/layout/ContentSizeFitter.h"
#include "ui/layout/GridLayoutGroup.h"
#include "ui/layout/LayoutElement.h"
#include "ui/layout/LayoutUtility.h"
#include "ui/layout/LinearLayoutGroups.h"

using engine::Rect;
using engine::Ref;
using engine::SceneObject;

namespace {

// Places are read through PlaceOf, relative to the parent and counted from its top left corner
// with y growing downwards, so a top padding of 20 puts the first child at y = 20.
class Layout : public testing::Test, protected test::RectWorld {
protected:
    // Sets only the preferred sizes; what a child gets beyond them comes from the group above it.
    static Ref<LayoutElement> AddElement(const Ref<SceneObject>& parent, float width, float height) {
        auto element = Add("element", parent)->AddComponent<LayoutElement>();
        element->SetPreferredWidth(width);
        element->SetPreferredHeight(height);
        return element;
    }
    // Follows the order of the siblings, so the expected lists depend on it too.
    static std::vector<Rect> PlacesIn(const Ref<SceneObject>& parent) {
        std::vector<Rect> places;
        for (SceneObject* child : parent->Children()) places.push_back(PlaceOf(child));
        return places;
    }
};

TEST_F(Layout, AColumnPlacesSizesAndFollowsItsChildren) {
    auto column = Add("column", canvas, {200, 200});
    auto group = column->AddComponent<VerticalLayoutGroup>();
    group->SetPadding({10, 10, 20, 0});
    group->SetSpacing(5);
    // Of the height of 200, the padding takes 20, the spacing 5 and the children 30 + 60, which
    // leaves 85. Each gets 42.5 more: 72.5 and 102.5, and the second starts at 20 + 72.5 + 5 =
    // 97.5.
    auto first = AddElement(column, 50, 30), second = AddElement(column, 50, 60);
    world.Step();
    // 85 are left over, for both alike.
    EXPECT_THAT(PlacesIn(column),
                testing::ElementsAre(Rect{10, 20, 180, 72.5f}, Rect{10, 97.5f, 180, 102.5f}));

    second->SetFlexibleHeight(0);
    first->SetFlexibleHeight(3);  // to 1, which every child gets
    world.Step();
    // Weights of 3 and 1 split the rest, so the first gets three quarters of 85: 30 + 63.75 =
    // 93.75.
    EXPECT_EQ(PlaceOf(&first->Owner()).height, 30 + 85 * 0.75f);

    // Comes, goes, stands elsewhere: also without a component that could tell.
    auto fitter = column->AddComponent<ContentSizeFitter>();
    fitter->SetVerticalFit(ContentSizeFitter::FitMode::PreferredSize);
    world.Step();
    // 20 + 30 + 5 + 60: the fitter takes preferred sizes, so nothing is left for the flexible
    // shares.
    EXPECT_EQ(PlaceOf(column).height, 115);
    auto plain = Add("plain", column);
    world.Step();
    // The plain child asks for no height, but as a further child it costs one more spacing of 5.
    EXPECT_EQ(PlaceOf(column).height, 120);
    plain->SetActive(false);
    world.Step();
    EXPECT_EQ(PlaceOf(column).height, 115);
    second->Owner().SetSiblingIndex(0);
    world.Step();
    EXPECT_EQ(PlaceOf(&second->Owner()).y, 20);
    engine::Destroy(&second->Owner());
    // The second step gives the destruction time to reach the layout.
    world.Steps(2);
    EXPECT_EQ(PlaceOf(column).height, 50);
    EXPECT_EQ(PlaceOf(&first->Owner()).y, 20);
    first->SetIgnoreLayout(true);
    world.Step();
    // With its only child ignored, just the top padding of 20 remains.
    EXPECT_EQ(PlaceOf(column).height, 20);
    // Axis 1 is the vertical one, the only one that the fitter was told to fit.
    EXPECT_TRUE(LayoutUtility::IsDriven(*column->Transform().AsRect(), 1));
    EXPECT_FALSE(LayoutUtility::IsDriven(*column->Transform().AsRect(), 0));
}

TEST_F(Layout, InnerLayoutsCountForTheOuter) {
    auto row = Add("row", canvas, {500, 100});
    row->AddComponent<HorizontalLayoutGroup>()->SetChildAlignment(TextAnchor::MiddleCenter);
    // Has no LayoutElement: its group passes the leaf's wish up to the row.
    auto inner = Add("inner", row);
    inner->AddComponent<VerticalLayoutGroup>();
    auto leaf = AddElement(inner, 80, 40);
    auto fitter = row->AddComponent<ContentSizeFitter>();
    fitter->SetHorizontalFit(ContentSizeFitter::FitMode::PreferredSize);
    world.Step();
    EXPECT_EQ(PlaceOf(row).width, 80);
    // The change happens two levels below the fitter and has to travel up, before the new width
    // travels down again, all in one step.
    leaf->SetPreferredWidth(120);
    world.Step();
    EXPECT_EQ(PlaceOf(row).width, 120);
    EXPECT_EQ(PlaceOf(inner).width, 120);
}

// A panel between two layouts, stretched by the outer one: the inner one follows in the same frame.
TEST_F(Layout, WhatALayoutResizesIsLaidOutAtOnce) {
    auto column = Add("column", canvas, {200, 200});
    column->AddComponent<VerticalLayoutGroup>();
    // Without a layout component, so the chain of layouts is interrupted here.
    auto panel = Add("panel", column);
    auto inner = Add("inner", panel);
    // Anchored to all corners, the inner object changes its size with the panel, not through a
    // layout.
    inner->Transform().AsRect()->SetAnchorMin({0, 0});
    inner->Transform().AsRect()->SetAnchorMax({1, 1});
    inner->AddComponent<HorizontalLayoutGroup>();
    auto leaf = AddElement(inner, 10, 10);
    world.Step();
    EXPECT_EQ(PlaceOf(&leaf->Owner()), (Rect{0, 0, 200, 200}));
    column->Transform().AsRect()->SetSizeDelta({300, 100});
    world.Step();
    EXPECT_EQ(PlaceOf(&leaf->Owner()), (Rect{0, 0, 300, 100}));
}

// Counts how often it is asked.
struct Counter : engine::Component, ILayoutElement, ILayoutMarker {
    TYPED(Counter, engine::Component, "Test.Counter")
    engine::Component& AsComponent() override { return *this; }
    // Adds the axis itself: 0 for the horizontal run and 1 for the vertical one, so a whole pass
    // counts once.
    void CalculateLayoutInput(int axis) override { count += axis; }
    LayoutSize GetLayoutSize(int) override { return {10, 10, 0}; }
    int count = 0;
};

TEST_F(Layout, IsMadeOnceAPassAndNotAtRest) {
    world.engine.types.Add<Counter>();
    auto column = Add("column", canvas, {200, 200});
    auto group = column->AddComponent<VerticalLayoutGroup>();
    auto counter = Add("counter", column)->AddComponent<Counter>();
    world.Steps(3);
    // Taken after the first frames, as building the layout counts as well.
    const int before = counter->count;
    for (int i = 1; i <= 10; ++i) {
        // A different value each time, so that every call is a real change.
        group->SetSpacing(float(i));
        LayoutMgr::SetDirty(*counter);
    }
    world.Steps(3);
    // Ten changes before one step make one pass, and the two steps after it make none.
    EXPECT_EQ(counter->count, before + 1);
}

TEST_F(Layout, AGridFillsItsLines) {
    // Settings to merge into the component's data, and where the five cells should then lie. In
    // 190 with cells of 50 and gaps of 10 there is room for (190 + 10) / 60, so three columns; the
    // other two cells start a second row. The last case passes values far out of range, which must
    // neither overflow nor give more than one plain row.
    struct Case {
        const char* settings;
        std::vector<float> places;  // x, y of each of five
    } cases[] = {
        {R"({})", {0, 0, 60, 0, 120, 0, 0, 50, 60, 50}},
        {R"({"startCorner": 3})", {120, 50, 60, 50, 0, 50, 120, 0, 60, 0}},
        {R"({"startAxis": 1, "constraint": 1, "constraintCount": 2})", {0, 0, 0, 50, 0, 100, 60, 0, 60, 50}},
        {R"({"constraint": 2, "constraintCount": 1})", {0, 0, 60, 0, 120, 0, 180, 0, 240, 0}},
        {R"({"startAxis": 7, "constraint": 1, "constraintCount": 2147483647})",
         {0, 0, 60, 0, 120, 0, 180, 0, 240, 0}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.settings);
        auto data = nlohmann::json::parse(c.settings);
        // The cases hold only what differs, so the type is added here.
        data["type"] = "Engine.UI.GridLayoutGroup";
        auto object = engine::ReadTree(
            {{"name", "grid"},
             {"components", {{{"type", "Engine.RectTransform"}, {"sizeDelta", {190, 190}}}, data}}},
            engine::ResolvePackaged, false);
        object->SetParent(canvas, false);
        auto grid = object->Get<GridLayoutGroup>();
        // Makes steps of 60 across and 50 down, the multiples that the expected places consist of.
        grid->SetCellSize({50, 40});
        grid->SetSpacing({10, 10});
        for (int i = 0; i < 5; ++i) Add("cell", object);
        world.Step();
        std::vector<float> places;
        for (const Rect& place : PlacesIn(object)) places.insert(places.end(), {place.x, place.y});
        EXPECT_EQ(places, c.places);
    }
}

TEST_F(Layout, ARatioIsKept) {
    using Mode = AspectRatioFitter::AspectMode;
    auto frame = Add("frame", canvas, {200, 100});
    auto fitter = Add("picture", frame, {50, 50})->AddComponent<AspectRatioFitter>();
    fitter->SetAspectRatio(1);
    auto size = [&] { return PlaceOf(&fitter->Owner()); };
    fitter->SetMode(Mode::FitInParent);
    // Fitting a ratio of 1 into 200 by 100 gives 100 by 100, centred at (200 - 100) / 2 = 50. No
    // step is needed: setting the mode applies it.
    EXPECT_EQ(size(), (Rect{50, 0, 100, 100}));
    fitter->SetMode(Mode::EnvelopeParent);
    // Covering takes the longer side, 200 by 200, so it sticks out by 50 above and below.
    EXPECT_EQ(size(), (Rect{0, -50, 200, 200}));
    frame->Transform().AsRect()->SetSizeDelta({300, 100});
    world.Step();
    // The parent's new width of 300 makes it 300 high, and (100 - 300) / 2 = -100.
    EXPECT_EQ(size(), (Rect{0, -100, 300, 300}));
}

}  // namespace
