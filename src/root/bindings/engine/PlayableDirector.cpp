#include "engine/PlayableDirector.h"

#include "engine/SignalReceiver.h"
#include "script/Binding.h"
#include "script/CallbackTypes.h"

using namespace engine;

void BindPlayableDirector(script::ClassTree& tree) {
    tree.Class<PlayableDirector>()
        .Fn<&PlayableDirector::Play>("Play")
        .Fn<&PlayableDirector::Pause>("Pause")
        .Fn<&PlayableDirector::Resume>("Resume")
        .Fn<&PlayableDirector::Stop>("Stop")
        .Get<&PlayableDirector::IsPlaying>("isPlaying")
        .Property<&PlayableDirector::Time, &PlayableDirector::SetTime>("time")
        .Get<&PlayableDirector::Duration>("duration")
        .Fn<&PlayableDirector::GenericBinding>("GetGenericBinding")
        .Fn<&PlayableDirector::SetGenericBinding>("SetGenericBinding")
        .Fn<&PlayableDirector::ClearGenericBinding>("ClearGenericBinding")
        .Event<&PlayableDirector::played>("played")
        .Var<&PlayableDirector::timeline>("timeline")
        .Var<&PlayableDirector::wrapMode>("wrapMode")
        .Var<&PlayableDirector::initialTime>("initialTime")
        .Var<&PlayableDirector::playOnAwake>("playOnAwake");
}

void BindTimelineAsset(script::ClassTree& tree) {
    tree.Class<TimelineAsset>()
        .Get<&TimelineAsset::Duration>("duration")
        .Get<&TimelineAsset::tracks>("tracks");
}
void BindTrackAsset(script::ClassTree& tree) {
    tree.Class<TrackAsset>().Var<&TrackAsset::muted>("muted").Get<&TrackAsset::children>("children");
}
void BindAnimationTrack(script::ClassTree& tree) { tree.Class<AnimationTrack>(); }
void BindAnimationPlayableAsset(script::ClassTree& tree) {
    tree.Class<AnimationPlayableAsset>().Var<&AnimationPlayableAsset::clip>("clip");
}
void BindSignalTrack(script::ClassTree& tree) { tree.Class<SignalTrack>(); }
void BindSignalAsset(script::ClassTree& tree) { tree.Class<SignalAsset>(); }
void BindSignalReceiver(script::ClassTree& tree) {
    tree.Class<SignalReceiver>().Fn<&SignalReceiver::Receive>("Receive");
}
