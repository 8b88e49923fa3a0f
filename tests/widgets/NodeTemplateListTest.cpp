/*
 * Checks that resetting a used node restores its place, scale, texts and activity from what was
 * first read of its template, a record that is kept until the game stops.
 */
#include "widgets/NodeTemplateList.h"

#include <gtest/gtest.h>

#include "support/UIWorld.h"
#include "ui/text/Text.h"
#include "widgets/RegisterTypes.h"

using Kestrel::NodeTemplateList;

namespace {

class NodeTemplateListTest : public testing::Test, protected test::UIWorld {
protected:
    // The record is static, so it is dropped here and later tests start without it.
    ~NodeTemplateListTest() override { NodeTemplateList::OnGameStop(); }
};

TEST_F(NodeTemplateListTest, AUsedNodeLooksLikeItsTemplateAgain) {
    widgets::RegisterTypes(world.engine.types);
    const auto original = Load(R"({"name": "row", "components": [
        {"type": "Engine.RectTransform", "anchoredPosition": [3, 4]}], "children": [
        {"name": "label", "components": [{"type": "Engine.RectTransform"},
            {"type": "Engine.UI.Text", "text": "name", "fontSize": 20}]},
        {"name": "mark", "active": false, "components": [{"type": "Engine.RectTransform"}]}]})");
    const auto node = engine::Instantiate(original, root);
    const auto text = node->FindChild("label")->Get<Text>();
    // Touches each kind of state that the reset must restore, with activity in both directions:
    // the label is hidden and the mark is shown.
    const auto use = [&] {
        node->Transform().AsRect()->SetAnchoredPosition({50, 60});
        node->Transform().SetLocalScale({2, 2, 2});
        text->SetText("hero");
        text->Change<&FontData::fontSize>(9);
        text->Owner().SetActive(false);
        node->FindChild("mark")->SetActive(true);
    };
    use();
    NodeTemplateList::ResetNode(node, original);
    EXPECT_EQ(node->Transform().AsRect()->AnchoredPosition(), (engine::Vector2{3, 4}));
    // The template's data names no scale, so this is the default.
    EXPECT_EQ(node->Transform().LocalScale(), (engine::Vector3{1, 1, 1}));
    EXPECT_EQ(text->GetText(), "name");
    EXPECT_EQ(text->GetFontData().fontSize, 20);
    EXPECT_TRUE(text->Owner().IsActive());
    EXPECT_FALSE(node->FindChild("mark")->IsActive());

    // Changes the template after its first reading, which the record must not notice.
    original->FindChild("label")->Get<Text>()->SetText("changed");
    use();
    NodeTemplateList::ResetNode(node, original);
    EXPECT_EQ(text->GetText(), "name") << "as it was when it was first read";
    // Forgets the record, so the next reset reads the template anew and finds the changed text.
    NodeTemplateList::OnGameStop();
    NodeTemplateList::ResetNode(node, original);
    EXPECT_EQ(text->GetText(), "changed");
}

}  // namespace
