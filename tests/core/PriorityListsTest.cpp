/*
 * Covers two parts of load scheduling: lists of records kept by priority, and a budget that limits
 * how many may be taken. A record carries its own PriorityPlace, through which a list finds it
 * again for moving or removal. The walk test changes the lists from inside the callback, which is
 * the hard case the lists must withstand.
 */
#include "core/PriorityLists.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <vector>

#include "core/FrameBudget.h"

using QelEngine::WebGL::LimitCountGroup;
using QelEngine::WebGL::LoadPriority;
using testing::ElementsAre;

namespace {

struct Record {
    int number;
    PriorityPlace place;
};

class PriorityListsTest : public testing::Test {
protected:
    std::shared_ptr<Record> Add(int number, LoadPriority priority = LoadPriority::Low) {
        auto record = std::make_shared<Record>(Record{number, {}});
        lists.Add(record, priority);
        return record;
    }
    // Collects the numbers visited in the Low list and runs meanwhile inside each visit. Record 99
    // returns false, which stops the walk.
    std::vector<int> Walk(std::function<void(int)> meanwhile = [](int) {}) {
        std::vector<int> seen;
        lists.Walk(LoadPriority::Low, [&](const std::shared_ptr<Record>& record) {
            seen.push_back(record->number);
            meanwhile(record->number);
            return record->number != 99;
        });
        return seen;
    }
    PriorityLists<Record> lists;
};

TEST_F(PriorityListsTest, RecordsMoveToTails) {
    auto a = Add(1), b = Add(2), c = Add(3, LoadPriority::High);
    // Adding a record that is already listed moves it to the tail of the given priority, so it
    // isn't listed twice.
    lists.Add(a, LoadPriority::Low);
    EXPECT_THAT(Walk(), ElementsAre(2, 1));
    lists.Add(b, LoadPriority::High);
    EXPECT_THAT(Walk(), ElementsAre(1));
    PriorityLists<Record> others;
    // The record's place belongs to lists, so another instance must refuse to remove it.
    EXPECT_FALSE(others.Remove(*c));
    EXPECT_TRUE(lists.Contains(*c));
    EXPECT_TRUE(lists.Remove(*c));
    EXPECT_FALSE(lists.Remove(*c));
    Add(99), Add(100);
    EXPECT_THAT(Walk(), ElementsAre(1, 99));
}

TEST_F(PriorityListsTest, AnythingMayChangeDuringAWalk) {
    std::vector<std::shared_ptr<Record>> records;
    for (int i = 0; i < 6; ++i) records.push_back(Add(i));
    // At 1 the visited, the current and the next record are removed, so 3 follows. At 3 the list
    // becomes 3, 5, 6, 4. At 6 a nested walk clears everything, so 4 isn't reached.
    EXPECT_THAT(Walk([&](int number) {
                    if (number == 1)
                        lists.Remove(*records[0]), lists.Remove(*records[1]), lists.Remove(*records[2]);
                    if (number == 3) Add(6), lists.Add(records[4], LoadPriority::Low);
                    if (number == 6) Walk([&](int) { lists.Clear(); });
                }),
                ElementsAre(0, 1, 3, 5, 6));
    EXPECT_TRUE(lists.Empty(LoadPriority::Low));
}

TEST(FrameBudget, GroupsAndTheWholeAreLimited) {
    // Each group has a limit and the highest priority that belongs to it.
    FrameBudget budget({1, 4, 6, 8, 12},
                       {LoadPriority::Steal, LoadPriority::Low, LoadPriority::ActorAnimationClip,
                        LoadPriority::High, LoadPriority::WxSync});
    std::vector<int> groups, onFullUI;
    for (int i = 0; i < 18; ++i) {
        groups.push_back(int(budget.GroupOf(LoadPriority(i), false)));
        onFullUI.push_back(int(budget.GroupOf(LoadPriority(i), true)));
    }
    EXPECT_THAT(groups, ElementsAre(0, 0, 1, 1, 1, 2, 2, 2, 2, 3, 3, 3, 3, 4, 4, 4, 4, 4));
    // With the second argument true, priorities 5 to 9 drop to group 1, while the others keep
    // their group.
    EXPECT_THAT(onFullUI, ElementsAre(0, 0, 1, 1, 1, 1, 1, 1, 1, 1, 3, 3, 3, 4, 4, 4, 4, 4));

    // Steal's limit of 1 is now used up, but Low still has room as long as the whole limit, passed
    // as the second argument, isn't reached.
    budget.Take(LimitCountGroup::Steal);
    EXPECT_FALSE(budget.HasRoom(LimitCountGroup::Steal, 10));
    EXPECT_TRUE(budget.HasRoom(LimitCountGroup::Low, 10));
    EXPECT_FALSE(budget.HasRoom(LimitCountGroup::Low, 1));
    // BeginList gives the group its own count back, and BeginFrame does the same for the whole.
    budget.BeginList(LimitCountGroup::Steal);
    EXPECT_TRUE(budget.HasRoom(LimitCountGroup::Steal, 10));
    budget.BeginFrame();
    EXPECT_TRUE(budget.HasRoom(LimitCountGroup::Low, 1));
}

}  // namespace
