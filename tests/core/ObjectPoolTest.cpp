/*
 * Checks that released elements are reset, reused in last in, first out order and not held twice.
 * The fixture counts resets and logged errors to tell a refused release from an accepted one.
 */
#include "core/ObjectPool.h"

#include <gtest/gtest.h>

#include "support/TestEngine.h"

namespace {

struct Record {
    int value = 0;
};

class ObjectPoolTest : public testing::Test {
protected:
    int Errors() { return world.CountLogged("object that is already released to pool."); }
    test::TestEngine world;
    int resets = 0;
    // The callback writes to resets, which is declared before the pool and so outlives it.
    ObjectPool<Record> pool{[this](Record& record) {
        ++resets;
        record.value = 0;
    }};
};

TEST_F(ObjectPoolTest, HandsOutTheLastReleasedFirst) {
    auto a = pool.Get(), b = pool.Get(), c = pool.Get();
    a->value = 7;
    for (auto& element : {a, b, c}) pool.Release(element);
    EXPECT_EQ(a->value, 0);
    EXPECT_EQ(pool.Get(), c);
    EXPECT_EQ(pool.Get(), b);
    EXPECT_EQ(pool.Get(), a);
    EXPECT_EQ(resets, 3);
    pool.Release(a);
    pool.Clear();
    // The test still holds a, so a new element can't happen to get the same address.
    EXPECT_NE(pool.Get(), a);
}

TEST_F(ObjectPoolTest, NeverHoldsAnElementTwice) {
    auto a = pool.Get(), b = pool.Get();
    pool.Release(a);
    pool.Release(a);
    EXPECT_EQ(Errors(), 1);
    pool.Release(b);
    // With b on top, the repeated release of a is dropped without a message, but it still causes
    // no reset.
    pool.Release(a);
    EXPECT_EQ(Errors(), 1);
    EXPECT_EQ(resets, 2);
    EXPECT_EQ(pool.Get(), b);
    EXPECT_EQ(pool.Get(), a);
    EXPECT_NE(pool.Get(), a);
}

TEST_F(ObjectPoolTest, ListsComeBackEmpty) {
    auto list = ListPool<int>::Get();
    list->assign(100, 1);
    ListPool<int>::Release(list);
    auto again = QelEngine::ListPool<int>::Get();
    EXPECT_EQ(again, list);
    EXPECT_TRUE(again->empty());
    EXPECT_GE(again->capacity(), 100u);
}

}  // namespace
