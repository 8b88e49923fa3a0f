// Plays one source after a delay, fading it in and out.
#pragma once

#include "engine/AudioSource.h"

namespace Kestrel {

class AudioItemPlayer {
public:
    void Play();
    void Stop();    // fades out first where that takes time
    void Update();  // once a frame

    bool IsPlaying() const { return source && source->IsPlaying(); }
    bool IsFadeout() const { return stopTime > 0; }
    float PlayTime() const { return source ? source->Time() : 0; }
    float TotalTime() const { return source && source->Clip() ? source->Clip()->length : 0; }

    engine::Ref<engine::AudioSource> source;           // null once it was stopped
    float delay = 0, fadeinTime = 0, fadeoutTime = 0;  // seconds

private:
    void End();

    float startTime = 0;  // -1 once it has faded in
    float stopTime = 0;   // when it began to fade out
    float volume = 0;     // the full one
};

}  // namespace Kestrel
