/*
 * Tries two small helpers by calling them directly, with no engine around them. ScanList is
 * visited in slices under a budget, and each slice goes on where the last one stopped, even if the
 * callback drops items or clears the list. LifeLevel counts uses, and the count picks which of
 * four lifetimes an age is compared with.
 */
#include "core/ScanList.h"

#include <gmock/gmock.h>

#include "core/LifeLevel.h"

using testing::ElementsAre;

TEST(ScanList, GoesOnWhereItStoppedWhateverChanges) {
    ScanList<int> list;
    std::vector<int> seen;
    auto scan = [&](int units, auto act) {
        list.Scan(units, [&](int item) {
            seen.push_back(item);
            return act(item);
        });
        return std::exchange(seen, {});
    };
    auto keep = [](int) { return Scanned{}; };
    for (int i = 1; i <= 5; ++i) list.Add(i);
    EXPECT_THAT(scan(1, keep), ElementsAre(1, 2));  // the last one may overdraw
    // A budget of 0 still visits one item; 3 leaves here, so the next scan goes on at 4.
    EXPECT_THAT(scan(0, [](int) { return Scanned{.leaves = true}; }), ElementsAre(3));
    EXPECT_THAT(scan(9, keep), ElementsAre(4, 5));
    list.Add(6);
    // The last scan reached the end, so this one starts at the front.
    EXPECT_THAT(scan(9, keep), ElementsAre(1, 2, 4, 5, 6));
    auto clear = [&](int) {
        list.Clear();
        list.Add(7);
        return Scanned{.leaves = true};
    };
    // 1 clears the list and adds 7, which the same scan reaches; 7 does so again. Its `leaves`
    // must not take the fresh 7 along, hence a size of 1.
    EXPECT_THAT(scan(1, clear), ElementsAre(1, 7));
    EXPECT_EQ(list.Size(), 1u);
}

TEST(LifeLevel, RisesAtTheFifthTenthAndTwentiethUse) {
    constexpr LifeLevel::LifeTimes lifeTimes{60, 120, 180, 240};
    LifeLevel life;
    for (int use = 1; use <= 100; ++use) {
        life.CountUse();
        const float expected = use < 5 ? 60 : use < 10 ? 120 : use < 20 ? 180 : 240;
        // The end is inclusive: an age equal to the lifetime is over, one second less is not.
        EXPECT_TRUE(life.IsOver(expected, lifeTimes, 0)) << use;
        EXPECT_FALSE(life.IsOver(expected - 1, lifeTimes, 0)) << use;
    }
    // A cut of 30 percent would turn 240 into 168, which lies between the two ages tried.
    EXPECT_TRUE(life.IsOver(180, lifeTimes, 0.3f));
    EXPECT_FALSE(life.IsOver(160, lifeTimes, 0.3f));
}
