// Rows of words, and circles.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "engine/AuthoredData.h"
#include "support/RectWorld.h"
#include "ui/layout/LayoutElement.h"
#include "ui/layout/LinearLayoutGroups.h"
#include "widgets/layout/FlowLayoutGroup2.h"

using engine::Rect;
using engine::Ref;
using engine::SceneObject;
using testing::ElementsAre;

namespace {

// Opens a group from its authored settings under the canvas and reads where its children ended up.
// Places count from the group's upper left corner, with y growing downwards.
class LayoutGroups : public testing::Test, protected test::RectWorld {
protected:
    // With `count` children of 40 x 20; the group's settings as an author writes them.
    Ref<SceneObject> Open(const char* settings, int count) {
        nlohmann::json components = nlohmann::json::parse(settings);
        // The expected places rest on this size: rows are 100 wide and the group is 200 high.
        const nlohmann::json rect{{"type", "Engine.RectTransform"}, {"sizeDelta", {100, 200}}};
        components.insert(components.begin(), rect);
        auto object =
            engine::ReadTree({{"name", "group"}, {"components", components}}, engine::ResolvePackaged, false);
        object->SetParent(canvas, false);
        for (int i = 0; i < count; ++i) {
            // The rectangle and the preferred size agree, so a child changes its size only when a
            // group gives it another one.
            auto element = Add("child", object, {40, 20})->AddComponent<LayoutElement>();
            element->SetPreferredWidth(40);
            element->SetPreferredHeight(20);
        }
        world.Step();
        return object;
    }
    static std::vector<std::pair<float, float>> PlacesIn(const Ref<SceneObject>& object) {
        std::vector<std::pair<float, float>> places;
        for (SceneObject* child : object->Children()) places.emplace_back(PlaceOf(child).x, PlaceOf(child).y);
        return places;
    }
    using Places = std::vector<std::pair<float, float>>;
};

TEST_F(LayoutGroups, WordsFlowInRows) {
    // Two children and their gap take 40 + 10 + 40 = 90 of the 100, a third would need 140, so it
    // starts a row at 20 + 5 = 25. The rows are 45 high together: aligned to the bottom the last
    // one starts at 180, in the middle the first starts at (200 - 45) / 2 = 77.5.
    struct Case {
        const char* settings;
        Places places;
    } cases[] = {
        {R"([{"type": "Kestrel.FlowLayoutGroup2", "spacing": [10, 5]}])", {{0, 0}, {50, 0}, {0, 25}}},
        {R"([{"type": "Kestrel.FlowLayoutGroup2", "spacing": [10, 5], "rowPadding": [0, 7]}])",
         {{0, 0}, {50, 0}, {7, 25}}},
        // From below: the last two stand in the bottom row.
        {R"([{"type": "Kestrel.FlowLayoutGroup2", "spacing": [10, 5], "childAlignment": 6}])",
         {{0, 155}, {0, 180}, {50, 180}}},
        {R"([{"type": "Kestrel.FlowLayoutGroup2", "spacing": [10, 5], "childAlignment": 3}])",
         {{0, 77.5f}, {50, 77.5f}, {0, 102.5f}}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.settings);
        auto flow = Open(c.settings, 3);
        EXPECT_EQ(PlacesIn(flow), c.places);
        // The wanted height is that of the two rows, whatever the alignment or the padding.
        EXPECT_EQ(flow->Get<Kestrel::FlowLayoutGroup2>()->GetLayoutSize(1).preferred, 45);
    }
}

TEST_F(LayoutGroups, AGroupWithoutARectangleLaysOutNothing) {
    const auto column = Open(R"([{"type": "Engine.UI.VerticalLayoutGroup"}])", 1);
    const auto inner = SceneObject::Create("no rectangle", column);
    inner->AddComponent<Kestrel::FlowLayoutGroup2>();
    const auto word = Add("word", inner, {40, 20})->AddComponent<LayoutElement>();
    // Differs from the width of 40 that the word has, so a layout that did take place would show
    // in its size.
    word->SetPreferredWidth(60);
    // Changing the spacing makes the outer column lay out again, with the inner group among its
    // children.
    column->Get<VerticalLayoutGroup>()->SetSpacing(5);
    world.Step();
    EXPECT_EQ(word->Transform().AsRect()->SizeDelta(), (engine::Vector2{40, 20}));
}

TEST_F(LayoutGroups, AFitterTakesTheRowsWidth) {
    auto flow = Open(R"([{"type": "Kestrel.FlowLayoutGroup2", "workingRowWidth": 90},
        {"type": "Engine.UI.ContentSizeFitter", "horizontalFit": 2, "verticalFit": 2}])",
                     3);
    // The width of the fuller row, 40 + 40, and neither the 90 a row may take nor the 100 the
    // group began with. A third child would make 120, so there are two rows of 20.
    EXPECT_EQ(PlaceOf(flow).width, 80);
    EXPECT_EQ(PlaceOf(flow).height, 40);
    auto wide = flow->Children()[0]->Get<LayoutElement>();
    wide->SetPreferredWidth(500);
    world.Step();
    EXPECT_EQ(PlaceOf(flow->Children()[0]).width, 90) << "shrunk to its row";
    // The wide child fills the first row by itself, and the next one moves down to the second.
    EXPECT_EQ(PlaceOf(flow->Children()[1]).y, 20);
}

TEST_F(LayoutGroups, OthersStandInACircle) {
    auto circle = Open(R"([{"type": "Kestrel.RadialLayoutGroup", "distance": 50, "maxAngle": 360,
        "startAngle": 90}])",
                       4);
    // Four children share 360 degrees in steps of 90, counterclockwise from the top, where the
    // start angle of 90 points. The full circle is divided by four and not by the three gaps, or
    // the last child would stand on the first.
    const float expected[4][2] = {{0, 50}, {-50, 0}, {0, -50}, {50, 0}};
    for (size_t i = 0; i < 4; ++i) {
        const engine::Vector3 at = circle->Children()[i]->Transform().Place();
        EXPECT_NEAR(at.x, expected[i][0], 1e-4);
        EXPECT_NEAR(at.y, expected[i][1], 1e-4);
    }
}

}  // namespace
