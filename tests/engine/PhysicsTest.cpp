/*
 * Casts rays at box and mesh colliders in a test engine and compares the hits with places worked
 * out by hand or by brute force. A moved, turned or scaled object is met at its new place only
 * after SyncTransforms or a whole step, so the tests call one of these before they ask. Switching
 * off or destroying an object needs no such call.
 */
#include "engine/Physics.h"

#include <gtest/gtest.h>

#include <random>

#include "engine/MeshCollider.h"
#include "support/TestEngine.h"

using namespace engine;

namespace {

class PhysicsTest : public testing::Test {
protected:
    // Syncs after placing and sizing, so a test can cast at the new box at once.
    Ref<BoxCollider> Box(Vector3 at, Vector3 size) {
        auto box = SceneObject::Create("box")->AddComponent<BoxCollider>();
        box->Transform().SetPlace(at);
        box->size = size;
        world.engine.physics.SyncTransforms();
        return box;
    }
    // The direction has length 2 on purpose: `length` and the hit's distance must still be in
    // world units, not in multiples of the direction.
    std::optional<RaycastHit> Down(Vector3 from, float length, int32_t mask = Physics::AllLayers) {
        return world.engine.physics.Raycast(from, {0, -2, 0}, length, mask);
    }

    test::TestEngine world;
};

TEST_F(PhysicsTest, MeetsTheNearestEnabledCollider) {
    auto low = Box({0, 0, 0}, {10, 2, 10}), high = Box({0, 5, 0}, {2, 1, 2});
    high->Owner().layer = 3;

    // The upper box is 1 high around y = 5, so its top is at 5.5, which is 4.5 below the start.
    auto hit = Down({0, 10, 0}, 100);
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->collider, high);
    EXPECT_EQ(hit->point, (Vector3{0, 5.5f, 0}));
    EXPECT_EQ(hit->distance, 4.5f);
    EXPECT_EQ(hit->normal, (Vector3{0, 1, 0}));

    EXPECT_EQ(Down({4, 10, 0}, 100)->collider, low);             // beside the upper one
    EXPECT_EQ(Down({0, 10, 0}, 100, ~(1 << 3))->collider, low);  // that layer left out
    // A reach of 4 ends at y = 6, above the top at 5.5. The next ray passes the lower box, which
    // ends at x = 5, and the last one starts beneath both.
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
    // Size 2 times scale 3 gives a half width of 3, so x = 2.9 is still inside and the top is at
    // 3.
    box->Transform().SetLocalScale({3, 3, 3});
    world.engine.physics.SyncTransforms();
    EXPECT_FLOAT_EQ(Down({2.9f, 10, 0}, 100)->point.y, 3);

    const float half = std::sqrt(0.5f);
    box->Transform().SetLocalRotation(Euler({0, 0, 45}));
    EXPECT_FLOAT_EQ(Down({2.9f, 10, 0}, 100)->point.y, 3);  // not before the next frame, or when asked to
    world.engine.physics.SyncTransforms();
    auto hit = Down({1, 10, 0}, 100);
    // Turned by 45 degrees, the box has its upper edge at 3 / half, about 4.243, and falls by 1
    // for each unit of x: about 3.243 at x = 1.
    EXPECT_NEAR(hit->point.y, 3 / half - 1, 1e-4f);
    EXPECT_NEAR(hit->normal.x, half, 1e-5f);
    EXPECT_NEAR(hit->normal.y, half, 1e-5f);
}

// Waves between -1 and 1, from 0 to `size` each way.
Ref<Mesh> Waves(int size) {
    auto mesh = CreateAsset<Mesh>();
    for (int z = 0; z <= size; ++z)
        for (int x = 0; x <= size; ++x)
            mesh->vertices.push_back({float(x), std::sin(float(x)) * std::cos(float(z)), float(z)});
    for (int z = 0; z < size; ++z)
        for (int x = 0; x < size; ++x) {
            // Two triangles per cell, wound so that (b - a) x (c - a) points up. With size 40 the
            // first cell gives 0, 41, 1 and 1, 41, 42.
            const int32_t at = z * (size + 1) + x, above = at + size + 1;
            for (int32_t corner : {at, above, at + 1, at + 1, above, above + 1})
                mesh->triangles.push_back(corner);
        }
    mesh->Upload();
    return mesh;
}

TEST_F(PhysicsTest, MeshesAreMetToTheMillimetreAndHaveNoGaps) {
    constexpr int Size = 40;
    auto ground = SceneObject::Create("ground")->AddComponent<MeshCollider>();
    ground->sharedMesh = Waves(Size);
    // Far from the origin in x, where floats are coarser, so lost precision would show as gaps or
    // wrong heights.
    ground->Transform().SetPlace({1000, 5, 0});
    world.Step();
    // Quarter steps over 0 to 40: (0.25, 0.75) lies on the diagonal two triangles share, and each
    // fourth step in both directions hits a vertex.
    for (int x = 0; x <= 4 * Size; ++x)
        for (int z = 0; z <= 4 * Size; ++z) {  // on edges and corners, too
            auto hit = Down({1000 + float(x) / 4, 10'000, float(z) / 4}, Physics::Endless);
            ASSERT_TRUE(hit) << x << ' ' << z;
            ASSERT_GT(hit->normal.y, 0);
            // The surface equals the formula at the vertices; between them the triangles are flat.
            if (x % 4 == 0 && z % 4 == 0) {
                ASSERT_NEAR(hit->point.y, 5 + std::sin(float(x / 4)) * std::cos(float(z / 4)), 1e-5f);
            }
        }
    EXPECT_FALSE(Down({999.9f, 10'000, 0}, Physics::Endless));
    EXPECT_LT(world.engine.physics.Raycast({1001, 0, 1}, {0, 1, 0})->normal.y, 0);  // from below
    ground->SetEnabled(false);
    EXPECT_FALSE(Down({1001, 10'000, 1}, Physics::Endless));

    auto broken = CreateAsset<Mesh>();
    broken->vertices = {{0, 0, 0}, {1, 0, 0}, {0, 0, NAN}};
    // A corner that is NaN, an index past the last vertex, a negative index, and a lone index that
    // makes no triangle: none may be hit or read out of bounds.
    broken->triangles = {0, 1, 2, 0, 1, 3, -1, 0, 1, 0};
    ground->sharedMesh = broken;
    ground->SetEnabled(true);
    EXPECT_FALSE(Down({1000, 10, 0}, 100));
}

// Wide and small ones, which come, go and move, each asked by itself and all at once.
TEST_F(PhysicsTest, MissesNoneOfMany) {
    // A fixed seed makes each run the same, so a failure can be repeated.
    std::minstd_rand random(5);
    const auto between = [&](float low, float high) {
        return low + (high - low) * float(random() % 10'001) / 10'000;
    };
    const auto place = [&] { return Vector3{between(-200, 200), between(-20, 20), between(-200, 200)}; };
    std::vector<Ref<BoxCollider>> boxes;
    for (int i = 0; i < 400; ++i) {
        const float wide = i % 20 == 0 ? 300 : 8;
        boxes.push_back(SceneObject::Create("box")->AddComponent<BoxCollider>());
        boxes.back()->size = {between(0, wide), between(0, 5), between(0, wide)};
    }
    size_t met = 0;
    for (int round = 0; round < 40; ++round) {
        for (const auto& box : boxes) {
            if (random() % 3 == 0) box->Transform().SetPlace(place());
            if (random() % 5 == 0) box->SetEnabled(!box->IsEnabled());
        }
        // The expected count reads the transforms directly, so physics must have caught up with
        // them before the rays are cast.
        world.engine.physics.SyncTransforms();
        for (int i = 0; i < 20; ++i) {
            const Vector3 from = place();
            const Vector3 ways[] = {{0, -1, 0}, {1, 0, 0}, {0, 0, -1}, place() - from};
            const Vector3 way = Normalized(ways[i % 4]);
            const float length = i % 3 ? Physics::Endless : 50;
            // Moves the ray into the box's own space by subtracting its position, which is enough
            // as these boxes are neither turned nor scaled.
            const auto isMet = [&](const Ref<BoxCollider>& box) {
                const Ray ray{Widen(from - box->Transform().Position()), Widen(way)};
                const auto hit = box->IsEnabled() ? box->Meet(ray) : std::nullopt;
                return hit && hit->distance <= double(length);
            };
            const size_t expected = size_t(std::ranges::count_if(boxes, isMet));
            ASSERT_EQ(world.engine.physics.RaycastAll(from, way, length).size(), expected);
            met += expected;
        }
    }
    // Guards against a run in which nearly all rays miss and the comparison proves little.
    EXPECT_GT(met, 300u);
}

TEST_F(PhysicsTest, GivesAllHitsOrAsManyAsFit) {
    for (float y : {5.0f, 5.005f, 1.0f}) Box({0, y, 0}, {1, 0, 1});
    const auto all = world.engine.physics.RaycastAll({0, 10'000, 0}, {0, -1, 0});
    ASSERT_EQ(all.size(), 3u);
    // Not sorted by distance: 5 comes before 5.005, though the ray from above meets 5.005 first.
    EXPECT_EQ(all[0].point.y, 5.0f);
    EXPECT_EQ(all[1].point.y, 5.005f);
    RaycastHit hits[2];
    EXPECT_EQ(world.engine.physics.Raycast({0, 10'000, 0}, {0, -1, 0}, hits), 2u);
    // This reach ends at about y = 5.001, so the box at 5.005 is met and the one at 5 is not.
    EXPECT_EQ(world.engine.physics.Raycast({0, 10'000, 0}, {0, -1, 0}, hits, 9994.999f), 1u);
    EXPECT_EQ(world.engine.physics.Raycast({0, 10'000, 0}, {0, -1, 0}, std::span<RaycastHit>()), 0u);
}

}  // namespace
