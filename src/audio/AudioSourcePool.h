// Audio sources for items in play; free ones wait, inactive, under a place of their own.
#pragma once

#include <string>
#include <vector>

#include "engine/AudioSource.h"
#include "engine/SceneObject.h"

namespace Kestrel {

class AudioSourcePool final : public base::Typed {
    TYPED(AudioSourcePool, base::Typed, "Kestrel.AudioSourcePool")

    AudioSourcePool(engine::Ref<engine::Transform> usingRoot, engine::Ref<engine::Transform> cacheRoot)
        : usingRoot(std::move(usingRoot)), cacheRoot(std::move(cacheRoot)) {}

    engine::Ref<engine::AudioSource> Allocate(const std::string& name);
    void Free(const engine::Ref<engine::AudioSource>& source);

private:
    const engine::Ref<engine::Transform> usingRoot, cacheRoot;
    std::vector<engine::Ref<engine::AudioSource>> cache;
};

}  // namespace Kestrel
