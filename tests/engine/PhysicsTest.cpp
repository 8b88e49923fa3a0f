#include "engine/Physics.h"

#include <gtest/gtest.h>

#include "engine/Collider.h"
#include "support/TestEngine.h"

using namespace engine;

namespace {

class PhysicsTest : public testing::Test {
protected:
    Ref<BoxCollider> Box(Vector3 at, Vector3 size) {
        auto box = SceneObject::Create("box")->AddComponent<BoxCollider>();
        box->Transform().SetPlace(at);
        box->size = size;
        return box;
    }
    std::optional<RaycastHit> Down(Vector3 from, float length, int32_t mask = Physics::AllLayers) {
        return world.engine.physics.Raycast(from, {0, -2, 0}, length, mask);
    }

    test::TestEngine world;
};

TEST_F(PhysicsTest, MeetsTheNearestEnabledCollider) {
    auto low = Box({0, 0, 0}, {10, 2, 10}), high = Box({0, 5, 0}, {2, 1, 2});
    high->Owner().layer = 3;

    auto hit = Down({0, 10, 0}, 100);
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->collider, high);
    EXPECT_EQ(hit->point, (Vector3{0, 5.5f, 0}));
    EXPECT_EQ(hit->distance, 4.5f);
    EXPECT_EQ(hit->normal, (Vector3{0, 1, 0}));

    EXPECT_EQ(Down({4, 10, 0}, 100)->collider, low);             // beside the upper one
    EXPECT_EQ(Down({0, 10, 0}, 100, ~(1 << 3))->collider, low);  // that layer left out
    EXPECT_FALSE(Down({0, 10, 0}, 4));
    EXPECT_FALSE(Down({6, 10, 0}, 100));
    EXPECT_FALSE(Down({0, -10, 0}, 100));

    high->Owner().SetActive(false);
    EXPECT_EQ(Down({0, 10, 0}, 100)->collider, low);
    DestroyImmediate(&low->Owner());
    EXPECT_FALSE(Down({0, 10, 0}, 100));
}

TEST_F(PhysicsTest, BoxesTurnAndGrowWithTheirObjects) {
    auto box = Box({0, 0, 0}, {2, 2, 2});
    box->Transform().SetLocalScale({3, 3, 3});
    EXPECT_FLOAT_EQ(Down({2.9f, 10, 0}, 100)->point.y, 3);

    const float half = std::sqrt(0.5f);
    box->Transform().SetLocalRotation(Euler({0, 0, 45}));
    auto hit = Down({1, 10, 0}, 100);
    EXPECT_NEAR(hit->point.y, 3 / half - 1, 1e-4f);
    EXPECT_NEAR(hit->normal.x, half, 1e-5f);
    EXPECT_NEAR(hit->normal.y, half, 1e-5f);
}

}  // namespace
