/*
 * Checks curve and gradient evaluation, first on curves built in code and then on an asset read
 * from JSON. The asset is also written and read again, so both directions of the format must
 * agree.
 */
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "engine/AnimationCurve.h"
#include "engine/AuthoredData.h"
#include "engine/FieldVisitor.h"
#include "engine/Gradient.h"
#include "support/TestEngine.h"

using namespace engine;

namespace {

struct Curved final : DataAsset {
    TYPED(Curved, DataAsset, "Test.Curved")
    AnimationCurve curve;
    Gradient sky;
    void Fields(FieldVisitor& v) override {
        v("curve", curve);
        v("sky", sky);
    }
};

TEST(Curves, KeepTheSlopesOfTheirKeysAndTheEndsBeyondThem) {
    // A key holds time, value, incoming slope and outgoing slope. At 0.25 the curve gives 2 * 0.25
    // * 0.75 = 0.375; outside the keys the end value holds.
    const AnimationCurve arc({{0, 0, 0, 2}, {1, 0, -2, 0}});  // 2t(1 - t)
    // Keys without slopes are flat, so halfway from 1 to 5 gives 3. Where two keys share a time,
    // the later one counts, hence 9 at time 1.
    const AnimationCurve step({{0, 1}, {1, 5}, {1, 9}});
    struct {
        const AnimationCurve& curve;
        float time, value;
    } cases[] = {{arc, 0.5f, 0.5f}, {arc, 0.25f, 0.375f}, {arc, 2, 0},  {arc, -1, 0},
                 {step, 0.5f, 3},   {step, 1, 9},         {step, 0, 1}, {AnimationCurve(), 1, 0}};
    for (const auto& [curve, time, value] : cases) EXPECT_FLOAT_EQ(curve.Evaluate(time), value) << time;
}

TEST(Curves, TravelAsAuthoredData) {
    test::TestEngine world;
    world.engine.types.Add<Curved>();
    auto asset = Cast<Curved>(ReadAsset(nlohmann::json::parse(R"({"type": "Test.Curved",
        "curve": {"keys": [{"time": 0, "value": 1, "outTangent": 1}, {"time": 2, "value": 3, "inTangent": 1}]},
        "sky": {"colorKeys": [{"color": [1, 0, 0, 1], "time": 0}, {"color": [0, 1, 0, 1], "time": 0.5}],
                "alphaKeys": [{"alpha": 0, "time": 0}, {"alpha": 1, "time": 1}]}})"),
                                        ResolvePackaged));
    // The second pass evaluates what WriteAsset made of the first, so a field lost in writing
    // shows up here.
    for (const auto& read : {asset, Cast<Curved>(ReadAsset(WriteAsset(*asset), ResolvePackaged))}) {
        EXPECT_FLOAT_EQ(read->curve.Evaluate(0.5f), 1.5f);
        // Colours and alphas have separate keys: 0.25 is halfway between the colour keys but a
        // quarter of the way between the alpha keys.
        EXPECT_EQ(read->sky.Evaluate(0.25f), (Color{0.5f, 0.5f, 0, 0.25f}));
        EXPECT_EQ(read->sky.Evaluate(1), (Color{0, 1, 0, 1}));
    }
    EXPECT_EQ(Gradient().Evaluate(0.5f), (Color{1, 1, 1, 1}));
}

}  // namespace
