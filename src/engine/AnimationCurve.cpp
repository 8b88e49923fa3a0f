/*
 * Evaluates a curve by finding the two keys around a time and joining them with a cubic.
 */
#include "engine/AnimationCurve.h"

#include <algorithm>

#include "engine/FieldVisitor.h"

namespace engine {

void Keyframe::Fields(FieldVisitor& v) {
    v("time", time);
    v("value", value);
    v("inTangent", inTangent);
    v("outTangent", outTangent);
}

void AnimationCurve::Fields(FieldVisitor& v) { v("keys", keys); }

float AnimationCurve::Evaluate(float time) const {
    if (keys.empty()) return 0;
    const auto next = std::ranges::upper_bound(keys, time, {}, &Keyframe::time);
    if (next == keys.begin()) return keys.front().value;
    if (next == keys.end()) return keys.back().value;

    // The cubic through both keys that keeps their slopes.
    const Keyframe &a = next[-1], &b = *next;
    // Slopes are per unit of time, hence the factor `span`. From value 0 at time 0 to 1 at time 2,
    // with flat slopes, time 0.5 gives t = 0.25 and a value of 0.15625.
    const float span = b.time - a.time, t = (time - a.time) / span, t2 = t * t, t3 = t2 * t;
    return (2 * t3 - 3 * t2 + 1) * a.value + (t3 - 2 * t2 + t) * span * a.outTangent +
           (3 * t2 - 2 * t3) * b.value + (t3 - t2) * span * b.inTangent;
}

}  // namespace engine
