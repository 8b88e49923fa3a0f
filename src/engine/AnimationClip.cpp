/*
 * Turns a clip's authored data into motion and calls. A player moves its moment on with After,
 * hands SecondsAt of it to ClipTargets::Move, which samples the keys and blends the objects toward
 * them, and passes the old and new moment to CollectEvents. SendEvents then calls the methods,
 * apart from the collecting, because they may change the player.
 */
#include "engine/AnimationClip.h"

#include <algorithm>
#include <cmath>

#include "engine/FieldVisitor.h"
#include "engine/Log.h"
#include "engine/Rotations.h"
#include "engine/SceneObject.h"

namespace engine {

void AnimationEvent::Fields(FieldVisitor& v) {
    v("time", time);
    v("method", method);
    v("argument", argument);
}
template <class V>
void TransformKey<V>::Fields(FieldVisitor& v) {
    v("time", time);
    v("value", value);
}
void TransformKeys::Fields(FieldVisitor& v) {
    v("path", path);
    v("positions", positions);
    v("rotations", rotations);
    v("scales", scales);
}
void AnimationClip::Fields(FieldVisitor& v) {
    v("length", length);
    v("loop", loop);
    v("events", events);
    v("transforms", transforms);
}

// ---- time and events ----------------------------------------------------------------------------

// Neither a length of nothing nor an endless speed may bring a moment to a halt.
static float Countable(float length) { return std::max(0.001f, length); }

// With a length of 2, half a second adds 0.25. A step that is no number adds nothing, and an
// endless one is cut to a million lengths, so the moment stays finite.
double AnimationClip::After(double moment, double seconds) const {
    if (!std::isfinite(moment)) moment = 0;
    const double step = seconds / Countable(length);
    if (!std::isnan(step)) moment += std::clamp(step, -1e6, 1e6);
    return loop ? moment : std::clamp(moment, 0.0, 1.0);
}

// Rounding down also serves clips that run backward: -0.25 becomes 0.75 of the length.
float AnimationClip::SecondsAt(double moment) const {
    const double part = loop ? moment - std::floor(moment) : std::clamp(moment, 0.0, 1.0);
    return float(part) * length;
}

void AnimationClip::CollectEvents(double from, double until, std::vector<AnimationEvent>& due) const {
    if (!(from < until)) return;
    std::vector<std::pair<double, const AnimationEvent*>> passed;
    for (const AnimationEvent& event : events) {
        double at = event.time / Countable(length);
        // The last time it came up before `until`, however many rounds lie between.
        if (loop) at += std::max(0.0, std::ceil(until - at) - 1);
        // The end itself isn't before `until`, so events there, or authored beyond the length,
        // need this case. It comes once: from 1 to 1 the method has already returned.
        const bool atTheEnd = !loop && until == 1 && at >= 1;
        if (atTheEnd || (at >= from && at < until)) passed.emplace_back(at, &event);
    }
    std::ranges::stable_sort(passed, {}, [](const auto& event) { return event.first; });
    for (const auto& [at, event] : passed) due.push_back(*event);
}

void SendEvents(Component& player, const std::vector<AnimationEvent>& due) {
    for (const AnimationEvent& event : due) {
        // Works on a copy of the list, since a called method may add or remove components, and
        // asks before each call whether the player is still enabled.
        const auto& components = player.Owner().Components();
        for (const Ref<Component>& component :
             std::vector<Ref<Component>>(components.begin(), components.end())) {
            if (!player.IsActiveAndEnabled()) return;
            if (component) Guarded([&] { component->CallByName(event.method, event.argument); });
        }
    }
}

// ---- keys ---------------------------------------------------------------------------------------

static Vector3 Between(Vector3 a, Vector3 b, float part) { return Lerp(a, b, part); }
static Quaternion Between(Quaternion a, Quaternion b, float part) { return Slerp(a, b, part); }

template <class V>
static V Sample(const std::vector<TransformKey<V>>& keys, float seconds) {
    // Needs at least one key, and times that rise. The key found is strictly later than the one
    // before it, so the division can't be by zero: 1.5 between keys at 1 and 3 gives a part of
    // 0.25.
    const auto next = std::ranges::upper_bound(keys, seconds, {}, &TransformKey<V>::time);
    if (next == keys.begin()) return keys.front().value;
    if (next == keys.end()) return keys.back().value;
    return Between(next[-1].value, next->value, (seconds - next[-1].time) / (next->time - next[-1].time));
}

bool ClipTargets::Find(SceneObject& object, SceneObject& bones, const AnimationClip& clip) {
    // The search by path is repeated only for another clip or other bones.
    if (bonesId == bones.InstanceId() && clipId == clip.InstanceId()) return false;
    bonesId = bones.InstanceId();
    clipId = clip.InstanceId();
    transforms.clear();
    for (const TransformKeys& keys : clip.transforms) {
        const Ref<SceneObject> found = keys.path.empty() ? &object : bones.FindChild(keys.path);
        // What isn't found leaves a null, so that indices still match the clip's transforms.
        transforms.push_back(found ? &found->Transform() : nullptr);
    }
    return true;
}

void ClipTargets::Move(SceneObject& object, SceneObject& bones, const AnimationClip& clip, float seconds,
                       float weight, const Offset& offset) {
    if (!(weight > 0)) return;
    Find(object, bones, clip);
    for (size_t i = 0; i < transforms.size() && i < clip.transforms.size(); ++i) {
        Transform* target = transforms[i].Get();
        if (!target) continue;
        const TransformKeys& keys = clip.transforms[i];
        const Offset from = keys.path.empty() ? offset : Offset{};
        if (!keys.positions.empty()) {
            // The offset applies to the object itself alone; it turns the sampled place first and
            // then shifts it.
            const Vector3 place = from.position + from.rotation * Sample(keys.positions, seconds);
            target->SetPlace(Lerp(target->Place(), place, weight));
        }
        if (!keys.rotations.empty()) {
            const Quaternion rotation = from.rotation * Sample(keys.rotations, seconds);
            target->SetLocalRotation(Slerp(target->LocalRotation(), rotation, weight));
        }
        if (!keys.scales.empty())
            target->SetLocalScale(Lerp(target->LocalScale(), Sample(keys.scales, seconds), weight));
    }
}

}  // namespace engine
