/*
 * Freed slots are reused last in, first out, before the list grows: freeing 0 and then 2 makes the
 * next additions land in 2, 0 and 3.
 */
#include "base/SlotList.h"

#include <gtest/gtest.h>

#include <string>

TEST(SlotList, HandsOutTheLastFreedSlotFirst) {
    base::SlotList<std::string> list;
    for (auto text : {"a", "b", "c"}) list.Add(text);
    EXPECT_TRUE(list.Remove(0));
    EXPECT_TRUE(list.Remove(2));
    EXPECT_FALSE(list.Remove(2));
    EXPECT_FALSE(list.Remove(-1));
    EXPECT_FALSE(list.Remove(3));
    EXPECT_EQ(list.Get(2), nullptr);
    EXPECT_EQ(list.Size(), 3);
    EXPECT_EQ(list.Add("d"), 2);
    EXPECT_EQ(list.Add("e"), 0);
    EXPECT_EQ(list.Add("f"), 3);
    EXPECT_EQ(*list.Get(1) + *list.Get(2) + *list.Get(0), "bde");
}
