/*
 * Counts the sounds of all items in a group and decides whether one more may start. An item asks
 * first, then reports the new controller with AddPlaying, and StopPlaying takes it off once it has
 * finished; each AddPlaying needs one StopPlaying, or the count drifts.
 */
#include "audio/AudioGroup.h"

#include <algorithm>

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"

namespace Kestrel {

void AudioGroup::Fields(engine::FieldVisitor& v) {
    v("eliminationMode", eliminationMode);
    v("interval", interval);
    v("maxCount", maxCount);
}

bool AudioGroup::IsPlayable() const {
    if (engine::Current().time.Realtime() < lastTime + interval) return false;
    return maxCount <= 0 || playingCount < maxCount;
}

bool AudioGroup::CheckPlayableAndTryToEliminate() {
    if (IsPlayable()) return true;
    // With 4 and 1.5 seconds left, the second gives way. AddPlaying doesn't fill the list under
    // SkipCurrent, so nothing is found there and the new sound is refused.
    IAudioController* first = nullptr;  // to end
    for (const auto& ctrl : playgings)
        if (ctrl->IsPlaying() && ctrl->LeftTime() >= 0 && (!first || ctrl->LeftTime() < first->LeftTime()))
            first = ctrl.get();
    if (first) first->Stop();
    return first;
}

void AudioGroup::AddPlaying(const std::shared_ptr<IAudioController>& ctrl) {
    ++playingCount;
    lastTime = engine::Current().time.Realtime();
    if (eliminationMode == EliminationMode::StopByLeftTime) playgings.push_back(ctrl);
}

void AudioGroup::StopPlaying(const IAudioController& ctrl) {
    --playingCount;
    std::erase_if(playgings, [&](const auto& playing) { return playing.get() == &ctrl; });
}

}  // namespace Kestrel
