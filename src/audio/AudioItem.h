// A sound as its designer made it: variants to choose from, chance in how they sound, and limits of use.
#pragma once

#include <memory>
#include <vector>

#include "audio/AudioGroup.h"
#include "audio/AudioSourcePool.h"

namespace Kestrel {

// One variant. Each value is spread by chance, up to its random part in both directions.
struct AudioSubItem {
    void Fields(engine::FieldVisitor& v);

    float GetVolume() const;
    float GetPitch() const;
    float GetDelay() const;
    float GetStartAt() const;

    engine::Ref<engine::AudioClip> audioClip;
    engine::Ref<engine::AudioMixerGroup> outputAudioMixerGroup;  // null: the item's
    float weight = 0;                                            // of a pick at random
    float volume = 0, randomVolume = 0;
    float pitch = 0, randomPitch = 0;
    float delay = 0, randomDelay = 0;      // seconds, and so the rest
    float startAt = 0, randomStartAt = 0;  // in the clip
    float fadeInTime = 0, fadeOutTime = 0;
};

class AudioItem final : public engine::DataAsset {
    TYPED(AudioItem, engine::DataAsset, "Kestrel.AudioItem")

    enum class AudioPlayMode : int32_t {
        SequencePick,
        ShufflePick,
        RandomPick,
        SequenceLoop,
        ShuffleLoop,  // plays nothing
    };
    using Controller = std::shared_ptr<IAudioController>;

    void Fields(engine::FieldVisitor& v) override;

    // Not started yet; one that does nothing when the play is refused.
    Controller Play(const std::shared_ptr<AudioSourcePool>& pool);
    void Reset();
    bool IsValid() const;
    float Delay() const { return delay; }

    void SetupAudioSource(engine::AudioSource& source, const AudioSubItem& subItem) const;
    void ReducePlayingCount(const IAudioController& ctrl);

    AudioPlayMode playMode = AudioPlayMode::SequencePick;
    std::vector<AudioSubItem> subItems;
    engine::Ref<engine::AudioMixerGroup> outputAudioMixerGroup;
    float volume = 1;
    float delay = 0;  // seconds
    float spatialBlend = 0;
    float interval = 0;    // seconds between two plays, at least
    int32_t maxCount = 0;  // at once; 0: no limit
    engine::Ref<AudioGroup> audioGroup;

private:
    Controller MakeController(const std::shared_ptr<AudioSourcePool>& pool);
    const AudioSubItem& PickNext(const std::vector<AudioSubItem>& list);
    const AudioSubItem& PickShuffled();
    const AudioSubItem* PickRandom() const;

    std::vector<AudioSubItem> sequence;  // shuffled
    size_t index = 0;                    // of the next one in turn
    float lastTime = 0;
    int32_t playingCount = 0;
};

}  // namespace Kestrel
