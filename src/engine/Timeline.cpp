/*
 * Works out how long a timeline lasts, how much a clip counts at a given time, and which second of
 * its animation that time falls on. Durations are gathered from below: the timeline asks its
 * tracks, and a track its children and its own clips or signals. Weight and SecondsAt answer
 * separately for the same track time and keep nothing between calls. The Fields methods hand
 * members by name to a visitor, derived tracks those of their base first.
 */
#include "engine/Timeline.h"

#include <algorithm>
#include <cmath>

#include "engine/FieldVisitor.h"

namespace engine {

void AnimationPlayableSettings::Fields(FieldVisitor& v) {
    v("position", position);
    v("eulerAngles", eulerAngles);
    v("loop", loop);
    v("applyFootIK", applyFootIK);
    v("removeStartOffset", removeStartOffset);
    v("useTrackMatchFields", useTrackMatchFields);
    v("matchTargetFields", matchTargetFields);
}
void AnimationPlayableAsset::Fields(FieldVisitor& v) {
    v("clip", clip);
    v("settings", settings);
}
void TimelineClipSettings::Fields(FieldVisitor& v) {
    v("displayName", displayName);
    v("start", start);
    v("duration", duration);
    v("clipIn", clipIn);
    v("timeScale", timeScale);
    v("easeInDuration", easeInDuration);
    v("easeOutDuration", easeOutDuration);
    v("blendInDuration", blendInDuration);
    v("blendOutDuration", blendOutDuration);
    v("blendInCurveMode", blendInCurveMode);
    v("blendOutCurveMode", blendOutCurveMode);
    v("mixInCurve", mixInCurve);
    v("mixOutCurve", mixOutCurve);
}
void TimelineClip::Fields(FieldVisitor& v) {
    v("settings", settings);
    v("asset", asset);
}
void TrackAsset::Fields(FieldVisitor& v) {
    v("muted", muted);
    v("children", children);
}
void AnimationTrackSettings::Fields(FieldVisitor& v) {
    v("position", position);
    v("eulerAngles", eulerAngles);
    v("trackOffset", trackOffset);
    v("matchTargetFields", matchTargetFields);
    v("applyAvatarMask", applyAvatarMask);
    v("avatarMask", avatarMask);
    v("infiniteClipOffsetPosition", infiniteClipOffsetPosition);
    v("infiniteClipOffsetEulerAngles", infiniteClipOffsetEulerAngles);
    v("infiniteClipPreExtrapolation", infiniteClipPreExtrapolation);
    v("infiniteClipPostExtrapolation", infiniteClipPostExtrapolation);
}
void AnimationTrack::Fields(FieldVisitor& v) {
    TrackAsset::Fields(v);
    v("settings", settings);
    v("clips", clips);
}
void SignalEmitter::Fields(FieldVisitor& v) {
    v("time", time);
    v("signal", signal);
}
void SignalTrack::Fields(FieldVisitor& v) {
    TrackAsset::Fields(v);
    v("signals", signals);
}
void TimelineAsset::Fields(FieldVisitor& v) {
    v("duration", duration);
    v("tracks", tracks);
}

// ---- clips --------------------------------------------------------------------------------------

static float Ramp(float passed, float whole, BlendCurveMode mode, const AnimationCurve& curve) {
    // Also catches a ramp of length 0, so the division below has a divisor above 0.
    if (!(passed < whole)) return 1;
    const float part = passed / whole;
    return mode == BlendCurveMode::Authored && !curve.keys.empty() ? curve.Evaluate(part) : part;
}

float TimelineClip::Weight(double time) const {
    // Subtracted as double and narrowed afterwards, which keeps small steps exact late in a
    // timeline. Both ends count as inside: without ramps the weight is still 1 at exactly start
    // and End().
    const auto passed = float(time - settings.start), left = float(End() - time);
    if (passed < 0 || left < 0) return 0;
    // The longer of ease and blend sets the ramp. With an ease of 0.5 and a blend of 1, an even
    // ramp gives 0.25 after 0.25 s.
    const float in = Ramp(passed, std::max(settings.easeInDuration, settings.blendInDuration),
                          settings.blendInCurveMode, settings.mixInCurve);
    // A neighbour that blends in covers this one by itself.
    if (!(left < settings.easeOutDuration)) return in;
    // The authored curve is read forwards from 0 to 1 and gives the weight itself, so it has to
    // fall. With an ease of 2 and 0.5 s left, it is read at 0.75, where the even ramp gives 0.25.
    const float gone = settings.easeOutDuration - left;
    const bool isAuthored =
        settings.blendOutCurveMode == BlendCurveMode::Authored && !settings.mixOutCurve.keys.empty();
    // Multiplied, so in a short clip whose ramps overlap both take effect.
    return in * (isAuthored ? settings.mixOutCurve.Evaluate(gone / settings.easeOutDuration)
                            : left / settings.easeOutDuration);
}

float TimelineClip::SecondsAt(double time) const {
    if (!asset || !asset->clip) return 0;
    // Track time is stretched first and clipIn added after, so clipIn counts in seconds of the
    // animation. Start 2, timeScale 2 and clipIn 0.5 give 2.5 at time 3.
    const auto seconds = float((time - settings.start) * settings.timeScale + settings.clipIn);
    const float length = asset->clip->length;
    const ClipLoop loop = asset->settings.loop;
    const bool loops = loop == ClipLoop::On || (loop == ClipLoop::AsItsClip && asset->clip->loop);
    if (!loops || !(length > 0)) return seconds;  // beyond its last key everything stays
    // Rounding down also brings times before 0 into the loop: with a length of 2, 2.5 becomes 0.5
    // and -0.5 becomes 1.5.
    return seconds - std::floor(seconds / length) * length;
}

// ---- tracks -------------------------------------------------------------------------------------

float TrackAsset::Duration() const {
    float longest = 0;
    // Empty places in the list are skipped. Muted tracks count as well, so muting doesn't shorten
    // the timeline.
    for (const Ref<TrackAsset>& child : children)
        if (child) longest = std::max(longest, child->Duration());
    return longest;
}
float AnimationTrack::Duration() const {
    float longest = TrackAsset::Duration();
    for (const TimelineClip& clip : clips) longest = std::max(longest, clip.End());
    return longest;
}
float SignalTrack::Duration() const {
    float longest = TrackAsset::Duration();
    for (const SignalEmitter& signal : signals) longest = std::max(longest, signal.time);
    return longest;
}
float TimelineAsset::Duration() const {
    float longest = duration;
    for (const Ref<TrackAsset>& track : tracks)
        if (track) longest = std::max(longest, track->Duration());
    return longest;
}

TimelineClip& AnimationTrack::CreateDefaultClip() {
    TimelineClip& clip = clips.emplace_back();
    // The asset has no clip yet, so SecondsAt gives 0 until one is set.
    clip.asset = CreateAsset<AnimationPlayableAsset>();
    return clip;
}

}  // namespace engine
