/*
 * Turns a request to play into a controller: Play checks the item's limits and then the group's,
 * counts the play, and MakeController picks a variant by the play mode. The controller calls
 * SetupAudioSource to load the variant, with fresh random values, and ReducePlayingCount when it
 * has finished. The index, the last time and the count live in the item, so all who play it share
 * them.
 */
#include "audio/AudioItem.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <random>
#include <stdexcept>

#include "audio/AudioControllers.h"
#include "core/Extensions.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"

namespace Kestrel {

// Both ends can come.
static float Between(float from, float to) {
    // The distribution leaves out its upper end, so that is moved up to the next float and the
    // wanted end can be drawn too.
    const float end = std::nextafter(to, std::numeric_limits<float>::infinity());
    return std::uniform_real_distribution(from, end)(engine::Current().random);
}

// A value of 0.8 with a random part of 0.1 gives 0.7 to 0.9.
static float Spread(float value, float random) { return value + Between(-1, 1) * random; }

// ---- a variant ----------------------------------------------------------------------------------

void AudioSubItem::Fields(engine::FieldVisitor& v) {
    v("audioClip", audioClip);
    v("outputAudioMixerGroup", outputAudioMixerGroup);
    v("weight", weight);
    v("volume", volume);
    v("randomVolume", randomVolume);
    v("pitch", pitch);
    v("randomPitch", randomPitch);
    v("delay", delay);
    v("randomDelay", randomDelay);
    v("startAt", startAt);
    v("randomStartAt", randomStartAt);
    v("fadeInTime", fadeInTime);
    v("fadeOutTime", fadeOutTime);
}

float AudioSubItem::GetVolume() const { return Spread(volume, randomVolume); }
float AudioSubItem::GetPitch() const { return Spread(pitch, randomPitch); }
float AudioSubItem::GetDelay() const { return Spread(delay, randomDelay); }
float AudioSubItem::GetStartAt() const { return Spread(startAt, randomStartAt); }

// ---- the item -----------------------------------------------------------------------------------

void AudioItem::Fields(engine::FieldVisitor& v) {
    v("playMode", playMode);
    v("subItems", subItems);
    v("outputAudioMixerGroup", outputAudioMixerGroup);
    v("volume", volume);
    v("delay", delay);
    v("spatialBlend", spatialBlend);
    v("interval", interval);
    v("maxCount", maxCount);
    v("audioGroup", audioGroup);
}

AudioItem::Controller AudioItem::Play(const std::shared_ptr<AudioSourcePool>& pool) {
    if (!pool) throw std::invalid_argument("an audio item needs a pool of sources to play");
    const float now = engine::Current().time.Realtime();
    if (subItems.empty() || now < lastTime + interval || (maxCount > 0 && playingCount >= maxCount))
        return AudioDummyController::Default();
    // Asked last, because the group may stop another sound to make room; an item refused by its
    // own limits mustn't cause that.
    if (audioGroup && !audioGroup->CheckPlayableAndTryToEliminate()) return AudioDummyController::Default();
    ++playingCount;
    lastTime = now;
    const Controller controller = MakeController(pool);
    // The dummy never reports its end to the group, so adding it would take up a place there for
    // good.
    if (audioGroup && controller != AudioDummyController::Default()) audioGroup->AddPlaying(controller);
    return controller;
}

AudioItem::Controller AudioItem::MakeController(const std::shared_ptr<AudioSourcePool>& pool) {
    const AudioSubItem* picked = nullptr;
    switch (playMode) {
        case AudioPlayMode::SequencePick:
            picked = &PickNext(subItems);
            break;
        case AudioPlayMode::ShufflePick:
            picked = &PickShuffled();
            break;
        case AudioPlayMode::RandomPick:
            picked = PickRandom();
            break;
        case AudioPlayMode::SequenceLoop:
            // Only two or more variants need the sequence; a single one is left to the source's
            // own loop.
            if (subItems.size() > 1) return std::make_shared<AudioSequenceController>(this, pool);
            picked = &subItems.front();
            break;
        case AudioPlayMode::ShuffleLoop:
            break;
    }
    if (!picked) return AudioDummyController::Default();
    const bool isLoop = playMode == AudioPlayMode::SequenceLoop;
    return std::make_shared<AudioSingleController>(this, pool, *picked, isLoop);
}

const AudioSubItem& AudioItem::PickNext(const std::vector<AudioSubItem>& list) {
    // With 3 variants the index runs 0, 1, 2, and the 3 left by the last pick goes back to 0.
    if (index >= list.size()) index = 0;
    return list[index++];
}

const AudioSubItem& AudioItem::PickShuffled() {
    // The copy starts out empty, so the first pick fills it; a changed number of variants fills it
    // again.
    if (sequence.size() != subItems.size()) {
        sequence = subItems;
        index = 0;
        ArrayExtensions::Shuffle(sequence);
    }
    // A used-up round is shuffled anew, and PickNext then wraps to its start. Each variant comes
    // once a round, though the last of one round can open the next.
    if (index >= sequence.size()) ArrayExtensions::Shuffle(sequence);
    return PickNext(sequence);
}

const AudioSubItem* AudioItem::PickRandom() const {
    float sum = 0;
    for (const AudioSubItem& subItem : subItems) sum += subItem.weight;
    // Weights that add up to nothing give every variant the same chance, where the draw below
    // would favour the first. Play has refused an empty list, so size() - 1 can't wrap.
    if (std::abs(sum) < 8 * std::numeric_limits<float>::denorm_min())
        return &subItems[std::uniform_int_distribution<size_t>(
            0, subItems.size() - 1)(engine::Current().random)];
    // Weights 1 and 3 give a draw from 0 to 4: 2.5 less 1 leaves 1.5, and less 3 falls below 0, so
    // the second is picked.
    float left = Between(0, sum);
    for (const AudioSubItem& subItem : subItems)
        if ((left -= subItem.weight) <= 0) return &subItem;
    return nullptr;  // by rounding
}

void AudioItem::Reset() {
    index = 0;
    lastTime = 0;
    playingCount = 0;
}

// An empty list counts as valid, though Play refuses it.
bool AudioItem::IsValid() const {
    return std::ranges::all_of(subItems, [](const auto& subItem) { return bool(subItem.audioClip); });
}

void AudioItem::SetupAudioSource(engine::AudioSource& source, const AudioSubItem& subItem) const {
    engine::Transform& transform = source.Transform();
    transform.SetPlace({});
    transform.SetLocalRotation({});
    transform.SetLocalScale({1, 1, 1});
    source.SetClip(subItem.audioClip);
    source.outputMixerGroup =
        subItem.outputAudioMixerGroup ? subItem.outputAudioMixerGroup : outputAudioMixerGroup;
    // The player takes this product as its full volume: 0.5 for the item and 0.8 drawn for the
    // variant give 0.4.
    source.SetVolume(volume * subItem.GetVolume());
    source.SetPitch(subItem.GetPitch());
    source.SetTime(subItem.GetStartAt());
    source.spatialBlend = spatialBlend;
}

void AudioItem::ReducePlayingCount(const IAudioController& ctrl) {
    --playingCount;
    if (audioGroup) audioGroup->StopPlaying(ctrl);
}

}  // namespace Kestrel
