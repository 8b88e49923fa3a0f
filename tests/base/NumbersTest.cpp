/*
 * Conversion to int drops the fraction toward zero, clamps values outside the range to its nearest
 * end and turns NaN into 0.
 */
#include "base/Numbers.h"

#include <gtest/gtest.h>

#include <cmath>

TEST(Numbers, TruncateTowardZeroAndSaturate) {
    // 2147483646.9 still fits and is cut, while 2147483648.0 is one too large and is clamped to
    // 2147483647.
    const std::pair<double, int32_t> cases[] = {{0.8f, 0},
                                                {-0.8, 0},
                                                {12.7f, 12},
                                                {-2.5, -2},
                                                {2147483646.9, 2147483646},
                                                {2147483648.0, 2147483647},
                                                {-2147483648.9, -2147483647 - 1},
                                                {1e300, 2147483647},
                                                {-INFINITY, -2147483647 - 1},
                                                {NAN, 0}};
    for (auto [value, expected] : cases) EXPECT_EQ(base::TruncToInt(value), expected) << value;
}
