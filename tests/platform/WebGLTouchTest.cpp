/*
 * Feeds touch texts, as the host page sends them, into WebGLTouch and reads them back through the
 * input module. In a mobile browser Initialize installs an override that the module then prefers
 * to the engine's input; in an app nothing is installed. Touches change phase when the world
 * steps, so the order of events, steps and checks matters. Listeners and raycast state are static.
 */
#include "platform/WebGLTouch.h"

#include <gmock/gmock.h>

#include "core/QELTime.h"
#include "engine/Input.h"
#include "platform/JsToGame.h"
#include "platform/PlatformWorld.h"
#include "ui/events/EventSystem.h"

using engine::TouchPhase;

namespace {

class TouchTest : public test::PlatformWorld {
protected:
    // The module sits below GameRoot, so destroying that one object later takes the whole input
    // side with it.
    TouchTest() {
        auto root = engine::SceneObject::Create("GameRoot");
        auto events = engine::SceneObject::Create("EventSystem", root);
        events->AddComponent<EventSystem>();
        module = events->AddComponent<BaseInputModule>();
    }
    void UseMobileWeb() {
        // The platform must be set first, because Initialize decides by it whether to install the
        // override.
        Use(WebGLPlatType::Web, "iosWeb");
        WebGLTouch::Initialize();
    }
    engine::Ref<BaseInputModule> module;
};

TEST_F(TouchTest, AppsKeepTheEnginesTouches) {
    WebGLTouch::Initialize();
    JsToGame::Initialize();
    EXPECT_FALSE(WebGLTouch::touchInputOverride);
    EXPECT_FALSE(engine.Find("JsToGame"));
    EXPECT_EQ(WebGLTouch::GetTouchCount(), 0);
    // An index without a touch is answered with Stationary instead of an error.
    EXPECT_EQ(WebGLTouch::GetTouchPhase(0), TouchPhase::Stationary);
    engine.input->touches = {{4, {1, 2}}};
    ASSERT_EQ(module->Input().TouchCount(), 1);
    EXPECT_EQ(module->Input().GetTouch(0).fingerId, 4);
}

TEST_F(TouchTest, ReadsTouchTexts) {
    // A text is a run of triples: id, x, y. An incomplete triple at the end is dropped, so "1,2"
    // gives no touch and the final 5 in the last row is ignored.
    static const struct {
        const char* text;
        std::vector<int32_t> ids;
        engine::Vector2 last;
    } Cases[] = {{"", {}, {}},
                 {"1,2", {}, {}},
                 {"1,100,-200,", {1}, {100, -200}},
                 {"1,100,200,2,300,400,5", {1, 2}, {300, 400}}};
    for (const auto& sample : Cases) {
        auto touches = WebGLTouch::GetWebTouchList(sample.text);
        std::vector<int32_t> ids;
        for (const auto& touch : touches) ids.push_back(touch.identifier);
        EXPECT_EQ(ids, sample.ids) << sample.text;
        if (!touches.empty()) {
            EXPECT_EQ(touches.back().position, sample.last);
        }
    }
    // An empty number, a fraction and a number beyond 32 bits are refused with an exception, not
    // skipped.
    for (const char* bad : {",1,2", "1,2.5,3", "1,2,99999999999"})
        EXPECT_THROW(WebGLTouch::GetWebTouchList(bad), std::runtime_error) << bad;
}

TEST_F(TouchTest, HostTouchesReplaceTheEngines) {
    UseMobileWeb();
    ASSERT_EQ(&module->Input(), WebGLTouch::touchInputOverride.Get());
    WebGLTouch::OnWebTouchStart("1,10,20,2,5,5");
    // Began lasts until the next step, which turns an unmoved finger into Stationary.
    EXPECT_EQ(WebGLTouch::GetTouchPhase(0), TouchPhase::Began);
    world.Step();
    EXPECT_EQ(WebGLTouch::GetTouchPhase(0), TouchPhase::Stationary);

    // Finger 1 goes from (10, 20) to (13, 24), a delta of (3, 4). Finger 3 is taken in at index 2
    // with no delta, having no earlier position.
    WebGLTouch::OnWebTouchMove("1,13,24,3,7,7");  // 3 was never seen
    world.Step();
    EXPECT_EQ(WebGLTouch::GetTouchPhase(0), TouchPhase::Moved);
    EXPECT_EQ(module->Input().GetTouch(0).delta, (engine::Vector2{3, 4}));
    EXPECT_EQ(module->Input().GetTouch(2).delta, engine::Vector2());

    // Lifted and cancelled fingers stay readable until the step that removes them. Finger 3 then
    // moves up to index 0, and index 1 gives an empty touch.
    WebGLTouch::OnWebTouchEnd("1,13,24");
    WebGLTouch::OnWebTouchCancel("2,5,5");
    EXPECT_EQ(WebGLTouch::GetTouchPhase(0), TouchPhase::Ended);
    EXPECT_EQ(WebGLTouch::GetTouchPhase(1), TouchPhase::Canceled);
    world.Step();
    ASSERT_EQ(WebGLTouch::GetTouchCount(), 1);
    EXPECT_EQ(module->Input().GetTouch(0).fingerId, 3);
    EXPECT_EQ(module->Input().GetTouch(1).fingerId, 0);

    WebGLTouch::touchInputOverride->SetEnabled(false);
    EXPECT_NE(&module->Input(), WebGLTouch::touchInputOverride.Get());
    engine::DestroyImmediate(engine.Find("GameRoot"));
    EXPECT_EQ(WebGLTouch::GetTouchCount(), 0);
}

TEST_F(TouchTest, LiftedFingersAreToldAndRaycastAgain) {
    UseMobileWeb();
    JsToGame::Initialize();
    std::vector<int32_t> lifted;
    // Kept as a named object because the same handler is needed to unsubscribe; it refers to the
    // local list and must not stay behind.
    WebGLTouch::TouchUpHandler listener([&](int32_t id, engine::Vector2) { lifted.push_back(id); });
    WebGLTouch::On_TouchUp += listener;
    EventSystem::UseRaycastStopOptimizeInSwipe(8);
    EventSystem::UseRaycastStopOptimizeInSwipe(9);
    // The lift frees the slot of finger 9 and lets raycasts run again, although finger 8 is still
    // entered. Free slots hold -1.
    JsToGame::Instance()->OnTouchEnd("9,1,1");  // never started
    EXPECT_THAT(lifted, testing::ElementsAre(9));
    EXPECT_FALSE(EventSystem::s_raycastIsStopInSwipe);
    EXPECT_THAT(EventSystem::s_raycastStopFigerids, testing::ElementsAre(8, -1, -1, -1, -1));
    WebGLTouch::On_TouchUp -= listener;
    JsToGame::Instance()->OnTouchEnd("8,1,1");
    EXPECT_EQ(lifted.size(), 1u);
}

}  // namespace
