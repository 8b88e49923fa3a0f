// What a PlayableDirector plays: tracks of clips that move several objects together, and signals.
#pragma once

#include <string>
#include <vector>

#include "engine/AnimationClip.h"
#include "engine/AnimationCurve.h"

namespace engine {

// ---- clips --------------------------------------------------------------------------------------

enum class ClipLoop : int32_t { AsItsClip, On, Off };

struct AnimationPlayableSettings {
    Vector3 position, eulerAngles;  // where the clip's way begins
    ClipLoop loop = ClipLoop::AsItsClip;
    // Carried along for models that walk by their feet.
    bool applyFootIK = true, removeStartOffset = true, useTrackMatchFields = true;
    int32_t matchTargetFields = 63;
    void Fields(FieldVisitor& v);
};
// What a clip on a track plays.
class AnimationPlayableAsset final : public Asset {
    TYPED(AnimationPlayableAsset, Asset, "Engine.AnimationPlayableAsset")

    void Fields(FieldVisitor& v) override;

    Ref<AnimationClip> clip;
    AnimationPlayableSettings settings;
};

enum class BlendCurveMode : int32_t { Even, Authored };

struct TimelineClipSettings {
    std::string displayName;
    float start = 0, duration = 1;    // seconds on the track
    float clipIn = 0, timeScale = 1;  // where in what it plays it begins, and how fast it goes
    // Ease leads from and to what the object does otherwise, blend from and to the neighbour on the track.
    float easeInDuration = 0, easeOutDuration = 0, blendInDuration = 0, blendOutDuration = 0;
    BlendCurveMode blendInCurveMode = BlendCurveMode::Even, blendOutCurveMode = BlendCurveMode::Even;
    AnimationCurve mixInCurve, mixOutCurve;  // weight over the whole ease or blend, as its mode says
    void Fields(FieldVisitor& v);
};
struct TimelineClip {
    TimelineClipSettings settings;
    Ref<AnimationPlayableAsset> asset;

    float End() const { return settings.start + settings.duration; }
    float Weight(double time) const;     // 0 outside
    float SecondsAt(double time) const;  // of what it plays
    void Fields(FieldVisitor& v);
};

// ---- tracks -------------------------------------------------------------------------------------

// Moves or tells what the director binds to it. Its name is also that of its output.
class TrackAsset : public Asset {
    TYPED(TrackAsset, Asset, "Engine.TrackAsset")

    void Fields(FieldVisitor& v) override;
    virtual float Duration() const;

    bool muted = false;                     // with its children
    std::vector<Ref<TrackAsset>> children;  // play over it, with its binding
};

enum class TrackOffset : int32_t { Transform, Scene, Auto };

struct AnimationTrackSettings {
    Vector3 position, eulerAngles;  // added to the way of the object
    // Carried along, as the clips' are.
    TrackOffset trackOffset = TrackOffset::Transform;
    int32_t matchTargetFields = 63;
    bool applyAvatarMask = false;
    Ref<Asset> avatarMask;
    Vector3 infiniteClipOffsetPosition, infiniteClipOffsetEulerAngles;
    int32_t infiniteClipPreExtrapolation = 0, infiniteClipPostExtrapolation = 0;
    void Fields(FieldVisitor& v);
};
class AnimationTrack final : public TrackAsset {
    TYPED(AnimationTrack, TrackAsset, "Engine.AnimationTrack")

    void Fields(FieldVisitor& v) override;
    float Duration() const override;

    TimelineClip& CreateDefaultClip();  // with an asset that plays nothing yet; valid until the next one

    AnimationTrackSettings settings;
    std::vector<TimelineClip> clips;  // a later one plays over those before it
};

class SignalAsset final : public Asset {
    TYPED(SignalAsset, Asset, "Engine.SignalAsset")
};
struct SignalEmitter {
    float time = 0;
    Ref<SignalAsset> signal;
    void Fields(FieldVisitor& v);
};
// Tells the SignalReceiver of its object.
class SignalTrack final : public TrackAsset {
    TYPED(SignalTrack, TrackAsset, "Engine.SignalTrack")

    void Fields(FieldVisitor& v) override;
    float Duration() const override;

    std::vector<SignalEmitter> signals;
};

class TimelineAsset final : public Asset {
    TYPED(TimelineAsset, Asset, "Engine.TimelineAsset")

    void Fields(FieldVisitor& v) override;
    float Duration() const;  // until its last clip ends, at least `duration`

    template <class T>
    Ref<T> CreateTrack(const std::string& name) {
        const Ref<T> track = CreateAsset<T>(name);
        tracks.push_back(track);
        return track;
    }

    float duration = 0;
    std::vector<Ref<TrackAsset>> tracks;  // each of them is an output
};

}  // namespace engine
