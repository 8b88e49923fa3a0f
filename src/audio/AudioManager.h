// Plays audio items for whoever asks, each to its end.
#pragma once

#include <memory>
#include <vector>

#include "audio/AudioItem.h"
#include "core/AssetID.h"
#include "core/Singleton.h"

namespace Kestrel {

class AudioManager final : public PersistentSingleton<AudioManager> {
    TYPED(AudioManager, engine::Component, "Kestrel.AudioManager")

    using Player = std::shared_ptr<IAudioPlayer>;

    static Player Play(const engine::Ref<AudioItem>& item, engine::Vector3 position = {});
    // The sound follows the transform in position, rotation and scale while it plays.
    static Player Play(const engine::Ref<AudioItem>& item, const engine::Ref<engine::Transform>& trans);
    // Nothing plays these yet.
    static void PlayAndForget(const engine::Ref<AudioItem>&, engine::Vector3 = {}) {}
    static void PlayAndForget(const AssetID&, const engine::Ref<engine::Transform>& = nullptr) {}
    static void PlayAndForget(const std::string& bundle, const std::string& asset,
                              const engine::Ref<engine::Transform>& trans = nullptr) {
        PlayAndForget(AssetID(bundle, asset), trans);
    }
    // Sounds with a fade-out die away first, so some may still be heard after this returns.
    static void StopAll() { Instance()->StopAllControllers(); }

    void StopAllControllers();

    void Awake() override;
    void Update() override;
    void OnDestroy() override;

private:
    // Place is a callable that gets the controller before it starts. The definition can stay in
    // the .cpp, as only the two Play overloads there use it.
    template <class Place>
    static Player PlayAt(const engine::Ref<AudioItem>& item, Place place);

    // Shared with the controllers, which hold it to give their sources back.
    std::shared_ptr<AudioSourcePool> sourcePool;
    // Holds each sound until it has finished, so it plays on even if the caller lets go of its
    // player.
    std::vector<std::shared_ptr<IAudioController>> controllers;
};

}  // namespace Kestrel
