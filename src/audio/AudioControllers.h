// The ways in which an audio item plays: one variant, all of them in turn, or nothing.
#pragma once

#include <memory>

#include "audio/AudioItem.h"
#include "audio/AudioItemPlayer.h"
#include "script/OwnText.h"

namespace Kestrel {

// Returned for a refused play, so that callers get an object to use and not null. It never counts
// as playing, so the manager drops it at its next update.
class AudioDummyController final : public IAudioController {
    TYPED(AudioDummyController, IAudioController, "Kestrel.AudioDummyController")

    static const std::shared_ptr<IAudioController>& Default();

    bool IsPlaying() const override { return false; }
    void Stop() override {}
    float LeftTime() const override { return 0; }
    void SetPosition(engine::Vector3) override {}
    void SetTransform(const engine::Ref<engine::Transform>&) override {}
    void Play() override {}
    void Update() override {}
    void FinshAudio() override {}
};

// Holds one source of the pool until it is finished.
class AudioSourceController : public IAudioController, public script::OwnText {
public:
    using Pool = std::shared_ptr<AudioSourcePool>;

    void SetPosition(engine::Vector3 position) override;
    void SetTransform(const engine::Ref<engine::Transform>& transform) override { trans3D = transform; }
    void FinshAudio() override;
    std::string ToString() const override { return item ? item->Name() : std::string(); }

protected:
    AudioSourceController(engine::Ref<AudioItem> item, Pool pool);

    // Has to run before player.Play(), which takes the volume set here as the full one.
    void SetUp(const AudioSubItem& subItem);
    void Follow() const;
    // Zero once the player has let go of its source, as both times are then 0.
    float TimeToEnd() const { return player.TotalTime() - player.PlayTime(); }

    const engine::Ref<AudioItem> item;
    const Pool pool;
    // Declared after the item and the pool: members are initialised in this order, and taking the
    // source needs both.
    const engine::Ref<engine::AudioSource> source;
    AudioItemPlayer player;

private:
    // While this is set, Follow() copies its position, rotation and scale at each update; null
    // leaves the source where it is.
    engine::Ref<engine::Transform> trans3D;
};

// With loop set the source repeats the clip itself, so the sound goes on until it is stopped.
class AudioSingleController final : public AudioSourceController {
    TYPED(AudioSingleController, IAudioController, "Kestrel.AudioSingleController")

    AudioSingleController(engine::Ref<AudioItem> item, Pool pool, const AudioSubItem& subItem, bool loop);

    bool IsPlaying() const override { return player.IsPlaying(); }
    void Stop() override { player.Stop(); }
    float LeftTime() const override { return TimeToEnd(); }
    void Play() override { player.Play(); }
    void Update() override;
};

// Begins anew after the last variant; plays until it is stopped.
class AudioSequenceController final : public AudioSourceController {
    TYPED(AudioSequenceController, IAudioController, "Kestrel.AudioSequenceController")

    AudioSequenceController(engine::Ref<AudioItem> item, Pool pool);

    // Stays true in the gap between two variants, so that the manager doesn't finish the sound
    // there; after Stop() it lasts until the fade-out is over.
    bool IsPlaying() const override { return !stopped || player.IsPlaying(); }
    void Stop() override;
    float LeftTime() const override { return stopped ? 0 : TimeToEnd(); }
    void Play() override;
    void Update() override;

private:
    void PlayCurrent();

    // A copy, so that the index stays within the list however the item changes meanwhile.
    const std::vector<AudioSubItem> subItems;
    size_t playIndex = 0;
    bool stopped = false;
};

}  // namespace Kestrel
