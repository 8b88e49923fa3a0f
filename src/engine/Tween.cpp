/*
 * Moves numbers towards their targets over time and reports each step to callbacks. Step advances
 * the active tweens, shapes their progress with Eased and ends those whose time is up through
 * Kill. An ended tween stays in the list until Step sweeps it out after its loop.
 */
#include "engine/Tween.h"

#include <algorithm>
#include <utility>

#include "engine/Log.h"

namespace engine {

static float Eased(Ease ease, float t) {
    switch (ease) {
        case Ease::InQuad:
            return t * t;
        case Ease::OutQuad:
            return t * (2 - t);
        case Ease::InOutQuad:
            // Two parabolas that meet at one half: 0.25 gives 0.125 and 0.75 gives 0.875.
            return t < 0.5f ? 2 * t * t : 1 - 2 * (1 - t) * (1 - t);
        case Ease::Linear:
            break;
    }
    return t;
}

void Tween::Kill(bool complete) {
    // Cleared before any callback runs, so a Kill from within one does nothing and completion
    // comes at most once.
    if (!std::exchange(active, false)) return;
    // Let go of: they often hold the tween that holds them.
    const Hook lastUpdate = std::exchange(updated, {}), end = std::exchange(completed, {});
    if (!complete) return;
    if (onUpdate) onUpdate(to);
    lastUpdate();
    if (onComplete) onComplete();
    end();
}

std::shared_ptr<Tween> Tweens::To(float from, float to, float duration, std::function<void(float)> onUpdate,
                                  std::function<void()> onComplete) {
    auto tween = std::make_shared<Tween>();
    tween->from = from;
    tween->to = to;
    tween->duration = duration;
    tween->onUpdate = std::move(onUpdate);
    tween->onComplete = std::move(onComplete);
    tween->recyclable = defaultRecyclable;
    tweens.push_back(tween);
    return tween;
}

void Tweens::Step(float seconds, float unscaledSeconds) {
    // The count is fixed beforehand: tweens that callbacks add wait for the next Step.
    for (size_t i = 0, count = tweens.size(); i < count; ++i) {
        std::shared_ptr<Tween> tween = tweens[i];
        if (!tween->active) continue;
        tween->elapsed += tween->unscaled ? unscaledSeconds : seconds;
        Guarded([&] {
            // Negated so that a NaN ends the tween too; a duration of 0 ends here, before the
            // division.
            if (!(tween->elapsed < tween->duration)) return tween->Kill(true);
            float part = Eased(tween->ease, tween->elapsed / tween->duration);
            if (tween->onUpdate) tween->onUpdate(tween->from + (tween->to - tween->from) * part);
            tween->updated();
        });
    }
    std::vector<std::shared_ptr<Tween>> ended;
    std::erase_if(tweens, [&](const auto& tween) {
        if (!tween->active) ended.push_back(tween);
        return !tween->active;
    });
    for (const auto& tween : ended)
        if (tween->recyclable && onDestroy) onDestroy(tween);
}

void Tweens::KillAll() {
    for (const auto& tween : tweens) tween->Kill();
}

}  // namespace engine
