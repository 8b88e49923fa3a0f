/*
 * Taps on small scenes and compares what the handlers heard, in order. Most tests place objects
 * with Add or Load, hook callbacks that write into the fixture's list, tap a point and then read
 * that list. The points matter, since objects placed over one another compete for the same tap.
 * The last test uses no taps: it steps the world's time and reads a text and a slider while their
 * values run.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>

#include "base/Format.h"
#include "support/UIWorld.h"
#include "ui/controls/Button.h"
#include "ui/controls/Toggle.h"
#include "widgets/RegisterTypes.h"
#include "widgets/controls/ControlExtensions.h"
#include "widgets/events/ClickSound.h"
#include "widgets/events/EventTriggerListener.h"
#include "widgets/events/PassEvent.h"
#include "widgets/events/UIBlock.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class WidgetsTest : public testing::Test, public test::UIWorld {
protected:
    WidgetsTest() { widgets::RegisterTypes(world.engine.types); }
    // Hands over the list and leaves it empty, so an expectation covers just what came since the
    // last reading.
    std::vector<std::string> Heard() { return std::exchange(heard, {}); }
    std::vector<std::string> heard;
};

TEST_F(WidgetsTest, AListenerTellsAllThatHaveJoined) {
    auto object = Add("listener", 0, 0, 100, 100);
    auto listener = object->AddComponent<Kestrel::EventTriggerListener>();
    for (int i = 0; i < 2; ++i)
        listener->PointerClickEvent += PointerEventDelegate(
            [&](const auto& e) { heard.push_back(base::Format("at {0}", e->position.x)); });
    Tap(50, 50);
    EXPECT_THAT(Heard(), ElementsAre("at 50", "at 50"));
}

TEST_F(WidgetsTest, AClickAsksForItsSound) {
    using Kestrel::ClickSound;
    Load(R"({"name": "a", "components": [{"type": "Engine.RectTransform"}, {"type": "Engine.UI.Image"},
             {"type": "Kestrel.ClickSound", "audioAsset": {"bundleName": "ui", "assetName": "click"}}]})");
    // No handler is set yet, and the tap has to pass without one.
    Tap(500, 250);
    ClickSound::OnClick = ClickSound::ClickDelegate([&](const auto& bundle, const auto& asset) {
        heard = {bundle, asset};
    });
    Tap(500, 250);
    EXPECT_THAT(Heard(), ElementsAre("ui", "click"));
    Load(R"({"name": "b", "components": [{"type": "Engine.RectTransform"}, {"type": "Engine.UI.Image"},
             {"type": "Kestrel.ClickSound", "audioAsset": {"assetName": "click"}}]})");
    // The handler from before is still set, but a sound without a bundle name asks for nothing.
    Tap(500, 250);
    EXPECT_THAT(Heard(), IsEmpty());
}

TEST_F(WidgetsTest, AClickGoesThroughAllLayers) {
    auto lowest = Add("lowest", 0, 0, 100, 100);
    lowest->AddComponent<Button>()->onClick += EventAction([&] { heard.push_back("lowest"); });
    for (const char* name : {"middle", "top"}) {
        auto layer = Add(name, 0, 0, 100, 100);
        layer->AddComponent<PenetratEvent>();
        // The name is captured by value because the loop variable is gone by the time of the tap.
        layer->AddComponent<Button>()->onClick += EventAction([&, name] { heard.push_back(name); });
    }
    // A child of the top layer lies over it, so the tap strikes the label first and still has to
    // count as one on top.
    Add("label", 0, 0, 100, 100, root->FindChild("top"));
    Tap(50, 50);
    // Each layer hands on a key press, which only a control answers, and a click.
    EXPECT_THAT(Heard(), ElementsAre("middle", "lowest", "lowest", "middle", "top"));
}

// Not to the window that its first half has opened.
TEST_F(WidgetsTest, AClickGoesThroughToOneThing) {
    // The first call hides the tip and opens a window in the same place; the second finds the
    // window there and returns, so one window is made. Were the receiver looked up again for the
    // second half of the tap, the list would hold "window" instead of a second "below".
    Add("below", 0, 0, 100, 100)->AddComponent<Button>()->onClick += EventAction([&] {
        heard.push_back("below");
        if (root->FindChild("window")) return;
        root->FindChild("tip")->SetActive(false);
        Add("window", 0, 0, 100, 100)->AddComponent<Button>()->onClick +=
            EventAction([&] { heard.push_back("window"); });
    });
    Add("tip", 0, 0, 100, 100)->AddComponent<PenetratEvent>();
    Tap(50, 50);
    EXPECT_THAT(Heard(), ElementsAre("below", "below"));
}

TEST_F(WidgetsTest, ABlockHidesWhatLiesBelow) {
    auto below = Add("below", 0, 0, 100, 100);
    below->AddComponent<Button>()->onClick += EventAction([&] { heard.push_back("below"); });
    auto block = Place(engine::SceneObject::Create("block", root), 0, 0, 100, 100);
    block->AddComponent<Kestrel::UIBlockPolygon>();
    // A triangle over half of the square, bounded by x + y = 100. The point 20, 20 gives 40 and
    // lies inside, so it is blocked; 80, 80 gives 160 and goes through to the button until a
    // UIBlock covers the whole rectangle.
    block->AddComponent<engine::PolygonCollider2D>()->points = {{0, 0}, {100, 0}, {0, 100}};
    Tap(20, 20);
    EXPECT_THAT(Heard(), IsEmpty());
    Tap(80, 80);
    EXPECT_THAT(Heard(), ElementsAre("below"));
    block->AddComponent<Kestrel::UIBlock>();
    Tap(80, 80);
    EXPECT_THAT(Heard(), IsEmpty());
}

TEST_F(WidgetsTest, AScriptsListenerReplacesTheLastOne) {
    auto button = Add("button", 0, 0, 100, 100)->AddComponent<Button>();
    ButtonExtensions::AddClickListener(*button, [&] { heard.push_back("first"); });
    // The second call takes the place of the first listener instead of joining it, unlike += on
    // the event itself.
    ButtonExtensions::AddClickListener(*button, [&] { heard.push_back("second"); });
    Tap(50, 50);
    EXPECT_THAT(Heard(), ElementsAre("second"));

    auto toggle = Add("toggle", 200, 0, 100, 100)->AddComponent<Toggle>();
    // Changing the toggle from inside its listener must not call the listener again, and its
    // exception must not spoil later taps. The toggle is left on, so the second tap turns it off,
    // which is not reported, and the third turns it on again.
    ToggleExtensions::AddClickListener(*toggle, [&](bool on) {
        heard.push_back(on ? "on" : "off");
        toggle->SetIsOn(false);
        toggle->SetIsOn(true);
        throw std::runtime_error("broken");
    });
    Tap(250, 50);
    EXPECT_THAT(Heard(), ElementsAre("on"));
    Tap(250, 50);
    EXPECT_THAT(Heard(), IsEmpty());
    Tap(250, 50);
    EXPECT_THAT(Heard(), ElementsAre("on"));
}

TEST_F(WidgetsTest, ValuesGoTheirWay) {
    world.Step();
    const Callback done([&] { heard.push_back("done"); });
    const engine::Ref<Text> text = Add("text", 0, 0, 100, 100)->AddComponent<Text>();
    TestExtensions::DoNumberTo(text, 0, 123456789, 0.5f, done);
    world.Step(0.25f);
    // Half the time gives three quarters of the way: 0.75 * 123456789 = 92592591.75, shown as
    // 92592592. A float could not hold the end value, as its nearest one is 123456792.
    EXPECT_EQ(text->GetText(), "92592592");  // slows down
    world.Step(0.25f);
    EXPECT_EQ(text->GetText(), "123456789");
    EXPECT_THAT(Heard(), ElementsAre("done"));

    // A duration that is no number ends at the next step, with the end value shown and the
    // callback called.
    TestExtensions::DoNumberTo(text, 0, 5, std::nanf(""), done);  // a script's 0 / 0
    world.Step();
    EXPECT_EQ(text->GetText(), "5");
    EXPECT_THAT(Heard(), ElementsAre("done"));

    // Tags don't count as characters: of a, b, c and d, half the time shows two, and the tag that
    // is open at that point is closed, giving "a<b>b</b>".
    TestExtensions::DOStrText(text, "a<b>bc</b>d", 0.5f, done)->SetEase(engine::Ease::Linear);
    world.Step(0.25f);
    EXPECT_EQ(text->GetText(), "a<b>b</b>");
    world.Step(0.25f);
    EXPECT_EQ(text->GetText(), "a<b>bc</b>d");

    // One character of several bytes has no half, so it is shown whole midway and not cut into
    // invalid text.
    TestExtensions::DOStrText(text, "😀", 0.5f, {})->SetEase(engine::Ease::Linear);
    world.Step(0.25f);
    EXPECT_EQ(text->GetText(), "😀");
    world.Step(0.25f);

    auto slider = Add("slider", 0, 0, 100, 100)->AddComponent<Slider>();
    slider->SetValue(0.5f);
    SliderExtensions::DoValueLiner(slider, 0, 1, 0.5f, done, true);
    world.Step(0.25f);
    EXPECT_FLOAT_EQ(slider->Value(), 0.75f);
    // Throws away the "done" of the text that ran with a callback before, so that the last
    // expectation counts the slider's alone.
    Heard();
    // The slider goes while its value is still running; the rest of the run must not touch it, yet
    // the callback is still due at the end.
    engine::DestroyImmediate(slider);
    world.Step(0.25f);
    EXPECT_THAT(Heard(), ElementsAre("done"));
}

}  // namespace
