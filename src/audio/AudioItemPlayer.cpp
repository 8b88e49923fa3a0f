/*
 * Takes a source through fade-in, full volume and fade-out by setting its volume at each Update.
 * Play notes the time and the full volume, Stop begins the fade-out or ends at once, and End drops
 * the source, after which Play and Update do nothing until a new one is set.
 */
#include "audio/AudioItemPlayer.h"

#include <utility>

#include "engine/Engine.h"

namespace Kestrel {

void AudioItemPlayer::Play() {
    if (!source) return;
    startTime = engine::Current().time.Realtime();
    stopTime = -1;
    volume = source->Volume();
    source->PlayDelayed(delay);
}

void AudioItemPlayer::Stop() {
    if (fadeoutTime > 0)
        stopTime = engine::Current().time.Realtime();
    else
        End();
}

void AudioItemPlayer::End() {
    if (const auto stopped = std::exchange(source, nullptr)) stopped->Stop();
}

// A fade-in that still runs goes before the fade-out.
void AudioItemPlayer::Update() {
    if (!source) return;
    const float now = engine::Current().time.Realtime();
    if (stopTime > 0) {
        // Half a second into a fade of 2 leaves 1.5, so 0.75 of the full volume.
        const float left = fadeoutTime - (now - stopTime);
        if (left <= 0) return End();
        source->SetVolume(left / fadeoutTime * volume);
    }
    if (startTime > 0) {
        const float left = fadeinTime - (now - startTime);
        source->SetVolume(left > 0 ? (1 - left / fadeinTime) * volume : volume);
        if (left <= 0) startTime = -1;
    }
}

}  // namespace Kestrel
