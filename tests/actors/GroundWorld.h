// An engine with the client's layers and movers, and solid blocks to stand on.
#pragma once

#include <gtest/gtest.h>

#include "actors/RegisterTypes.h"
#include "app/ObjectLayers.h"
#include "engine/Collider.h"
#include "support/TestEngine.h"

namespace test {

class GroundWorld : public testing::Test {
protected:
    GroundWorld() {
        world.engine.layers = app::ObjectLayers();
        actors::RegisterTypes(world.engine.types);
        world.Step();  // the first frame takes no time
    }

    template <class T>
    engine::Ref<T> Add(engine::Vector3 at = {}) {
        auto object = engine::SceneObject::Create("thing");
        object->Transform().SetPosition(at);
        return object->AddComponent<T>();
    }
    engine::Ref<engine::SceneObject> Block(int32_t layer, engine::Vector3 center, engine::Vector3 size) {
        auto block = engine::SceneObject::Create("block");
        block->Transform().SetPosition(center);
        block->layer = layer;
        block->AddComponent<engine::BoxCollider>()->size = size;
        world.engine.physics.SyncTransforms();
        return block;
    }
    // A wide floor with its top at this height.
    engine::Ref<engine::SceneObject> Floor(int32_t layer, float top) {
        return Block(layer, {0, top - 0.5f, 0}, {1000, 1, 1000});
    }
    void Frames(int count, float seconds = 0.1f) {
        while (count--) world.Step(seconds);
    }

    TestEngine world;
};

inline void ExpectNear(engine::Vector3 a, engine::Vector3 b, float within = 2e-3f) {
    EXPECT_LT((a - b).Length(), within) << a.x << " " << a.y << " " << a.z;
}

}  // namespace test
