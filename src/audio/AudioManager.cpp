/*
 * Keeps the sounds going: PlayAt gets a controller from the item, gives it a place, starts it and
 * adds it to the list, and Update moves it on until it no longer plays. Then it is finished, which
 * frees its source, and dropped. Awake has to run before the first play, as it makes the pool.
 */
#include "audio/AudioManager.h"

#include "audio/AudioControllers.h"

namespace Kestrel {

void AudioManager::Awake() {
    const auto cacheRoot = engine::SceneObject::Create("Audio Source Pool", &Owner());
    sourcePool = std::make_shared<AudioSourcePool>(&Transform(), &cacheRoot->Transform());
}

template <class Place>
AudioManager::Player AudioManager::PlayAt(const engine::Ref<AudioItem>& item, Place place) {
    if (!item) {
        engine::LogError("Assertion failed: an audio item to play");
        // The caller gets a player that does nothing, not null.
        return AudioDummyController::Default();
    }
    AudioManager& manager = *Instance();
    const auto controller = item->Play(manager.sourcePool);
    place(*controller);
    controller->Play();
    manager.controllers.push_back(controller);
    return controller;
}

AudioManager::Player AudioManager::Play(const engine::Ref<AudioItem>& item, engine::Vector3 position) {
    return PlayAt(item, [&](IAudioController& controller) { controller.SetPosition(position); });
}
AudioManager::Player AudioManager::Play(const engine::Ref<AudioItem>& item,
                                        const engine::Ref<engine::Transform>& trans) {
    return PlayAt(item, [&](IAudioController& controller) { controller.SetTransform(trans); });
}

void AudioManager::Update() {
    // The condition is asked once for each element, so FinshAudio runs once; a second call would
    // free the source twice.
    std::erase_if(controllers, [](const auto& controller) {
        if (!controller->IsPlaying()) {
            controller->FinshAudio();
            return true;
        }
        controller->Update();
        return false;
    });
}

void AudioManager::StopAllControllers() {
    // They stay in the list: a fade-out needs further updates, and Update finishes them
    // afterwards.
    for (const auto& controller : controllers) controller->Stop();
}

void AudioManager::OnDestroy() {
    StopAllControllers();
    PersistentSingleton::OnDestroy();
}

}  // namespace Kestrel
