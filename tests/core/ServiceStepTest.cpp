/*
 * Runs a table of named steps in order: an empty row is passed over, a throwing one is logged
 * under its name, and a raised run number ends the order with false.
 */
#include "core/ServiceStep.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/RunNumber.h"
#include "support/TestEngine.h"

static std::string ran;

static constexpr ServiceStep Steps[] = {
    {"Unbuilt"},
    {"Broken", [] { throw std::runtime_error("no luck"); }},
    {"Next", [] { ran += "next "; }},
    {"Restarting",
     [] {
         ran += "restart ";
         // `ran` is kept between the runs: 13 characters after the first, so it restarts; 26 in
         // the second, so "Last" is reached.
         if (ran.size() < 20) RunNumber::Raise();
     }},
    {"Last", [] { ran += "last "; }},
};

TEST(ServiceOrder, ARowsErrorIsItsOwnAndARestartEndsTheOrder) {
    test::TestEngine world;
    EXPECT_FALSE(ServiceOrder::Run(Steps));
    EXPECT_EQ(ran, "next restart ");
    EXPECT_TRUE(world.Logged("[exception] [ServiceOrder] Broken: no luck"));
    EXPECT_TRUE(ServiceOrder::Run(Steps));
    EXPECT_EQ(ran, "next restart next restart last ");
}
