/*
 * Moves a timeline's clock on, poses the objects bound to its tracks and sends the signals passed
 * on the way. Play, Pause and Stop only set the state and time that Animate goes by. `signalled`
 * marks how far signals have been collected, and setting the time moves it along, so signals
 * jumped over aren't sent. Within Animate the order matters: signals are collected before the time
 * wraps, poses come before a stop resets the time, and receivers are told last.
 */
#include "engine/PlayableDirector.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/Animator.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Rotations.h"
#include "engine/SignalReceiver.h"

namespace engine {

void PlayableDirector::Binding::Fields(FieldVisitor& v) {
    v("track", track);
    v("object", object);
}
void PlayableDirector::Fields(FieldVisitor& v) {
    Component::Fields(v);
    v("playOnAwake", playOnAwake);
    v("timeline", timeline);
    v("wrapMode", wrapMode);
    v("updateMode", updateMode);
    v("initialTime", initialTime);
    v("bindings", bindings);
}

void PlayableDirector::OnEnable() {
    if (playOnAwake) Play();
}

void PlayableDirector::Play() {
    if (state == State::Playing) return;
    // Only a stopped director at time 0 starts from `initialTime`; a time set beforehand stands,
    // and so does that of a pause.
    if (state == State::Stopped && time == 0) SetTime(initialTime);
    // Set before the listeners are told, so that one calling Play returns at once and one calling
    // Pause or Stop has the last word.
    state = State::Playing;
    Guarded([this] { played.Raise(Ref<PlayableDirector>(this)); });
}
void PlayableDirector::Pause() {
    if (state == State::Playing) state = State::Paused;
}
void PlayableDirector::Resume() {
    if (state == State::Paused) Play();
}
void PlayableDirector::Stop() {
    state = State::Stopped;
    SetTime(0);
}

void PlayableDirector::SetTime(double value) {
    time = std::max(0.0, value);
    // A jump from 2 to 5 skips a signal at 3, while one at exactly 5 is still sent by the next
    // Animate.
    signalled = time;
}

// ---- bindings -----------------------------------------------------------------------------------

Ref<Object> PlayableDirector::GenericBinding(const Ref<TrackAsset>& track) const {
    const auto found = std::ranges::find(bindings, track, &Binding::track);
    return found == bindings.end() ? nullptr : found->object;
}
void PlayableDirector::SetGenericBinding(const Ref<TrackAsset>& track, const Ref<Object>& object) {
    // Removing first leaves a track at most one binding, and makes a null object clear it.
    std::erase_if(bindings, [&](const Binding& binding) { return binding.track == track; });
    if (object) bindings.push_back({track, object});
}
SceneObject* PlayableDirector::BoundObject(const Ref<TrackAsset>& track) const {
    const Ref<Object> object = GenericBinding(track);
    if (const auto component = Cast<Component>(object)) return &component->Owner();
    return Cast<SceneObject>(object).Get();
}

// ---- playing ------------------------------------------------------------------------------------

void PlayableDirector::Animate() {
    if (state != State::Playing || !timeline) return;
    const auto& clock = Current().time;
    time += updateMode == DirectorUpdateMode::GameTime ? clock.delta : clock.unscaledDelta;
    const double end = Duration();
    const bool isAtEnd = time >= end;
    std::vector<Signal> due;
    CollectSignals(time, isAtEnd, due);
    if (isAtEnd && wrapMode == DirectorWrapMode::Loop) {
        // With a length of 10, a time of 10.2 becomes 0.2. Signals up to the end were collected
        // above; SetTime has put `signalled` at 0.2, so it goes back to 0 to collect those from 0
        // to 0.2. The check on `end` avoids fmod by zero, which gives NaN.
        SetTime(end > 0 ? std::fmod(time, end) : 0);
        signalled = 0;
        CollectSignals(time, false, due);
    } else if (isAtEnd) {
        time = end;
    }
    PoseAll();
    // After posing, since Stop sets the time to 0 and the objects should be left in the pose of
    // the end.
    if (isAtEnd && wrapMode == DirectorWrapMode::None) Stop();
    // The list is local and its references are counted, so a receiver destroyed by an earlier
    // signal reads null and is passed over.
    for (const Signal& one : due)  // last, since these may do anything
        if (one.receiver) one.receiver->Receive(one.signal);
}

void PlayableDirector::CollectSignals(double until, bool withEnd, std::vector<Signal>& due) {
    // Takes in signals at or after the end. `signalled` then stays infinite, so a director holding
    // at its end doesn't send them again each frame.
    if (withEnd) until = std::numeric_limits<double>::infinity();
    for (const Ref<TrackAsset>& output : timeline->tracks) {
        const auto track = Cast<SignalTrack>(output);
        SceneObject* object = track && !track->muted ? BoundObject(output) : nullptr;
        const auto receiver = object ? object->Get<SignalReceiver>() : nullptr;
        if (!receiver) continue;
        // The start counts and the end doesn't: from 1.0 to 1.5, a signal at 1.5 waits for the
        // next call, so none is sent twice or lost between frames.
        for (const SignalEmitter& emitter : track->signals)
            if (emitter.time >= signalled && emitter.time < until) due.push_back({receiver, emitter.signal});
    }
    signalled = until;
}

void PlayableDirector::PoseAll() {
    // Counts clips across all tracks, so that a clip finds the same entry of `targets` each frame
    // while tracks, mutes and bindings stay as they are.
    size_t clipIndex = 0;
    for (const Ref<TrackAsset>& track : timeline->tracks)
        if (SceneObject* object = track ? BoundObject(track) : nullptr) Pose(*track, *object, clipIndex);
}

void PlayableDirector::Pose(const TrackAsset& track, SceneObject& object, size_t& clipIndex) {
    if (track.muted) return;
    if (auto* animation = dynamic_cast<const AnimationTrack*>(&track))
        for (const TimelineClip& clip : animation->clips) {
            if (clipIndex == targets.size()) targets.emplace_back();
            // The index moves on even for a clip that has no weight now, or those after it would
            // change entries as clips begin and end.
            Pose(*animation, clip, object, targets[clipIndex++]);
        }
    // Child tracks move the object of their parent, and a muted parent silences them too.
    for (const Ref<TrackAsset>& child : track.children)
        if (child) Pose(*child, object, clipIndex);
}

void PlayableDirector::Pose(const AnimationTrack& track, const TimelineClip& clip, SceneObject& object,
                            ClipTargets& clipTargets) {
    const float weight = clip.Weight(time);
    if (!(weight > 0) || !clip.asset || !clip.asset->clip) return;
    const AnimationClip& played = *clip.asset->clip;
    // The clip's offset lies within the track's. With the track at (0, 0, 5) and half a turn about
    // y, a clip offset of (0, 0, 1) ends at (0, 0, 4).
    const Quaternion turn = Euler(track.settings.eulerAngles);
    const ClipTargets::Offset offset{track.settings.position + turn * clip.asset->settings.position,
                                     turn * Euler(clip.asset->settings.eulerAngles)};
    const float seconds = clip.SecondsAt(time);
    if (const auto animator = object.Get<Animator>())
        animator->Move(clipTargets, played, seconds, weight, offset);
    else
        clipTargets.Move(object, object, played, seconds, weight, offset);

    // A clip without a way of its own plays where the offset says.
    const bool hasWay = std::ranges::any_of(played.transforms, &std::string::empty, &TransformKeys::path);
    // An empty path stands for the object itself. Without the check for a default offset, the
    // blend below would draw the object to the origin.
    if (hasWay || offset == ClipTargets::Offset()) return;
    engine::Transform& place = object.Transform();
    // Blends from the present place: at weight 0.25, an x of 0 with an offset of 8 becomes 2, and
    // weight 1 puts it right on the offset.
    place.SetPlace(Lerp(place.Place(), offset.position, weight));
    place.SetLocalRotation(Slerp(place.LocalRotation(), offset.rotation, weight));
}

}  // namespace engine
