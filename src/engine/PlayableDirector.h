// Plays a timeline, moving and telling what is bound to its tracks.
#pragma once

#include <vector>

#include "base/Delegate.h"
#include "engine/Component.h"
#include "engine/Timeline.h"

struct Callback_DirectorName;  // by which scripts know the type of its listeners

namespace engine {

class SignalReceiver;

// At the timeline's end: stay there and go on playing, begin again, or stop.
enum class DirectorWrapMode : int32_t { Hold, Loop, None };
enum class DirectorUpdateMode : int32_t { GameTime, UnscaledGameTime };

class PlayableDirector final : public Component {
    TYPED(PlayableDirector, Component, "Engine.PlayableDirector")

    using Listener = base::Delegate<void(const Ref<PlayableDirector>&), Callback_DirectorName>;
    struct Binding {
        Ref<TrackAsset> track;
        Ref<Object> object;  // or one of its components
        void Fields(FieldVisitor& v);
    };

    void Fields(FieldVisitor& v) override;
    void OnEnable() override;
    void Animate() override;
    void OnDisable() override { Stop(); }

    void Play();  // goes on from a pause, and from a time that was set; otherwise begins at `initialTime`
    void Pause();
    void Resume();
    void Stop();
    bool IsPlaying() const { return state == State::Playing; }  // not while paused
    bool IsStopped() const { return state == State::Stopped; }

    double Time() const { return time; }  // seconds; 0 after a stop
    void SetTime(double value);
    double Duration() const { return timeline ? timeline->Duration() : 0; }

    Ref<Object> GenericBinding(const Ref<TrackAsset>& track) const;
    void SetGenericBinding(const Ref<TrackAsset>& track, const Ref<Object>& object);
    void ClearGenericBinding(const Ref<TrackAsset>& track) { SetGenericBinding(track, nullptr); }

    base::Event<Listener> played;

    bool playOnAwake = true;
    Ref<TimelineAsset> timeline;
    DirectorWrapMode wrapMode = DirectorWrapMode::None;
    DirectorUpdateMode updateMode = DirectorUpdateMode::GameTime;
    float initialTime = 0;

private:
    enum class State { Stopped, Playing, Paused };
    struct Signal {
        Ref<SignalReceiver> receiver;
        Ref<SignalAsset> signal;
    };

    SceneObject* BoundObject(const Ref<TrackAsset>& track) const;
    void PoseAll();
    void Pose(const TrackAsset& track, SceneObject& object, size_t& clipIndex);
    void Pose(const AnimationTrack& track, const TimelineClip& clip, SceneObject& object,
              ClipTargets& targets);
    void CollectSignals(double until, bool withEnd, std::vector<Signal>& due);

    std::vector<Binding> bindings;
    State state = State::Stopped;
    double time = 0;
    double signalled = 0;              // signals before this time have been sent
    std::vector<ClipTargets> targets;  // of all clips, in the order in which they are played
};

}  // namespace engine
