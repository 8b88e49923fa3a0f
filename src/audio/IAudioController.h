// What plays for whoever started an audio item.
#pragma once

#include "base/Typed.h"
#include "engine/Transform.h"

namespace Kestrel {

class IAudioPlayer : public base::Typed {
    TYPED(IAudioPlayer, base::Typed, "Kestrel.IAudioPlayer")

    virtual bool IsPlaying() const = 0;
    virtual void Stop() = 0;  // it may fade out first
};

// Its holder calls Play once, Update in every frame while it plays, and then FinshAudio once.
class IAudioController : public IAudioPlayer {
    TYPED(IAudioController, IAudioPlayer, "Kestrel.IAudioController")

    virtual float LeftTime() const = 0;  // seconds
    virtual void SetPosition(engine::Vector3 position) = 0;
    virtual void SetTransform(const engine::Ref<engine::Transform>& transform) = 0;  // to follow
    virtual void Play() = 0;
    virtual void Update() = 0;
    virtual void FinshAudio() = 0;  // gives back what it holds
};

}  // namespace Kestrel
