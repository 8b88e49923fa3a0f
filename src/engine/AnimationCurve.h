// A value over time, through authored keys.
#pragma once

#include <vector>

#include "engine/Object.h"

namespace engine {

struct Keyframe {
    float time = 0, value = 0;
    float inTangent = 0, outTangent = 0;  // slopes before and after the key
    void Fields(FieldVisitor& v);
};

class AnimationCurve {
public:
    AnimationCurve() = default;
    explicit AnimationCurve(std::vector<Keyframe> k) : keys(std::move(k)) {}

    float Evaluate(float time) const;  // beyond the ends their keys' values, 0 without keys
    void Fields(FieldVisitor& v);

    std::vector<Keyframe> keys;  // their times rise
};

}  // namespace engine
