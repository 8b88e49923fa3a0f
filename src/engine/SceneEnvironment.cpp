/*
 * Stacks the surroundings of open scenes on top of the one set that graphics uses. Enabling swaps
 * a scene's own set with the visible one, so each component then holds what it covers. With A open
 * and then B, graphics has B's set, B holds A's, and A holds the one from before.
 */
#include "engine/SceneEnvironment.h"

#include <algorithm>
#include <utility>

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Graphics.h"

namespace engine {

static constexpr int32_t MaxLightmapCount = 254;  // renderers know them by a byte, 255 being none

void SceneEnvironment::Fields(FieldVisitor& v) {
    Component::Fields(v);
    v("lightmapCount", lightmapCount);
    v("subtractiveShadowColor", authored.subtractiveShadowColor);
    v("ambientMode", authored.ambientMode);
    v("ambientIntensity", authored.ambientIntensity);
    v("ambientLight", authored.ambientLight);
    v("ambientSkyColor", authored.ambientSkyColor);
    v("ambientEquatorColor", authored.ambientEquatorColor);
    v("ambientGroundColor", authored.ambientGroundColor);
    v("fog", authored.fog);
    v("fogMode", authored.fogMode);
    v("fogColor", authored.fogColor);
    v("fogStart", authored.fogStart);
    v("fogEnd", authored.fogEnd);
    v("fogDensity", authored.fogDensity);
}

// Each one holds what the next below it shows.
Environment& SceneEnvironment::At(size_t place) {
    return place < open.size() ? open[place]->other : Current().graphics->environment;
}
Environment& SceneEnvironment::Main() { return At(0); }
Environment& SceneEnvironment::Live() {
    const auto found = std::ranges::find(open, this);
    // The set of a covered scene is held by the component opened next after it; for the last one,
    // At falls through to graphics.
    return found == open.end() ? other : At(size_t(found - open.begin()) + 1);
}

void SceneEnvironment::Awake() {
    other = authored;
    other.lightmaps.resize(size_t(std::clamp(lightmapCount, 0, MaxLightmapCount)));
}

void SceneEnvironment::OnEnable() {
    std::swap(other, Current().graphics->environment);
    open.push_back(this);
}

void SceneEnvironment::OnDisable() {
    // This must come before the erase, since Live finds the set by this component's place in
    // `open`. The swap hands the covered set to whoever held this scene's own, so scenes can close
    // in any order.
    std::swap(other, Live());
    std::erase(open, this);
}

}  // namespace engine
