/*
 * Plays touches, calls and frames against the smaller widgets and checks positions, sibling order,
 * canvases, meshes and the callbacks they send. Most of the tests are about dragging: a touch goes
 * down on an element, moves, and is lifted, while the element is hidden, moved to another parent
 * or given to another entry in between. Callbacks write words into one shared list, which a check
 * takes out and empties, so the order of the words is the order of the calls. A step or a further
 * touch between two lines matters, since several rules depend on whether a frame has passed.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/Mesh.h"
#include "support/UIWorld.h"
#include "ui/controls/Button.h"
#include "ui/controls/Toggle.h"
#include "widgets/RegisterTypes.h"
#include "widgets/controls/ButtonReactions.h"
#include "widgets/controls/DropdownEx.h"
#include "widgets/controls/MeshSprite.h"
#include "widgets/controls/UITemplateLoader.h"
#include "widgets/events/EventTriggerListener.h"
#include "widgets/events/UIDrag.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class SmallWidgetsTest : public testing::Test, public test::UIWorld {
protected:
    SmallWidgetsTest() { widgets::RegisterTypes(world.engine.types); }
    // Hands out what was heard and leaves the list empty, so that a check sees just what came
    // since the last one. An expectation of no calls therefore needs the earlier words to be taken
    // out first.
    std::vector<std::string> Heard() { return std::exchange(heard, {}); }
    std::vector<std::string> heard;
};

TEST_F(SmallWidgetsTest, ADraggedElementIsDroppedAndComesBack) {
    auto item = Add("item", 100, 100, 50, 50), slot = Add("slot", 400, 100, 50, 50);
    auto drag = item->AddComponent<UIDrag>(), drop = slot->AddComponent<UIDrag>();
    drag->SetIsCanDrag(true);
    drag->SetDragData(7.0);
    drop->SetIsCanDrop(true);
    // The callback gets the dragged element's data and its object, so "item" with 7.0 is written
    // down as "item7".
    drop->ListenDropCallback([&](const ScriptValue& data, const auto& object) {
        heard.push_back(object->Name() + std::to_string(int(std::get<double>(data))));
    });
    drag->ListenEndDragCallback([&] { heard.push_back("end"); });
    Down(110, 110);
    Move(410, 110);
    // The element's position goes to the finger itself: it was taken 10 from its left edge, yet it
    // stands at 410 and not at 400.
    EXPECT_NEAR(item->Transform().Position().x, 410, 1e-2f);
    // The element has a canvas of its own just while it is dragged. It must be gone after every
    // kind of end, or the element would keep being drawn apart from its siblings.
    EXPECT_TRUE(item->Get<Canvas>());
    Up(410, 110);
    // The drop is told before the end of the drag.
    EXPECT_THAT(Heard(), ElementsAre("item7", "end"));
    EXPECT_NEAR(item->Transform().Position().x, 100, 1e-2f);
    EXPECT_FALSE(item->Get<Canvas>());

    Down(110, 110);
    Move(410, 110);
    // Hiding the element ends the drag within the call, with no wait for the finger: it stands at
    // 100 again and its canvas is gone.
    item->SetActive(false);  // a cell that scrolls away
    EXPECT_NEAR(item->Transform().Position().x, 100, 1e-2f);
    EXPECT_FALSE(item->Get<Canvas>());
    // The finger stays down for a frame in which the element is inactive. After that the old drag
    // must not take hold again, nor put the element back to 100 from its new place at 300.
    Touch(engine::TouchPhase::Stationary, 410, 110);
    item->SetActive(true);  // and is used again elsewhere
    item->Transform().SetPosition({300, 100, 0});
    Move(420, 110);
    EXPECT_NEAR(item->Transform().Position().x, 300, 1e-2f);
    Up(420, 110);
    EXPECT_NEAR(item->Transform().Position().x, 300, 1e-2f);

    // Here the element is hidden after the press but before any movement, so no drag has begun.
    // The movement while it is hidden must not start one later.
    Down(310, 110);
    item->SetActive(false);  // the finger goes on meanwhile
    Move(350, 110);
    item->SetActive(true);
    Move(420, 110);
    Up(420, 110);
    EXPECT_NEAR(item->Transform().Position().x, 300, 1e-2f);
}

TEST_F(SmallWidgetsTest, OnlyTheFingerThatTookAnElementMovesAndDropsIt) {
    using engine::TouchPhase;
    const auto bag = Add("bag", 500, 0, 200, 200)->AddComponent<UIDrag>();
    const auto item = Add("item", 10, 0, 100, 100)->AddComponent<UIDrag>();
    bag->SetIsCanDrop(true);
    item->SetIsCanDrag(true);
    bag->ListenDropCallback([&](const auto&, const auto&) { heard.push_back("drop"); });
    item->ListenBeginDragCallback([&] { heard.push_back("begin"); });
    item->ListenEndDragCallback([&] { heard.push_back("end"); });
    const auto finger = [](int32_t id, TouchPhase phase, float x) {
        return engine::Touch{.fingerId = id, .position = {x, 50}, .phase = phase};
    };
    const auto at = [&] { return item->Transform().Position().x; };

    // Both fingers come down on the item, which reaches from 10 to 110. One drag begins, and it
    // belongs to finger 0, so the item goes to 300 and not to 400.
    Fingers({finger(0, TouchPhase::Began, 20), finger(1, TouchPhase::Began, 80)});
    Fingers({finger(0, TouchPhase::Moved, 300), finger(1, TouchPhase::Moved, 400)});
    EXPECT_THAT(Heard(), ElementsAre("begin"));
    EXPECT_NEAR(at(), 300, 1e-3f);
    // Finger 1 is lifted at 600, over the bag, which reaches from 500 to 700. It doesn't hold the
    // item, so nothing is dropped and no end is told.
    Fingers({finger(0, TouchPhase::Moved, 310), finger(1, TouchPhase::Ended, 600)});
    EXPECT_THAT(Heard(), IsEmpty());
    EXPECT_NEAR(at(), 310, 1e-3f);
    // The second finger comes back while the first still drags. It must not take the item over,
    // neither now nor when the first one lets go.
    Fingers({finger(0, TouchPhase::Moved, 320), finger(1, TouchPhase::Began, 330)});
    Fingers({finger(0, TouchPhase::Moved, 330), finger(1, TouchPhase::Moved, 400)});
    // Finger 0 lets go at 330, outside the bag, so there is an end without a drop. The item
    // returns to 10 and stays there while finger 1 moves on.
    Fingers({finger(0, TouchPhase::Ended, 330), finger(1, TouchPhase::Moved, 410)});
    EXPECT_THAT(Heard(), ElementsAre("end"));
    Fingers({finger(1, TouchPhase::Moved, 420)});
    EXPECT_NEAR(at(), 10, 1e-3f);
    Fingers({finger(1, TouchPhase::Ended, 600)});
    EXPECT_THAT(Heard(), IsEmpty());

    // A script's own calls need no drag.
    const auto event = std::make_shared<PointerEventData>();
    event->position = {250, 50};
    item->OnDrag(event);
    EXPECT_THAT(Heard(), IsEmpty());
}

TEST_F(SmallWidgetsTest, ADraggedElementGoesBackWhereItBelongsInItsPanel) {
    const auto panel = Add("panel", 100, 0, 300, 300), layer = Add("layer", 0, 0, 1000, 500);
    // The layer lies over the panel and the item and would take the touches meant for them.
    layer->Get<Image>()->SetRaycastTarget(false);
    const auto item = Add("item", 10, 10, 100, 100, panel)->AddComponent<UIDrag>();
    item->SetIsCanDrag(true);
    // Takes the item at its middle, drags it by 100, moves the panel by 200 before the finger is
    // lifted, and returns where the item ends up.
    const auto drag = [&] {
        const float x = item->Transform().Position().x + 50;
        Down(x, 50);
        Move(x + 100, 50);
        panel->Transform().AsRect()->SetAnchoredPosition(panel->Transform().AsRect()->AnchoredPosition() +
                                                         engine::Vector2{200, 0});
        Up(x + 100, 50);
        return item->Transform().Position().x;
    };
    // The item stands at 10 in a panel that has gone from 100 to 300. It comes back to its place
    // in the panel, 310, and not to the 110 where it was taken.
    EXPECT_NEAR(drag(), 310, 1e-3f);
    // Now the item changes its parent as the drag begins. Its place counts in the layer from then
    // on, which stays where it is, so the item returns to 310 although the panel moves on to 500.
    item->ListenBeginDragCallback([&] { item->Owner().SetParent(layer); });
    EXPECT_NEAR(drag(), 310, 1e-3f);
}

// What took it elsewhere meanwhile, such as a pool, may use it for something else.
TEST_F(SmallWidgetsTest, AnElementHiddenAndShownAtOnceStaysInTheHand) {
    using engine::TouchPhase;
    const auto layer = Add("layer", 0, 0, 10, 10), pool = Add("pool", 0, 0, 10, 10);
    // The pool is inactive, so whatever is moved into it is hidden by the move alone.
    pool->SetActive(false);
    Object cell, item;
    // Each case does something to a dragged item or its cell and tells whether the finger still
    // holds the item afterwards. Hiding and showing within one frame is forgiven. A frame spent
    // hidden, a change of parent, a new entry or a lifted finger is not.
    const struct {
        const char* name;
        bool isHeld;
        std::function<void()> act;
    } cases[] = {
        {"itself", true, [&] { item->SetActive(false), item->SetActive(true); }},
        {"its cell", true, [&] { cell->SetActive(false), cell->SetActive(true); }},
        {"twice", true,
         [&] {
             // Off, on, off, on: i % 2 gives 0, 1, 0, 1, so the cell ends up shown.
             for (int i = 0; i < 4; ++i) cell->SetActive(i % 2);
         }},
        {"for another entry", false,
         [&] {
             // Tells the input module that the cell's touches no longer count. The frame after it
             // is the one in which the item is let go.
             EventSystem::InputModule()->DropClicks(*cell);
             Touch(TouchPhase::Stationary, 400, 150);
         }},
        {"a frame later", false,
         [&] {
             item->SetActive(false);
             Touch(TouchPhase::Stationary, 400, 150);
             item->SetActive(true);
         }},
        {"out of its cell", false, [&] { cell->SetActive(false), item->SetParent(layer); }},
        {"through a pool", false, [&] { cell->SetParent(pool), cell->SetParent(root); }},
        {"hidden through a pool", false,
         [&] {
             // At the end the cell is shown and under the root again, as before. The item is let
             // go all the same, so comparing just the final state with the first one would not be
             // enough.
             cell->SetActive(false);
             cell->SetParent(pool), cell->SetParent(root);
             cell->SetActive(true);
         }},
        {"no longer to be dragged", false,
         [&] {
             item->SetActive(false);
             // The permission is taken away while the item is hidden, so showing it again must not
             // resume the drag.
             item->Get<UIDrag>()->SetIsCanDrag(false);
             item->SetActive(true);
         }},
        {"after the finger", false,
         [&] {
             item->SetActive(false);
             Up(400, 150);
             item->SetActive(true);
         }},
    };
    for (const auto& [name, isHeld, act] : cases) {
        SCOPED_TRACE(name);
        cell = Add("cell", 100, 100, 100, 100);
        item = Add("item", 0, 0, 100, 100, cell);
        const auto drag = item->AddComponent<UIDrag>();
        drag->SetIsCanDrag(true);
        drag->ListenBeginDragCallback([&] { heard.push_back("begin"); });
        // The cell stands at 100 and the item at 0 in it, so 100 means it is back in its place,
        // and 400 or 420 that it follows the finger.
        const auto at = [&] { return item->Transform().Position().x; };
        Down(150, 150);
        Move(400, 150);
        act();
        EXPECT_NEAR(at(), isHeld ? 400 : 100, 1e-2f);
        EXPECT_EQ(bool(item->Get<Canvas>()), isHeld);
        Move(420, 150);
        EXPECT_NEAR(at(), isHeld ? 420 : 100, 1e-2f);
        Up(420, 150);
        EXPECT_NEAR(at(), 100, 1e-2f);
        EXPECT_FALSE(item->Get<Canvas>());
        // One "begin" in every case: an item that stays in the hand goes on with its old drag, and
        // one that was let go doesn't start a new one under the same finger.
        EXPECT_THAT(Heard(), ElementsAre("begin"));
        // The item goes first and by itself, because one case has moved it out of the cell. Both
        // must be gone at once, or they would lie in the way of the next case at the same place.
        engine::DestroyImmediate(item);
        engine::DestroyImmediate(cell);
    }
}

// The other finger may have moved the list in this very frame.
TEST_F(SmallWidgetsTest, WhatShowsAnotherEntryByNowIsNotDropped) {
    const auto cell = Add("cell", 100, 100, 100, 100);
    const auto item = Add("item", 0, 0, 100, 100, cell)->AddComponent<UIDrag>();
    const auto bag = Add("bag", 400, 100, 100, 100)->AddComponent<UIDrag>();
    item->SetIsCanDrag(true);
    bag->SetIsCanDrop(true);
    bag->ListenDropCallback([&](const auto&, const auto&) { heard.push_back("drop"); });
    item->ListenEndDragCallback([&] { heard.push_back("end"); });
    Down(150, 150);
    Move(450, 150);
    // No frame passes between this and the lifting of the finger at 450, over the bag. The drop
    // must already be left out then, while the end is still told and the item goes home.
    EventSystem::InputModule()->DropClicks(*cell);
    Up(450, 150);
    EXPECT_THAT(Heard(), ElementsAre("end"));
    EXPECT_NEAR(item->Transform().Position().x, 100, 1e-2f);
}

// A cell hands its drag on, to a picture before all others or to its whole window.
TEST_F(SmallWidgetsTest, WhatAScriptDragsGoesWithItsCellOnlyIfItHangsInIt) {
    const auto window = Add("window", 0, 0, 300, 300);
    const auto cell = Add("cell", 100, 100, 100, 100, window), inside = Add("inside", 0, 0, 10, 10, cell);
    const auto elsewhere = Add("elsewhere", 10, 10, 10, 10);
    const auto listener = cell->AddComponent<Kestrel::EventTriggerListener>();
    // The window holds the cell, "inside" hangs in the cell, and "elsewhere" has nothing to do
    // with it. The press always lands on the cell, whose listener passes the start of the drag on.
    for (const Object& object : {window, inside, elsewhere}) {
        SCOPED_TRACE(object->Name());
        const auto drag = object->AddComponent<UIDrag>();
        drag->SetIsCanDrag(true);
        // The handler holds this round's drag by reference, so it must not outlive the round or be
        // called in the next one.
        listener->BeginDragEvent.Clear();
        listener->BeginDragEvent +=
            PointerEventDelegate([&](const PointerEvent& event) { drag->OnBeginDrag(event); });
        Down(150, 150);
        Move(170, 150);
        // Ends the drag of what hangs in the cell, as that now shows another entry. The window and
        // the picture elsewhere are not part of the cell and stay in the hand.
        EventSystem::InputModule()->DropClicks(*cell);
        Touch(engine::TouchPhase::Stationary, 170, 150);
        EXPECT_EQ(bool(object->Get<Canvas>()), object != inside);
        cell->SetActive(false);  // it can't hand on the end
        // The listener is inactive and passes nothing on, so the dragged element must notice by
        // itself that the finger is gone.
        Up(170, 150);
        EXPECT_FALSE(object->Get<Canvas>());
        cell->SetActive(true);
    }
}

TEST_F(SmallWidgetsTest, APressedElementStandsBeforeItsSiblings) {
    for (int i = 0; i < 5; ++i) Add("element", float(i) * 100, 0, 100, 100);
    engine::Ref<engine::SceneObject> third = root->Children()[2];
    third->AddComponent<PressActivator>();
    world.Step();
    Down(250, 50);
    // The last of five siblings has index 4, and the last one is drawn in front. Leaving the
    // element puts it back to 2, coming back in raises it again.
    EXPECT_EQ(third->SiblingIndex(), 4u);
    Move(250, 300);
    EXPECT_EQ(third->SiblingIndex(), 2u);
    Move(250, 50);
    EXPECT_EQ(third->SiblingIndex(), 4u);
    // Hiding the element while it is pressed counts as a release, so it goes back to its old index
    // within the call.
    third->SetActive(false);
    EXPECT_EQ(third->SiblingIndex(), 2u);
}

TEST_F(SmallWidgetsTest, TwoFingersLeaveTheSiblingsInOrder) {
    using engine::TouchPhase;
    std::vector<engine::Ref<engine::SceneObject>> all;
    for (int i = 0; i < 4; ++i) {
        all.push_back(Add("element", float(i) * 100, 0, 100, 100));
        all.back()->AddComponent<PressActivator>();
    }
    world.Step();
    const engine::Vector2 first{50, 50}, third{250, 50};
    Fingers({{.fingerId = 0, .position = first, .phase = TouchPhase::Began}});
    Fingers({{.fingerId = 0, .position = first, .phase = TouchPhase::Stationary},
             {.fingerId = 1, .position = third, .phase = TouchPhase::Began}});
    // The second press takes the front from the first element, which is back at 0. Were both
    // raised at once, their remembered places would no longer fit each other.
    EXPECT_EQ(all[0]->SiblingIndex(), 0u);
    EXPECT_EQ(all[2]->SiblingIndex(), 3u);
    for (const engine::Vector2 at : {engine::Vector2{50, 300}, first})  // out and in again
        Fingers({{.fingerId = 0, .position = at, .phase = TouchPhase::Moved},
                 {.fingerId = 1, .position = third, .phase = TouchPhase::Stationary}});
    // The first finger has left its element and come back, but the front still belongs to the
    // third element as long as that is pressed.
    EXPECT_EQ(all[2]->SiblingIndex(), 3u);
    Fingers({{.fingerId = 0, .position = first, .phase = TouchPhase::Stationary},
             {.fingerId = 1, .position = third, .phase = TouchPhase::Ended}});
    Fingers({{.fingerId = 0, .position = first, .phase = TouchPhase::Ended}});
    // After both fingers are lifted, every element has the index it started with.
    for (size_t i = 0; i < all.size(); ++i) EXPECT_EQ(all[i]->SiblingIndex(), i);
}

TEST_F(SmallWidgetsTest, AButtonShrinksWhileItIsPressed) {
    auto button = Add("button", 0, 0, 100, 100);
    button->AddComponent<Button>();
    button->AddComponent<ButtonClickScale>();
    Down(50, 50);
    // The touch is written into the input directly, so that it stays down through all the steps
    // that follow.
    world.engine.input->touches = {{.position = {50, 50}, .phase = engine::TouchPhase::Stationary}};
    world.Steps(6);
    EXPECT_FLOAT_EQ(button->Transform().LocalScale().x, 0.9f);
    // Hiding the button resets its scale at once, with no step to shrink back over.
    button->SetActive(false);
    EXPECT_EQ(button->Transform().LocalScale().x, 1);
}

TEST_F(SmallWidgetsTest, ADropdownTellsWhenItsListOpensAndCloses) {
    auto box = Load(R"({"name": "box", "components": [{"type": "Engine.RectTransform"},
        {"type": "Engine.UI.Image"},
        {"type": "DropdownEx", "template": "panel", "options": ["a", "b"], "activeSceneObject": ["arrow"]}],
        "children": [{"name": "panel", "components": [{"type": "Engine.RectTransform"}]},
                     {"name": "arrow", "active": false}]})");
    auto dropdown = box->Get<DropdownEx>();
    dropdown->AddListChangeListener([&](bool isShown) { heard.push_back(isShown ? "open" : "closed"); });
    dropdown->Show();
    // The list is open already, so the second call must not be told to the listener.
    dropdown->Show();
    EXPECT_TRUE(box->FindChild("arrow")->IsActive());
    dropdown->Hide();
    EXPECT_THAT(Heard(), ElementsAre("open", "closed"));
    EXPECT_FALSE(box->FindChild("arrow")->IsActive());
}

TEST_F(SmallWidgetsTest, AShrinkingBarSlidesItsEntries) {
    auto bar = Load(R"({"name": "bar", "components": [{"type": "Engine.RectTransform"},
        {"type": "Engine.UI.Toggle", "isOn": true},
        {"type": "ShrinkButton", "normalWidth": 121, "spaceing": 5,
         "transList": [{"gameObj": "entry", "move": "entry/icon"}]}],
        "children": [{"name": "entry", "components": [{"type": "Engine.RectTransform"},
                                                      {"type": "Engine.UI.CanvasGroup"}],
                      "children": [{"name": "icon", "components": [{"type": "Engine.RectTransform"}]}]}]})");
    auto entry = bar->FindChild("entry"), icon = bar->FindChild("entry/icon");
    world.engine.time.scale = 0;  // it slides all the same
    // Sixty steps are enough for the slide to reach its end, so the values below are compared
    // exactly.
    world.Steps(60);
    // Half of the width of 121 is 60.5, and the icon goes to the whole number, -60.
    EXPECT_EQ(icon->Transform().AsRect()->AnchoredPosition().x, -60);
    EXPECT_EQ(entry->Transform().AsRect()->SizeDelta().x, 121);
    bar->Get<Toggle>()->SetIsOn(false);
    world.Steps(60);
    EXPECT_FALSE(icon->IsActive());
    // When closed, the entry's width goes below zero by the "spaceing" of 5.
    EXPECT_EQ(entry->Transform().AsRect()->SizeDelta().x, -5);
}

TEST_F(SmallWidgetsTest, ContentIsMadeWhenItsPlaceIsFirstShown) {
    auto place = Load(R"({"name": "place", "active": false, "components": [{"type": "Engine.RectTransform"},
        {"type": "UITemplateLoaderSync", "template": "content"}], "children": [{"name": "content"}]})");
    auto loader = engine::Cast<UITemplateLoader>(place->Get(UITemplateLoaderSync::Info));
    // There is room for one waiting callback: the next call replaces this one, so "first" is never
    // heard.
    loader->Wait([&](const auto&) { heard.push_back("first"); });
    loader->Wait([&](const auto& object) { heard.push_back(object->Name()); });
    // The content is made at the first showing and kept. Hiding and showing the place again
    // neither makes a second copy nor calls back again.
    for (bool isShown : {true, false, true}) place->SetActive(isShown);
    EXPECT_THAT(Heard(), ElementsAre("content(Clone)"));
    // The two children are the template itself and the copy made from it.
    EXPECT_EQ(place->Children().size(), 2u);
    // The copy of the place brings its finished content along and must not add another, or it
    // would have three children.
    EXPECT_EQ(engine::Instantiate(place, root)->Children().size(), 2u);
    // The content is there already, so the callback is called at once.
    loader->Wait([&](const auto&) { heard.push_back("late"); });
    EXPECT_THAT(Heard(), ElementsAre("late"));
}

TEST_F(SmallWidgetsTest, APlaceThatItsContentBringsAlongStaysEmpty) {
    // The first place is its own template, and the other two name each other. Copying would bring
    // along a place that copies again, so the test also shows that loading comes to an end.
    auto screen = Load(R"({"name": "screen", "children": [
        {"name": "itself", "components": [{"type": "UITemplateLoaderSync", "template": "itself"}]},
        {"name": "first", "components": [{"type": "UITemplateLoaderSync", "template": "second"}]},
        {"name": "second", "components": [{"type": "UITemplateLoaderSync", "template": "first"}]}]})");
    EXPECT_TRUE(world.Logged("holds itself"));
    EXPECT_TRUE(screen->FindChild("itself")->Children().empty());
}

TEST_F(SmallWidgetsTest, ContentMayShowOtherPlacesOfItsKind) {
    auto screen = Load(R"({"name": "screen", "children": [{"name": "content"},
        {"name": "first", "active": false, "components": [{"type": "UITemplateLoaderSync", "template": "content"}]},
        {"name": "next", "active": false, "components": [{"type": "UITemplateLoaderSync", "template": "content"}]}]})");
    auto first = screen->FindChild("first"), next = screen->FindChild("next");
    // The callback runs while the first loader is still at work, and it sets off a second loader
    // with the same template. That must not be taken for content that holds itself.
    engine::Cast<UITemplateLoader>(first->Get(UITemplateLoaderSync::Info))->Wait([&](const auto&) {
        next->SetActive(true);
    });
    first->SetActive(true);
    EXPECT_EQ(next->Children().size(), 1u);
}

TEST_F(SmallWidgetsTest, ASpriteIsDrawnByItsOutline) {
    world.engine.types.Add<engine::MeshRenderer>();
    auto object = engine::SceneObject::Create("sprite");
    auto filter = object->AddComponent<engine::MeshFilter>();
    auto renderer = object->AddComponent<engine::MeshRenderer>();
    // Made before the sprite is drawn, since the widget's material is expected to use this very
    // shader.
    auto shader = engine::CreateAsset<engine::Shader>("UI/SpriteMesh");
    auto sprite = engine::CreateAsset<engine::Sprite>("star");
    sprite->vertices.resize(6);
    sprite->uv.resize(6);
    // Four triangles in a fan around vertex 0, which gives the 12 indices expected below.
    sprite->triangles = {0, 1, 2, 0, 2, 3, 0, 3, 4, 0, 4, 5};
    auto drawn = object->AddComponent<MeshSprite>();
    drawn->SetSprite(sprite);
    const auto first = filter->SharedMesh();
    EXPECT_EQ(first->vertexCount, 6);
    EXPECT_EQ(first->indexCounts, std::vector<int32_t>{12});
    EXPECT_EQ(renderer->SharedMaterial()->shader, shader);
    drawn->SetSprite(sprite);
    // The replaced mesh is destroyed by the time the step ends. A reference to a destroyed object
    // tests as false, which is how the test sees that nothing is left behind.
    world.Step();
    EXPECT_FALSE(first);  // the replaced one
    drawn->SetSprite(nullptr);
    EXPECT_FALSE(filter->SharedMesh());
    drawn->SetSprite(sprite);
    engine::Destroy(object);
    // Destroy takes effect with the step, so the mesh can still be read from the filter here.
    // After the step it must be gone together with the object that made it.
    engine::Ref<engine::Mesh> last = filter->SharedMesh();
    world.Step();
    EXPECT_FALSE(last);
}

}  // namespace
