/*
 * A cached name outlives a rename until the cache, made with 2 slots here, has used them up and
 * reads names afresh. A destroyed object throws on repeated lookups as well.
 */
#include "core/NameCache.h"

#include <gtest/gtest.h>

#include "support/TestEngine.h"

TEST(NameCache, KeepsNamesUntilItsSlotsAreUsedUp) {
    test::TestEngine world;
    NameCache names(2);
    auto a = engine::SceneObject::Create("a"), b = engine::SceneObject::Create("b"),
         gone = engine::SceneObject::Create("gone");
    EXPECT_EQ(names.GetObjectName(a), "a");
    a->SetName("renamed");
    EXPECT_EQ(names.GetObjectName(a), "a");
    engine::DestroyImmediate(gone);
    for (int i = 0; i < 2; ++i) EXPECT_THROW(names.GetObjectName(gone), std::runtime_error);  // nobody else's
    names.SetObjectName(b, "B");
    EXPECT_EQ(names.GetObjectName(b), "B");
    EXPECT_EQ(names.GetObjectName(a), "renamed");
}
