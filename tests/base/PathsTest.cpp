/*
 * Names are joined to the root unless they are empty, absolute, hold a NUL or have ".." as a whole
 * component.
 */
#include "base/Paths.h"

#include <gtest/gtest.h>

TEST(Paths, StayInsideTheirRoot) {
    using namespace std::string_view_literals;
    for (auto name : {"a", "a/b.txt", "a..b/..c", "./a", "中/文"})
        EXPECT_EQ(base::ResolveInside("/root", name), std::filesystem::path("/root") / name);
    for (auto name : {""sv, "/etc/passwd"sv, ".."sv, "../a"sv, "a/../../b"sv, "a/.."sv, "a\0b"sv})
        EXPECT_FALSE(base::ResolveInside("/root", name)) << name;
}
