/*
 * Moves a target in front of a camera and checks where the elements that follow it end up, how
 * large they are and in which order they are drawn. The fixture holds the camera, tagged as the
 * main one, and the hero that serves as target. Most checks need a step of the world between
 * moving the hero and reading the element, but a plate's first size is there as soon as its target
 * is set.
 */
#include <gtest/gtest.h>

#include "support/UIWorld.h"
#include "widgets/RegisterTypes.h"
#include "widgets/follow/UIFollowDistance.h"
#include "widgets/follow/UIFollowTarget.h"

using engine::Ref;
using engine::SceneObject;
using engine::Vector3;

namespace {

class FollowTest : public testing::Test, protected test::UIWorld {
protected:
    FollowTest() {
        widgets::RegisterTypes(world.engine.types);
        eye = SceneObject::Create("eye");
        eye->tag = "MainCamera";
        eye->AddComponent<engine::Camera>();
        hero = SceneObject::Create("hero");
    }
    Ref<UIFollowDistance> AddPlate(float distance) {
        auto plate = Add("plate", 0, 0, 100, 20)->AddComponent<UIFollowDistance>();
        plate->SetMinDistance(10);
        plate->SetMaxDistance(30);
        // The hero is moved before it becomes the target, because the plate takes its size from
        // the distance at that moment and the callers read it without a step.
        hero->Transform().SetPosition({0, 0, distance});
        plate->SetTargetTransform(&hero->Transform());
        return plate;
    }
    static float SizeOf(const Ref<UIFollowDistance>& plate) { return plate->Transform().LocalScale().x; }

    Ref<SceneObject> eye, hero;
};

TEST_F(FollowTest, AnElementCoversItsTarget) {
    auto plate = Add("plate", 0, 0, 100, 20);
    auto follow = plate->AddComponent<UIFollowTarget>();
    follow->target = &hero->Transform();
    follow->canvas = root->Get<Canvas>();
    follow->type = 2;
    hero->Transform().SetPosition({0, 0, 20});
    world.Step();
    const Vector3 middle = plate->Transform().Position();
    EXPECT_NEAR(middle.x, 500, 0.1f);
    EXPECT_NEAR(middle.y, 250, 0.1f);

    // While this static value is 3 the element stays exactly where it was, though the hero has
    // moved. It is shared beyond this element, so it is set back to 0 below.
    UIFollowTarget::StopType = 3;
    hero->Transform().SetPosition({3, 0, 20});
    world.Step();
    EXPECT_EQ(plate->Transform().Position(), middle);
    UIFollowTarget::StopType = 0;
    plate->Transform().SetLocalScale({0, 0, 0});  // hidden by its distance
    world.Step();
    EXPECT_GT(plate->Transform().Position().x, 510) << "it must be there when it is shown";
}

TEST_F(FollowTest, FarAwayItIsSmallerAndBelow) {
    // Full size up to the least distance of 10, nothing beyond 30, and nothing behind the camera.
    // In between the size falls along a smooth curve: at 20, half of the range, it is 0.5.
    struct {
        float distance, size;
    } cases[] = {{5, 1}, {20, 0.5f}, {31, 0}, {-5, 0}};
    for (const auto& c : cases) EXPECT_NEAR(SizeOf(AddPlate(c.distance)), c.size, 1e-4f) << c.distance;

    root->Get<Canvas>()->SetSortingOrder(200);
    auto plate = AddPlate(20);
    plate->Owner().AddComponent<Canvas>();
    plate->SetTargetTransform(&hero->Transform());
    // The canvas's 200 plus a thousand times the size: 200 + 0.5 * 1000 = 700. A nearer plate thus
    // lies over a farther one.
    EXPECT_EQ(plate->Owner().Get<Canvas>()->SortingOrder(), 700);
    hero->Transform().SetPosition({0, 0, 25});
    world.Steps(5);  // as many as there are: each has its turn
    EXPECT_GT(SizeOf(plate), 0.2f);
    EXPECT_LT(SizeOf(plate), 0.5f) << "it fades";
    world.Steps(40);
    // At 25 three quarters of the range are passed: 1 - (3 * 0.75² - 2 * 0.75³) = 0.15625. The
    // order follows as 200 + 156 = 356, the fraction cut off.
    EXPECT_NEAR(SizeOf(plate), 0.15625f, 1e-4f);
    EXPECT_EQ(plate->Owner().Get<Canvas>()->SortingOrder(), 356);
}

TEST_F(FollowTest, ANameIsWhereItsOwnerIs) {
    auto name = SceneObject::Create("name", SceneObject::Create("parent"));
    name->Parent()->Transform().SetPosition({1, 0, 0});
    auto attach = name->AddComponent<UIAttachName>();
    attach->target = &hero->Transform();
    hero->Transform().SetPosition({3, 4, 5});
    world.Step();
    EXPECT_EQ(name->Transform().LocalScale(), (Vector3{1, 1, 1}));
    // Relative to its parent at 1, 0, 0, so the hero's 3, 4, 5 becomes 2, 4, 5.
    EXPECT_EQ(name->Transform().Place(), (Vector3{2, 4, 5}));
    hero->SetActive(false);
    world.Step();
    hero->SetActive(true);
    world.Step();
    // A name that lost its target for a step stays shrunk to nothing even when the target is
    // active again; it comes back once a parent is set.
    EXPECT_EQ(name->Transform().LocalScale(), Vector3());
    attach->parent = &eye->Transform();
    world.Step();
    EXPECT_EQ(name->Transform().LocalScale(), (Vector3{1, 1, 1}));
}

}  // namespace
