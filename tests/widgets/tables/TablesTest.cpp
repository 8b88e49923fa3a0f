/*
 * Tests what joins a panel to its scripts: widgets found by name, events that controls raise, and
 * variables bound by the components below their table. The panels are loaded from JSON, so the
 * reading of their references is tested along with them. For events, the binding on a control
 * raises a name, the panel's table passes it to the listeners, and these write it to a list that
 * is emptied at each look.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/Format.h"
#include "support/UIWorld.h"
#include "widgets/RegisterTypes.h"
#include "widgets/tables/UIEventBind.h"
#include "widgets/tables/UINameTable.h"
#include "widgets/tables/UIVariableTable.h"

using engine::Ref;
using testing::ElementsAre;
using testing::IsEmpty;
using namespace Kestrel;

namespace {

// `seen` is static because it has to outlive the components: the last entry is written while one
// is being destroyed. Binding adds the name with the value found, or "none"; unbinding adds the
// name after a minus sign.
struct Bind final : UIVariableBind {
    TYPED(Bind, UIVariableBind, "Test.Bind")
    void BindVariables() override {
        const UIVariable* gold = FindVariable("gold");
        seen += Name() + ":" + (gold ? std::to_string(gold->IntegerValue()) : "none") + " ";
    }
    void UnbindVariables() override { seen += "-" + Name() + " "; }
    static inline std::string seen;
};

class TablesTest : public testing::Test, protected test::UIWorld {
protected:
    TablesTest() {
        widgets::RegisterTypes(world.engine.types);
        world.engine.types.Add<Bind>();
    }
    std::vector<std::string> Heard() { return std::exchange(heard, {}); }
    template <class T = int>
    void Listen(const Object& panel, const char* event) {
        // T must be exactly the type that the control sends, as std::any_cast throws for another
        // one, even double for float. `event` is kept as a bare pointer, so the text has to
        // outlive the listener, as a literal does.
        panel->Get<UIEventTable>()->ListenEvent(event, [this, event](const SignalArguments& args) {
            heard.push_back(args.empty() ? event : base::Format("{0} {1}", event, std::any_cast<T>(args[0])));
        });
    }
    std::vector<std::string> heard;
};

TEST_F(TablesTest, WidgetsAreFoundByTheirNames) {
    auto panel = Load(R"({"name": "panel", "components": [
        {"type": "Kestrel.UINameTable", "binds": [{"Name": "Close", "Widget": "button"}]}],
        "children": [{"name": "button"}]})");
    auto names = panel->Get<UINameTable>();
    EXPECT_EQ(names->Find("Close"), panel->FindChild("button"));
    EXPECT_FALSE(names->Find("close"));
    // A name in use is refused and leaves the table as it was, so the count below is 2 and pair 1
    // is the panel.
    EXPECT_FALSE(names->Add("Close", panel));
    EXPECT_TRUE(names->Add("panel", panel));
    EXPECT_EQ(names->GetCount(), 2);
    EXPECT_EQ(names->GetBindPair(1).Widget, panel);
    EXPECT_THROW(names->GetBindPair(2), std::out_of_range);
}

TEST_F(TablesTest, ControlsRaiseTheEventsOfTheirPanel) {
    // "click" is listed twice and must still be heard once for each press. "unknown" and "lost"
    // are bound but not listed, so the release of the button raises nothing.
    const auto panel = Load(R"({"name": "panel", "components": [{"type": "Engine.RectTransform"},
        {"type": "Kestrel.UIEventTable", "events": ["click", "down", "click", "slide", "text", "end", "key"]}],
        "children": [
        {"name": "button", "components": [{"type": "Engine.RectTransform"}, {"type": "Engine.UI.Button"},
            {"type": "Kestrel.UIEventBindClick", "eventName": "click"},
            {"type": "Kestrel.UIEventBindTouch", "downEventName": "down", "upEventName": "unknown"}]},
        {"name": "slider", "components": [{"type": "Engine.RectTransform"}, {"type": "Engine.UI.Slider"},
            {"type": "Kestrel.UIEventBindSlider", "eventName": "slide"}]},
        {"name": "field", "components": [{"type": "Engine.RectTransform"}, {"type": "Engine.UI.InputField"},
            {"type": "Kestrel.UIEventBindInputField", "valueChangedEventName": "text",
             "endEditEventName": "end"},
            {"type": "Kestrel.UIEventBindInputFieldKey", "keyEvents": [
                {"eventName": "key", "keyCode": 13}, {"eventName": "lost", "keyCode": 14}]}]}]})");
    EXPECT_TRUE(world.Logged("Can not find event: lost"));
    const auto clone = engine::Instantiate(panel, root);  // one in use has its events, too
    for (const auto& one : {panel, clone}) {
        Listen(one, "click");
        Listen(one, "down");
        Listen<float>(one, "slide");
        Listen<std::string>(one, "text");
        Listen<std::string>(one, "end");
        Listen(one, "key");
        // An unknown event still gives back a handle that can be disposed of.
        one->Get<UIEventTable>()->ListenEvent("unknown", {})->Dispose();

        const auto press = [&] {
            const auto button = one->FindChild("button");
            const auto event = std::make_shared<PointerEventData>();
            button->Get<UIEventBindTouch>()->OnPointerDown(event);
            button->Get<UIEventBindTouch>()->OnPointerUp(event);
            button->Get<UIEventBindClick>()->OnPointerClick(event);
        };
        press();
        EXPECT_THAT(Heard(), ElementsAre("down", "click"));
        // This silences the click binding but not the touch binding, which goes on raising "down".
        one->FindChild("button")->Get<Selectable>()->SetInteractable(false);
        press();
        EXPECT_THAT(Heard(), ElementsAre("down"));

        const auto slider = one->FindChild("slider")->Get<Slider>();
        slider->SetValue(0.5f);
        slider->Get<UIEventBindSlider>()->SetEnabled(false);
        slider->SetValue(1);
        EXPECT_THAT(Heard(), ElementsAre("slide 0.5"));

        const auto field = one->FindChild("field")->Get<InputField>();
        // The key is released in both frames, but the field is not yet selected in the first, so
        // "key" is heard once.
        world.engine.input->releasedKeys = {13};
        world.Step();
        field->Select();
        world.Step();
        world.engine.input->releasedKeys.clear();
        field->SetText("ab");
        field->OnSubmit(nullptr);
        EXPECT_THAT(Heard(), ElementsAre("key", "text ab", "end ab"));
        one->Get<UIEventTable>()->ClearAllEvents();
        press();
        EXPECT_THAT(Heard(), IsEmpty());
    }
}

TEST_F(TablesTest, VariablesAreBoundOnceByTheNearestTable) {
    // The value is 2^53 + 1, which a double cannot hold, so it must be read as an integer
    // throughout. "hidden" is bound although it is inactive. "other" finds nothing: its nearest
    // table is empty, and the search does not go on to the outer one.
    const auto panel = Load(R"({"name": "panel", "components": [{"type": "Kestrel.UIVariableTable",
        "variables": [{"name": "gold", "type": 1, "integerValue": "9007199254740993"}]}],
        "children": [{"name": "hidden", "active": false, "components": [{"type": "Test.Bind"}]},
                     {"name": "inner", "components": [{"type": "Kestrel.UIVariableTable"}],
                      "children": [{"name": "other", "components": [{"type": "Test.Bind"}]}]}]})");
    EXPECT_EQ(std::exchange(Bind::seen, ""), "hidden:9007199254740993 other:none ");
    // Bound while it was inactive, the component must not be bound a second time when it wakes.
    panel->FindChild("hidden")->SetActive(true);
    EXPECT_EQ(Bind::seen, "");
    engine::DestroyImmediate(panel->FindChild("hidden"));
    EXPECT_EQ(Bind::seen, "-hidden ");
}

}  // namespace
