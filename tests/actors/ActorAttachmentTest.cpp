/*
 * Puts riders on a horse and wings on its back and compares where they end up. The trees are read
 * from JSON, a rider or a thing is attached to a transform, and a step of the engine then moves it
 * there, so positions are looked at after Step. Getting down puts the rider back at the origin,
 * while a thing that is let go stays where it was.
 */
#include "actors/ActorAttachment.h"

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "actors/AttachObject.h"
#include "actors/RegisterTypes.h"
#include "engine/AuthoredData.h"
#include "support/TestEngine.h"

using engine::Ref;
using engine::SceneObject;
using engine::Vector3;

namespace {

class Riders : public testing::Test, public test::TestEngine {
protected:
    // The mount point is at (10, 1.5, 0) in the world, which the expected places below are counted
    // from.
    Riders() {
        actors::RegisterTypes(engine.types);
        horse = Read(R"({"name":"horse","children":[{"name":"back","children":[{"name":"mount_point"}]}]})");
        horse->Transform().SetPlace({10, 0, 0});
        horse->FindChild("back/mount_point")->Transform().SetPlace({0, 1.5f, 0});
    }
    static Ref<SceneObject> Read(const std::string& json) {
        return engine::ReadTree(nlohmann::json::parse(json), engine::ResolvePackaged, false);
    }
    // With a saddle point 1 m above it when that is among its `count` points.
    static Ref<ActorAttachment> MakeRider(int count) {
        // All entries name the same child, so just their number differs between riders.
        std::string points;
        for (int i = 0; i < count; ++i) points += i ? R"(,"seat")" : R"("seat")";
        const auto rider =
            Read(R"({"name":"rider","components":[{"type":"ActorAttachment","attachPoints":[)" + points +
                 R"(]}],"children":[{"name":"seat"}]})");
        rider->FindChild("seat")->Transform().SetPlace({0, 1, 0});
        return rider->Get<ActorAttachment>();
    }

    Ref<SceneObject> horse;
};

// With 9 points the seat, 1 m up, is laid on the mount point: 1.5 - 1 = 0.5. With 8 points, or in
// a fight, the rider's own origin goes there. An unknown point means the horse's origin: 0 - 1 =
// -1.
TEST_F(Riders, AreWhereTheirMountIs) {
    const struct {
        int points;
        bool isFight;
        const char* mountPoint;
        Vector3 place;
    } cases[] = {{9, false, "mount_point", {10, 0.5f, 0}},
                 {8, false, "mount_point", {10, 1.5f, 0}},
                 {9, true, "mount_point", {10, 1.5f, 0}},
                 {9, false, "no such point", {10, -1, 0}}};
    for (const auto& [points, isFight, mountPoint, place] : cases) {
        const Ref<ActorAttachment> rider = MakeRider(points);
        if (isFight)
            rider->AddFightMountByName(horse, mountPoint);
        else
            rider->AddMountByName(horse, mountPoint);
        Step();
        EXPECT_EQ(rider->Transform().Position(), place) << points << isFight << mountPoint;
        rider->RemoveMount();
        EXPECT_FALSE(rider->HasMount());
        EXPECT_EQ(rider->Transform().Position(), Vector3());
    }
}

TEST_F(Riders, GetDownAlsoWhenTheirMountIsGone) {
    const Ref<ActorAttachment> rider = MakeRider(9);
    rider->AddMount(horse);
    Step();
    // The horse goes first, so getting down has to work without the transform the rider followed.
    engine::DestroyImmediate(horse);
    rider->RemoveMount();
    EXPECT_EQ(rider->Transform().Position(), Vector3());
}

TEST_F(Riders, JumpForOneFrameAnEvent) {
    const Ref<ActorAttachment> rider = MakeRider(9);
    Step();
    rider->AddMount(horse);
    rider->JumpUp(2);
    Step(0.04f);
    EXPECT_NEAR(rider->Transform().Place().y, 0.1f, 1e-6f);  // a fifth of the way to 0.5 above the ground
    Step(0.04f);
    // The event counted for one step; without another the rider is at its full place, not at two
    // fifths of the way.
    EXPECT_EQ(rider->Transform().Position(), (Vector3{10, 0.5f, 0}));
    engine::DestroyImmediate(horse);
    Step();
    rider->CallByName("JumpUp", 0);
    EXPECT_EQ(rider->Transform().Place(), Vector3());
}

TEST_F(Riders, CarryThingsThatFitTheirProfession) {
    const auto wings = Read(R"({"name":"wings","components":[{"type":"AttachObject","physiqueConfig":[
        {"Prof":1,"Scale":[1,1,1]},{"Prof":2,"Position":[0,0,1],"Rotation":[0,90,0],"Scale":[2,2,2]}]}]})")
                           ->Get<AttachObject>();
    wings->SetAttached(&horse->Transform());
    horse->Transform().SetLocalScale({3, 3, 3});
    horse->Transform().SetLocalRotation(engine::Euler({0, 90, 0}));
    // Profession 7 has no entry and is expected to look like 2. The offset of 1 is scaled by 3 and
    // turned from z to x, so 10 + 3 = 13; two turns of 90 degrees make the wings face backwards.
    for (int32_t prof : {2, 7}) {
        wings->SetTransform(prof);
        Step();
        EXPECT_LT((wings->Transform().Position() - Vector3{13, 0, 0}).Length(), 1e-5f);
        EXPECT_LT((wings->Transform().Forward() - Vector3{0, 0, -1}).Length(), 1e-5f);
        // The horse's scale of 3 moves the wings further out but doesn't enlarge them.
        EXPECT_EQ(wings->Transform().LocalScale(), (Vector3{2, 2, 2}));
    }
    // Let go, the wings neither follow the horse to the origin nor jump back there themselves.
    wings->CleanAttached();
    horse->Transform().SetPlace({});
    Step();
    EXPECT_GT(wings->Transform().Position().x, 12);
}

}  // namespace
