/*
 * Checks who hears a tap on the screen: the nearest clickable thing, or else those who listen to
 * the ground. The camera hangs ten units above the origin and looks down, so a tap in the middle
 * of the 800 by 600 screen meets whatever is stacked there. Tap sends a touch that begins and ends
 * in two steps, and the listeners write into one shared string, which is cleared before each tap.
 */
#include "actors/ClickManager.h"

#include "actors/ClickableObject.h"
#include "actors/GroundWorld.h"
#include "core/GameLayers.h"
#include "engine/Input.h"
#include "ui/RegisterTypes.h"
#include "ui/events/Gestures.h"

using engine::Vector3;

class ClickManagerTest : public test::GroundWorld {
protected:
    ClickManagerTest() {
        ui::RegisterTypes(world.engine.types);
        world.engine.device.screenWidth = 800;
        world.engine.device.screenHeight = 600;
        Gestures::CheckInstance();
        auto camera = Add<engine::Camera>({0, 10, 0});
        // The small lean towards z keeps the view from being parallel to the up axis, which would
        // leave open which way is up on the screen.
        camera->Transform().SetForward({0, -1, 0.001f});
        manager = camera->Owner().AddComponent<ClickManager>();
        world.Step();
    }
    std::string Tap(float x = 400, float y = 300) {
        heard.clear();
        for (auto phase : {engine::TouchPhase::Began, engine::TouchPhase::Ended}) {
            world.engine.input->touches = {{.fingerId = 0, .position = {x, y}, .phase = phase}};
            world.Step();
        }
        world.engine.input->touches.clear();
        return heard;
    }
    // The solid block and the object that listens are separate, joined only by SetOwner. The
    // listener copies the name, as it outlives this call.
    engine::Ref<ClickableObject> Thing(const std::string& name, float height) {
        auto block = Block(GameLayers::Clickable(), {0, height, 0}, {1, 1, 1});
        auto thing = engine::SceneObject::Create(name)->AddComponent<ClickableObject>();
        thing->SetClickListener([=, this] { heard += name; });
        block->AddComponent<Clickable>()->SetOwner(thing);
        return thing;
    }

    engine::Ref<ClickManager> manager;
    std::string heard;
};

TEST_F(ClickManagerTest, ATapHitsTheNearestObjectElseTheGround) {
    Floor(GameLayers::Walkable(), 0);
    EXPECT_EQ(Tap(), "");  // nobody listens
    engine::RaycastHit met;
    const auto listener = manager->ListenClickGround([&](const engine::RaycastHit& hit) {
        heard += "ground";
        met = hit;
    });
    manager->ListenClickGround([&](const engine::RaycastHit&) { heard += "!"; });
    EXPECT_EQ(Tap(), "ground!");
    test::ExpectNear(met.point, {0, 0, 0}, 0.02f);
    Tap(700, 300);
    EXPECT_GT(met.point.x, 1);

    auto low = Thing("low", 2), high = Thing("high", 4);
    Block(GameLayers::Clickable(), {0, 6, 0}, {1, 1, 1})->AddComponent<Clickable>();  // nobody's
    EXPECT_EQ(Tap(), "high");
    high->SetClickable(false);
    EXPECT_EQ(Tap(), "low");
    // Without a listener the object still swallows the tap. Only SetClickable(false) lets it
    // through to what lies below.
    low->SetClickListener({});
    EXPECT_EQ(Tap(), "");
    low->SetClickable(false);
    EXPECT_EQ(Tap(), "ground!");
    manager->UnlistenClickGround(listener);
    EXPECT_EQ(Tap(), "!");
    manager->Get<engine::Camera>()->SetEnabled(false);  // nobody sees what he taps
    EXPECT_EQ(Tap(), "");
    manager->Get<engine::Camera>()->SetEnabled(true);

    auto area = engine::SceneObject::Create("area")->AddComponent<engine::RectTransform>();
    area->SetPivot({0, 0});
    area->SetAnchoredPosition({300, 200});
    // With the pivot in its lower left corner the area spans 300 to 500 by 200 to 400. The middle,
    // 400 by 300, lies inside, while x = 500 on the right edge already counts as outside.
    area->SetSizeDelta({200, 200});
    manager->SetResearveArea(*area);
    EXPECT_EQ(Tap(), "");
    EXPECT_EQ(Tap(500, 300), "!");
}

TEST_F(ClickManagerTest, APartObeysTheOwnerThatItHasNow) {
    // The second thing's own block is at height 100, behind the camera at 10, so "second" can be
    // heard only through the part.
    auto first = Thing("first", 2), second = Thing("second", 100);
    second->SetClickable(false);
    auto part = Block(GameLayers::Clickable(), {0, 4, 0}, {1, 1, 1})->AddComponent<Clickable>();
    part->SetOwner(first);
    EXPECT_EQ(Tap(), "first");
    part->SetOwner(second);
    first->SetClickable(false);
    EXPECT_EQ(Tap(), "");
    second->SetClickable(true);
    EXPECT_EQ(Tap(), "second");
    engine::DestroyImmediate(&part->Component::Owner());
    second->SetClickable(false);  // holds nothing of it any more
}
