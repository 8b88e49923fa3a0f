/*
 * Blends the keys around a time into one colour. Colour and opacity each go through `Between` with
 * keys of their own, so the two lists may differ in length and times. Both must be sorted by time,
 * as they are searched by halving.
 */
#include "engine/Gradient.h"

#include <algorithm>

#include "engine/FieldVisitor.h"

namespace engine {

Color Lerp(Color a, Color b, float part) {
    return {std::lerp(a.r, b.r, part), std::lerp(a.g, b.g, part), std::lerp(a.b, b.b, part),
            std::lerp(a.a, b.a, part)};
}

void GradientColorKey::Fields(FieldVisitor& v) {
    v("color", color);
    v("time", time);
}
void GradientAlphaKey::Fields(FieldVisitor& v) {
    v("alpha", alpha);
    v("time", time);
}
void Gradient::Fields(FieldVisitor& v) {
    v("colorKeys", colorKeys);
    v("alphaKeys", alphaKeys);
}

// The keys on both sides of `time` go to `blend(before, after, part)`; beyond the ends one key is both.
template <class Key, class Blend>
static void Between(const std::vector<Key>& keys, float time, Blend blend) {
    if (keys.empty()) return;
    const auto next = std::ranges::upper_bound(keys, time, {}, &Key::time);
    if (next == keys.begin()) return blend(keys.front(), keys.front(), 0);
    if (next == keys.end()) return blend(keys.back(), keys.back(), 0);
    // `next` is the first key later than `time`, so the divisor is above 0; keys at 0.2 and 0.6
    // give 0.3 the part 0.25.
    blend(next[-1], *next, (time - next[-1].time) / (next->time - next[-1].time));
}

Color Gradient::Evaluate(float time) const {
    Color result;
    Between(colorKeys, time, [&](const GradientColorKey& a, const GradientColorKey& b, float part) {
        result = Lerp(a.color, b.color, part);
    });
    // The blend of the colour keys has written an alpha too; this discards it.
    result.a = 1;
    Between(alphaKeys, time, [&](const GradientAlphaKey& a, const GradientAlphaKey& b, float part) {
        result.a = std::lerp(a.alpha, b.alpha, part);
    });
    return result;
}

}  // namespace engine
