// Colours between what artists pick and what light adds up in.
#pragma once

#include <cmath>

#include "engine/Engine.h"
#include "engine/Math.h"

namespace QelEngine {

// The sRGB curve up to 1, where 0.5 gives about 0.214; brighter values follow a plain power of
// 2.2. Both parts give 1 at 1.
inline float GammaToLinear(float v) {
    if (v <= 0.04045f) return v / 12.92f;
    return v < 1 ? std::pow((v + 0.055f) / 1.055f, 2.4f) : std::pow(v, 2.2f);
}
inline float LinearToGamma(float v) {
    // Negative light becomes 0.
    if (v <= 0) return 0;
    if (v <= 0.0031308f) return 12.92f * v;
    return v < 1 ? 1.055f * std::pow(v, 1 / 2.4f) - 0.055f : std::pow(v, 1 / 2.2f);
}
inline engine::Color GammaToLinear(engine::Color c) {
    // Alpha is not a light value and passes through unchanged.
    return {GammaToLinear(c.r), GammaToLinear(c.g), GammaToLinear(c.b), c.a};
}
// For picked colours: converted when the device works in linear space.
inline engine::Color GammaToActive(engine::Color c) {
    return engine::Current().device.isLinearColorSpace ? GammaToLinear(c) : c;
}
// For linear colours: converted when it doesn't.
inline engine::Color LinearToActive(engine::Color c) {
    if (engine::Current().device.isLinearColorSpace) return c;
    return {LinearToGamma(c.r), LinearToGamma(c.g), LinearToGamma(c.b), c.a};
}

}  // namespace QelEngine
