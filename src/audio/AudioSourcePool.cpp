/*
 * Reuses audio sources: Allocate takes the one freed last or makes a new one, and Free strips it,
 * switches it off and stores it. A source must be freed only once for each Allocate, or two sounds
 * would get the same one.
 */
#include "audio/AudioSourcePool.h"

namespace Kestrel {

static void Move(const engine::Ref<engine::AudioSource>& source, const std::string& name,
                 const engine::Ref<engine::Transform>& root) {
    source->Owner().SetName(name);
    source->Owner().SetParent(root ? &root->Owner() : nullptr);
}

engine::Ref<engine::AudioSource> AudioSourcePool::Allocate(const std::string& name) {
    // Has to come before the test for an empty cache, or a destroyed source could be handed out as
    // null.
    std::erase(cache, nullptr);  // what was destroyed with its surroundings
    engine::Ref<engine::AudioSource> source;
    if (cache.empty()) {
        source = engine::SceneObject::Create(name)->AddComponent<engine::AudioSource>();
    } else {
        source = cache.back();
        cache.pop_back();
    }
    Move(source, name, usingRoot);
    source->Owner().SetActive(true);
    return source;
}

void AudioSourcePool::Free(const engine::Ref<engine::AudioSource>& source) {
    if (!source) return;
    Move(source, "Free Audio Source", cacheRoot);
    source->SetClip(nullptr);
    source->outputMixerGroup = nullptr;
    source->Owner().SetActive(false);
    cache.push_back(source);
}

}  // namespace Kestrel
