// A colour over the range from 0 to 1, with keys of its own for the opacity.
#pragma once

#include <vector>

#include "engine/Math.h"
#include "engine/Object.h"

namespace engine {

Color Lerp(Color a, Color b, float part);

struct GradientColorKey {
    Color color;  // its alpha plays no part
    float time = 0;
    void Fields(FieldVisitor& v);
};
struct GradientAlphaKey {
    float alpha = 1, time = 0;
    void Fields(FieldVisitor& v);
};

class Gradient {
public:
    Color Evaluate(float time) const;  // white and opaque without keys
    void Fields(FieldVisitor& v);

    std::vector<GradientColorKey> colorKeys;  // their times rise
    std::vector<GradientAlphaKey> alphaKeys;
};

}  // namespace engine
