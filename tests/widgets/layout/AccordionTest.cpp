// Sections fold out below their headers, and the list follows.
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "engine/AuthoredData.h"
#include "support/RectWorld.h"
#include "widgets/layout/Accordion.h"

using namespace Kestrel;
using engine::Ref;
using engine::SceneObject;

namespace {

// Four sections with headers of 30 and three rows of 50 each, 10 apart, in a view of 300.
class AccordionTest : public testing::Test, protected test::RectWorld {
protected:
    AccordionTest() {
        auto rect = nlohmann::json::parse(R"({"type": "Engine.RectTransform"})");
        auto element = [](float height) {
            return nlohmann::json{{"type", "Engine.UI.LayoutElement"}, {"preferredHeight", height}};
        };
        auto column = nlohmann::json::parse(R"({"type": "Engine.UI.VerticalLayoutGroup",
            "childForceExpandHeight": false})");
        auto children = nlohmann::json::array();
        for (int i = 0; i < 4; ++i) {
            const std::string block = "content/block" + std::to_string(i);
            // "#1" picks the second component of the block, its LayoutElement, by its place in the
            // list below. Putting another component before it would make the header point at the
            // wrong one.
            nlohmann::json header{{"type", "Kestrel.AccordionElement"}, {"content", block + "#1"}};
            children.push_back({{"name", "header"}, {"components", {rect, element(30), header}}});
            auto inner = column;
            // The gaps go into the blocks alone, as the outer list uses the column without them.
            // An open block is 3 * 50 + 2 * 10 = 170 high.
            inner["spacing"] = 10;
            nlohmann::json row{{"name", "row"}, {"components", {rect, element(50)}}};
            children.push_back({{"name", "block" + std::to_string(i)},
                                {"components", {rect, element(-1), inner}},
                                {"children", {row, row, row}}});
        }
        auto data = nlohmann::json::parse(R"({"name": "list", "components": [
            {"type": "Engine.RectTransform", "sizeDelta": [100, 300]}, {"type": "Kestrel.Accordion"},
            {"type": "Engine.UI.ScrollRect", "content": "content#0"}], "children": [{"name": "content",
            "components": [{"type": "Engine.RectTransform", "pivot": [0.5, 1]},
            {"type": "Engine.UI.ContentSizeFitter", "verticalFit": 2}]}]})");
        data["children"][0]["components"].push_back(column);
        data["children"][0]["children"] = children;
        list = engine::ReadTree(data, engine::ResolvePackaged, false);
        list->SetParent(canvas, false);
        content = list->FindChild("content");
        // Sizes depend on one another from the rows up to the list, so the layout gets a few steps
        // to settle before a test measures it.
        world.Steps(3);
    }
    // Headers and blocks alternate among the children: section i has its header at 2i and its
    // block at 2i + 1.
    Ref<AccordionElement> Header(size_t i) const {
        return content->Children()[2 * i]->Get<AccordionElement>();
    }
    Ref<SceneObject> Block(size_t i) const { return content->Children()[2 * i + 1]; }

    Ref<SceneObject> list, content;
};

TEST_F(AccordionTest, OpensAtOnceOrStepByStep) {
    // Four headers of 30 and nothing else, as closed blocks take no room.
    EXPECT_EQ(PlaceOf(content).height, 120);
    Header(0)->SetIsOn(true);
    world.Step();
    EXPECT_EQ(PlaceOf(Block(0)).height, 170);
    Header(0)->SetIsOn(false);
    world.Step();
    EXPECT_FALSE(Block(0)->IsActive());

    list->Get<Accordion>()->TransitionType = Accordion::Transition::Tween;
    for (const char* time : {"first", "second"}) {  // once closed, it has no gaps
        SCOPED_TRACE(time);
        Header(0)->SetIsOn(true);
        world.Steps(10);
        // Ten steps in, the block is on its way: higher than its two gaps of 10 and still well
        // below 170.
        EXPECT_GT(PlaceOf(Block(0)).height, 20);
        EXPECT_LT(PlaceOf(Block(0)).height, 150);
        world.Steps(20);
        EXPECT_FLOAT_EQ(PlaceOf(Block(0)).height, 170);
        Header(0)->SetIsOn(false);
        world.Steps(10);
        // While it folds up the block has to stay active, or it would vanish at once; it is
        // switched off when the movement is over.
        EXPECT_TRUE(Block(0)->IsActive());
        world.Steps(20);
        EXPECT_FALSE(Block(0)->IsActive());
    }

    // The header in the copy must open the block beside it, not the one in the list it was copied
    // from.
    auto copy = engine::Instantiate(list, canvas)->FindChild("content");
    copy->Children()[0]->Get<AccordionElement>()->SetIsOn(true);
    world.Steps(30);
    EXPECT_FLOAT_EQ(PlaceOf(copy->Children()[1]).height, 170) << "in a copy of the list";
}

TEST_F(AccordionTest, ScrollsToWhatOpens) {
    list->Get<Accordion>()->TransitionType = Accordion::Transition::Tween;
    Header(0)->SetIsOn(true);
    world.Steps(100);
    // One open section makes 120 + 170 = 290, which fits into the view of 300. So the list stays
    // with its top at the upper edge, 150 above the middle.
    EXPECT_NEAR(content->Transform().AsRect()->AnchoredPosition().y, 150, 0.5) << "it could be seen";
    Header(3)->SetIsOn(true);
    world.Steps(200);
    // Two open sections make 460, more than the view holds, and the last one can be seen whole
    // only at the very bottom, which is position 0.
    EXPECT_NEAR(list->Get<ScrollRect>()->VerticalNormalizedPosition(), 0, 0.01);
}

// What was closed again before the list had come there isn't looked for later.
TEST_F(AccordionTest, GivesUpWhereNothingScrolls) {
    auto scroll = list->Get<ScrollRect>();
    // Opened at once, these two make the list 460 high, so that it can scroll when the third one
    // opens.
    for (size_t i : {0, 1}) Header(i)->SetIsOn(true);
    world.Step();
    scroll->SetVerticalNormalizedPosition(1);
    list->Get<Accordion>()->TransitionType = Accordion::Transition::Tween;
    Header(2)->SetIsOn(true);
    // Long enough for the third section to start opening, too short for it to finish.
    world.Steps(12);
    list->Get<Accordion>()->TransitionType = Accordion::Transition::Instant;
    // Closed at once, the list is 120 high in a view of 300. Nothing can scroll any more, so the
    // search for the third section has to end without reaching it.
    for (size_t i : {0, 1, 2}) Header(i)->SetIsOn(false);
    world.Steps(60);
    for (size_t i : {0, 1}) Header(i)->SetIsOn(true);
    world.Step();
    // The list can scroll again and stands at its top. A search left over from before would move
    // it away from 1 within the steps below.
    scroll->SetVerticalNormalizedPosition(1);
    world.Steps(60);
    EXPECT_EQ(scroll->VerticalNormalizedPosition(), 1);
}

}  // namespace
