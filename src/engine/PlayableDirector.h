// Plays a timeline: tracks of clips that move several objects together.
#pragma once

#include "engine/Animation.h"

namespace engine {

// One clip on a track.
class AnimationPlayableAsset final : public Asset {
    TYPED(AnimationPlayableAsset, Asset, "Engine.AnimationPlayableAsset")

    void Fields(FieldVisitor& v) override;

    Ref<AnimationClip> clip;
};

class PlayableDirector final : public Component {
    TYPED(PlayableDirector, Component, "Engine.PlayableDirector")

    void Fields(FieldVisitor& v) override;
    void OnEnable() override;
    void OnDisable() override { Stop(); }

    void Play() { isPlaying = true; }
    void Stop() { isPlaying = false; }
    bool IsPlaying() const { return isPlaying; }

    bool playOnAwake = true;

private:
    bool isPlaying = false;
};

}  // namespace engine
