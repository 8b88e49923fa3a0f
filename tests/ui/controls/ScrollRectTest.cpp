// A list under the finger.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "support/RectWorld.h"
#include "ui/controls/ScrollRect.h"
#include "ui/layout/ContentSizeFitter.h"
#include "ui/layout/LayoutElement.h"
#include "ui/layout/LinearLayoutGroups.h"

using engine::Vector2;

namespace {

// Puts a list 1000 high into a view 200 high and drags it through the handlers. The content's
// anchors and pivot all sit at its top middle, so At() is the distance scrolled: 0 at the top and
// 800 at the end.
class Scroll : public testing::Test, protected test::RectWorld {
protected:
    Scroll() {
        auto view = Add("view", canvas, {100, 200});
        scroll = view->AddComponent<ScrollRect>();
        auto inside = Add("content", view, {100, 1000});
        content = inside->Transform().AsRect();
        content->SetAnchorMin({0.5f, 1});
        content->SetAnchorMax({0.5f, 1});
        content->SetPivot({0.5f, 1});
        scroll->content = content;
        scroll->horizontal = false;
        world.Step();
    }
    // Calls the handlers itself, with no input module in between. The way is split evenly with a
    // frame after each part, so Drag(80, 4) goes 20 a frame; the time that passes there is what
    // gives the content a velocity. One event object is shared by all the calls and changed in
    // place.
    void Drag(float by, int frames) {
        auto event = std::make_shared<PointerEventData>();
        event->position = {500, 500};
        event->dragging = true;
        scroll->OnInitializePotentialDrag(event);
        scroll->OnBeginDrag(event);
        for (int i = 0; i < frames; ++i) {
            event->position.y += by / float(frames);
            scroll->OnDrag(event);
            world.Step();
        }
        scroll->OnEndDrag(event);
    }
    float At() const { return content->AnchoredPosition().y; }

    engine::Ref<ScrollRect> scroll;
    engine::Ref<engine::RectTransform> content;
};

TEST_F(Scroll, FollowsTheFingerAndGlidesOn) {
    std::vector<Vector2> told;
    scroll->onValueChanged += EventAction_Vec2([&](Vector2 at) { told.push_back(at); });
    // 1 is the top of the list and 0 its end.
    EXPECT_EQ(scroll->VerticalNormalizedPosition(), 1);
    Drag(80, 4);
    EXPECT_FLOAT_EQ(At(), 80);
    EXPECT_GT(scroll->velocity.y, 100);
    // Long enough for the glide to run out; the velocity must then be exactly zero, not merely
    // small.
    world.Steps(600);
    EXPECT_GT(At(), 100);
    EXPECT_EQ(scroll->velocity, Vector2{});
    // The list can travel 1000 - 200 = 800, so the last position told has to match 1 - At() / 800.
    EXPECT_NEAR(told.back().y, 1 - At() / 800, 1e-5);

    const size_t count = told.size();
    world.Steps(10);
    EXPECT_EQ(told.size(), count) << "told though it stands still";
    scroll->inertia = false;
    const float before = At();
    // Without inertia the list stays where the finger left it, even after another 60 frames.
    Drag(-50, 2);
    world.Steps(60);
    EXPECT_FLOAT_EQ(At(), before - 50);
}

TEST_F(Scroll, ComesBackFromBeyondAnEnd) {
    Drag(-150, 5);
    EXPECT_LT(At(), -10);
    EXPECT_GT(At(), -100) << "it follows less and less";
    const float caught = At();
    // Catches the list while it is still beyond its end. The drag must start from where the list
    // is now; damping the overshoot a second time would make it jump under a finger that hardly
    // moves.
    Drag(-0.01f, 1);
    EXPECT_NEAR(At(), caught, 0.1);
    world.Steps(120);
    EXPECT_NEAR(At(), 0, 0.1);

    scroll->movementType = ScrollRect::MovementType::Clamped;
    Drag(-150, 5);
    EXPECT_NEAR(At(), 0, 0.001);
    // The position follows from the whole way since the drag began and is clamped afterwards. With
    // the finger at -100 and then -40 the list stays at 0, and at 30 it stands at 30. Adding up
    // the single moves instead would already have it at 60 when the finger is back at -40.
    auto event = std::make_shared<PointerEventData>();
    event->dragging = true;
    scroll->OnBeginDrag(event);
    for (const auto& [finger, at] : {std::pair(-100, 0), {-40, 0}, {30, 30}}) {  // it waits for the finger
        event->position.y = float(finger);
        scroll->OnDrag(event);
        EXPECT_NEAR(At(), at, 0.001);
    }
    scroll->OnEndDrag(event);
    // Fast enough to shoot past the end within a frame or so; it must stop at 800 all the same.
    scroll->velocity = {0, 100000};
    world.Steps(120);
    EXPECT_NEAR(At(), 800, 0.01);
}

TEST_F(Scroll, GoesWhereItIsSent) {
    scroll->velocity = {0, 50};
    // (1 - 0.25) * 800 = 600. Sending the list somewhere also stops its glide, otherwise the ten
    // frames below would carry it on.
    scroll->SetVerticalNormalizedPosition(0.25f);
    EXPECT_NEAR(At(), 600, 0.01);
    EXPECT_EQ(scroll->velocity, Vector2{});
    world.Steps(10);
    EXPECT_NEAR(At(), 600, 0.01);
    // NaN is ignored and the list stays where it was.
    scroll->SetVerticalNormalizedPosition(NAN);
    EXPECT_NEAR(At(), 600, 0.01);

    // What fits has nowhere to go.
    content->SetSizeDelta({100, 50});
    // The content is now 50 high in a view of 200, so the list comes back from 600 to 0, and a
    // drag can't keep it away either.
    world.Steps(120);
    EXPECT_NEAR(At(), 0, 0.1);
    Drag(60, 3);
    world.Steps(120);
    EXPECT_NEAR(At(), 0, 0.1);
}

TEST_F(Scroll, GoesToTheEndOfAListThatWasFilledJustNow) {
    auto& list = content->Owner();
    list.AddComponent<VerticalLayoutGroup>();
    list.AddComponent<ContentSizeFitter>()->SetVerticalFit(ContentSizeFitter::FitMode::PreferredSize);
    for (int i = 0; i < 30; ++i) Add("row", &list)->AddComponent<LayoutElement>()->SetPreferredHeight(50);
    // No frame has run since the rows were added, so the setter must bring the layout up to date
    // before it reckons: 30 * 50 - 200 = 1300. With the old height of 1000 it would stop at 800.
    scroll->SetVerticalNormalizedPosition(0);
    EXPECT_NEAR(At(), 1300, 0.01);
    world.Steps(2);
    EXPECT_NEAR(At(), 1300, 0.01);
}

TEST_F(Scroll, ForgetsTheFingerWhenItIsSwitchedOff) {
    auto event = std::make_shared<PointerEventData>();
    event->dragging = true;
    scroll->OnBeginDrag(event);
    // Switching it off drops the drag, so the move that follows without a new begin must not shift
    // the list.
    scroll->SetEnabled(false);
    scroll->SetEnabled(true);
    event->position.y += 100;
    scroll->OnDrag(event);
    EXPECT_FALSE(scroll->IsDragging());
    EXPECT_EQ(At(), 0);
    scroll->OnBeginDrag(event);
    // The scroll rect looks at the event it was given, so a finger that ended unannounced doesn't
    // leave it dragging.
    event->dragging = false;  // and no end of it was told
    EXPECT_FALSE(scroll->IsDragging());
    // With its content destroyed, each of the calls below and the frames after them must get by
    // without it and log nothing.
    engine::DestroyImmediate(&content->Owner());
    scroll->OnBeginDrag(event);
    scroll->OnScroll(event);
    scroll->SetNormalizedPosition({1, 1});
    world.Steps(2);
    EXPECT_THAT(world.log, testing::IsEmpty());
}

}  // namespace
