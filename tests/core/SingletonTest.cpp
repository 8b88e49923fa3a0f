/*
 * Checks that a plain singleton is the same under both namespaces, and that a persistent one is a
 * component that makes its own scene object on first use, outlasts a scene change and is forgotten
 * once destroyed.
 */
#include "core/Singleton.h"

#include <gtest/gtest.h>

#include <optional>

#include "support/TestEngine.h"

namespace {

struct Plain : Kestrel::Singleton<Plain> {};

struct Lasting : Kestrel::PersistentSingleton<Lasting> {
    TYPED(Lasting, engine::Component, "Test.Lasting")
};

TEST(Singleton, IsAlwaysTheSame) {
    EXPECT_TRUE(Plain::Instance());
    EXPECT_EQ(Plain::Instance(), QelEngine::Singleton<Plain>::Instance());
}

TEST(PersistentSingleton, LivesOnAnObjectOfItsOwn) {
    std::optional<test::TestEngine> world(std::in_place);
    world->engine.types.Add<Lasting>();
    world->folder.Write("packaged/scenes/empty.json", R"({"objects":[]})");
    world->engine.scenes = {"empty"};
    // InstanceExisted merely asks; it is Instance that creates.
    EXPECT_FALSE(Lasting::InstanceExisted());
    auto first = Lasting::Instance();
    EXPECT_EQ(Lasting::Instance(), first);
    ASSERT_EQ(world->engine.Roots().size(), 1u);
    EXPECT_EQ(first->Name(), "Lasting");

    // Loading a scene must leave the object alone.
    world->engine.LoadScene(0);
    world->Step();
    EXPECT_EQ(Lasting::Instance(), first);

    engine::DestroyImmediate(&first->Owner());
    EXPECT_FALSE(Lasting::InstanceExisted());
    EXPECT_NE(Lasting::Instance(), first);
    // A replacement is alive at this point, so ending the engine has to clear the remembered
    // instance too, or the next engine would get a dead one.
    world.reset();
    EXPECT_FALSE(Lasting::InstanceExisted());
}

}  // namespace
