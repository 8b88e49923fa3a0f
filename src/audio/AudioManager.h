// Plays audio items for whoever asks, each to its end.
#pragma once

#include <memory>
#include <vector>

#include "audio/AudioItem.h"
#include "core/Singleton.h"

namespace Kestrel {

class AudioManager final : public PersistentSingleton<AudioManager> {
    TYPED(AudioManager, engine::Component, "Kestrel.AudioManager")

    using Player = std::shared_ptr<IAudioPlayer>;

    static Player Play(const engine::Ref<AudioItem>& item, engine::Vector3 position = {});
    static Player Play(const engine::Ref<AudioItem>& item, const engine::Ref<engine::Transform>& trans);
    static void StopAll() { Instance()->StopAllControllers(); }

    void StopAllControllers();

    void Awake() override;
    void Update() override;
    void OnDestroy() override;

private:
    template <class Place>
    static Player PlayAt(const engine::Ref<AudioItem>& item, Place place);

    std::shared_ptr<AudioSourcePool> sourcePool;
    std::vector<std::shared_ptr<IAudioController>> controllers;
};

}  // namespace Kestrel
